// A player enters the prison or leaves it.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIPrisonAnimParam : ClosingParam {
    std::shared_ptr<PlayerData> Player;
    int EnterOrOut = 0;  // 0 enters
};

}  // namespace Zantor
