#include "bots/BotTurnRunner.h"

#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {

bool BotTurnRunner::IsBotTurn() {
    if (!GameControlMgr::haveInstance()) return false;
    auto& control = *GameControlMgr::Instance();
    if (control.MainProcedure() != GameMainProcedure::PlayGame) return false;
    auto player = control.CurPlayerData();
    return player && player->isBot;
}

void BotLog::Write(const PlayerData* player, const std::string& message) {}

}  // namespace Zantor
