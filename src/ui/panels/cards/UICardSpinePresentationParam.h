// A card's own presentation: "UICardSpinePresentation", "UIWishCardPresentation".
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"
#include "game/GameTypes.h"

namespace Zantor {

struct UICardSpinePresentationParam : ClosingParam {
    CardType cardType{};
    bool isRoadblockTrigger = false;            // a roadblock that is run into, not the card
    std::vector<int> teleportCandidateSquares;  // the light stops on the first
    int chasingRoleId = 0, chasedRoleId = 0;
};

}  // namespace Zantor
