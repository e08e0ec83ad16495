// A card that comes into a player's hand.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;

struct UIAddCardAnimParam : PanelParam {
    const CardItem* cardItem = nullptr;
    Action onCardCollected;  // the card has reached the hand
    Action onClose;
    float timeScale = 1;

    // Whatever is called is forgotten first, so that nothing runs twice.
    void Complete() override {
        const Action collected = std::exchange(onCardCollected, nullptr);
        const Action close = std::exchange(onClose, nullptr);
        Run(collected);
        Run(close);
    }
};

}  // namespace Zantor
