// A player chooses a card, and receives it.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct CardItem;
struct PlayerData;

struct UISelectCardParam : ClosingParam {
    std::vector<const CardItem*> cards;
    std::shared_ptr<PlayerData> player;  // none means the current player
    std::string title;
    std::function<void(const CardItem*)> onSelected;  // with the card that was given
    bool copyFromHand = false;                        // only cards that he holds
    bool showGainAnimation = false;
};

}  // namespace Zantor
