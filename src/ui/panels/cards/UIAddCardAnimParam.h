// A card that comes into a player's hand. Each callback runs once, the collecting first.
#pragma once
#include <string>
#include <utility>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;

struct UIAddCardAnimParam : ClosingParam {
    const CardItem* cardItem = nullptr;
    std::string cardIconPath;  // in place of the card's own picture
    std::string animName;
    float timeScale = 1;
    Action onCardCollected;  // the card has reached the hand

    void Complete() override {
        Action collected = std::exchange(onCardCollected, nullptr), closed = std::exchange(onClose, nullptr);
        Run(collected);
        Run(closed);
    }
};

}  // namespace Zantor
