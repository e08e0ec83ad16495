// The effect of a card on up to two players.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIUseCardAnimParam : ClosingParam {
    std::string animName, animName2;  // the second one may be empty
    std::vector<std::shared_ptr<PlayerData>> Players;
    bool syncTeleportMarquee = false;
    int teleportTargetSquare = -1;
    int fateCoinTargetSquare = -1;  // 9 or 27
    std::vector<int> teleportCandidateSquares;
};

}  // namespace Zantor
