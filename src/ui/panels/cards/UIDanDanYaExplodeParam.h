// A mine of the bomb duck goes off: what its owner gets, and what the other pays.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIDanDanYaExplodeParam : ClosingParam {
    std::shared_ptr<PlayerData> getRole, giveRole;
    int getCash = 0, giveCash = 0;
    bool hideGetRole = false;
};

}  // namespace Zantor
