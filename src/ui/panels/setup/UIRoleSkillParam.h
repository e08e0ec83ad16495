// A role introduces its skill.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIRoleSkillParam : ClosingParam {
    std::shared_ptr<PlayerData> playerData;  // none means the current player
    bool pauseRoundInput = false;
    bool manualRequest = false;  // the player asked for it
};

}  // namespace Zantor
