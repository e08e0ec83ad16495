#include "bots/BotTurnRunner.h"

#include "engine/core/Clock.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "ui/panels/setup/UISetting.h"

namespace Zantor {

bool BotTurnRunner::IsBotTurn() {
    if (!GameControlMgr::haveInstance()) return false;
    auto& control = *GameControlMgr::Instance();
    if (control.MainProcedure() != GameMainProcedure::PlayGame) return false;
    auto player = control.CurPlayerData();
    return player && player->isBot;
}

bool BotTurnRunner::IsPaused() {
    if (!GameUIMgr::haveInstance()) return false;
    auto& panels = *GameUIMgr::Instance();
    const auto* settings = panels.GetPanel<UISetting>("UISetting");
    return (GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsGameplayInputBlocked()) ||
           panels.IsLoadingOrActive("UIMenu") || (settings && settings->IsVisible()) ||
           panels.IsLoadingOrActive("UIDisconnectBLE") || engine::Clock::Scale() == 0;
}

}  // namespace Zantor
