// Whom an explosion hit, and who was shielded.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

// What hit them: it still lies about.
enum class BaoZhaCause { Explosion, Seal, Hail, TimeBomb, Crash };

struct UIBaoZhaParam : ClosingParam {
    std::string tips;
    std::vector<std::shared_ptr<PlayerData>> damagePlayers, baohuzhaoPlayers;
    BaoZhaCause cause = BaoZhaCause::Explosion;
};

}  // namespace Zantor
