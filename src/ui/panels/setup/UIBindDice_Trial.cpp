// For developers: the dice are bound without a board, step by step, or a game of four begins at once. The
// methods are called by their names, see tools/ScreenCommands.h.
#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "game/model/PlotMgr.h"
#include "ui/panels/setup/BindingTrial.h"
#include "ui/panels/setup/UIBindDice.h"

namespace Zantor {

void UIBindDice::BindTrial(engine::Binder& bind) {
    bind.Method("StartCharge", [this] {
        MessageCenterMgr::Instance()->OnDicePlacedCharge(trialIndex, trialId, BindingTrial::PlacedPower);
    });
    bind.Method("OnPlaceCharge", [this] { OnDevicePlaced({}); });
    bind.Method("OnPlaceChargeDone",
                [this] { MessageCenterMgr::Instance()->OnDiceChargeDone(trialIndex++, trialId++); });
    bind.Method("OnThrowDice",
                [this] { OnThrowDiceResult(engine::Random::Range(1, 7), engine::Random::Range(1, 7)); });
    bind.Method("PickUpDice1", [this] { PleaseThrowOutDice(); });
    bind.Method("StartGame", [this] { StartTrialGame(); });
}

void UIBindDice::StartTrialGame() {
    constexpr int People = 4, FullBattery = 100;
    const auto control = GameControlMgr::Instance();
    const auto data = control->GameControlData();
    StopAllRoutines();
    ResetBindDiceView();
    data->Reset();
    control->PlayerMgr().ResetPlayerData();
    control->PlotMgr().ResetPlotData();
    MessageProcessor::Instance()->Reset();
    MessageCenterMgr::Instance()->Init();

    control->SetMainProcedure(GameMainProcedure::BindPiece);  // no game begins before it; without its screen
    data->diceIds = {1, 2};
    for (int seat = 0; seat < People; ++seat) {
        data->curPlayerIndex = seat;
        control->PlayerMgr().AddPlayer();
        const auto player = control->CurPlayerData();
        player->roleId = seat + 1;
        player->battery = FullBattery;
    }
    const auto& players = control->PlayerMgr().PlayerDatas();
    MessageProcessor::Instance()->LoadDeviceIdsFromSaveData();
    PlayerServiceManager::Instance().Initialize(players);
    control->PlotMgr().RebuildPlayerRolesOnPlots(players);
    control->PlayerMgr().GiveDefaultCards();
    control->PlacedStartCount = People;
    control->SwitchBindDiceProcedure(BindDiceProcedure::TestDiceResult);
    control->SwitchBindPieceProcedure(BindPieceProcedure::AllSelectRole);
    CloseSelf();
    control->SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
    engine::LogInfo("[UIBindDice] Editor test game started with 2 dice and 4 pieces on start plot.");
}

}  // namespace Zantor
