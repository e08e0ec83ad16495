// Whom an explosion hit, and who was shielded.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIBaoZhaParam : ClosingParam {
    std::string tips;
    std::vector<std::shared_ptr<PlayerData>> damagePlayers, baohuzhaoPlayers;
    bool hasExploded = true;  // or else nothing is burnt
};

}  // namespace Zantor
