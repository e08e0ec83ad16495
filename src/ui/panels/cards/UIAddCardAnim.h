// A card that comes into a player's hand.
#pragma once
#include <functional>

namespace Zantor {

struct CardItem;

struct UIAddCardAnimParam {
    const CardItem* cardItem = nullptr;
    std::function<void()> onCardCollected;  // the card has reached the hand
    std::function<void()> onClose;
    float timeScale = 1;
};

}  // namespace Zantor
