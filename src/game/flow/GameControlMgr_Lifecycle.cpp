// Main procedures; a new game, the next one, and the way back to the selection.
#include "board_link/MessageProcessor.h"
#include "cards/CardUseAfterEffect.h"
#include "devices/SpecialDiceMgr.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/TimerManager.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/GameStateMachine.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "game/model/PlotMgr.h"
#include "led/engine/LedMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/setup/UIGameLauncher.h"
#include "ui/panels/setup/UILoadingParams.h"
#include "ui/panels/setup/UISelectGameParam.h"

namespace Zantor {

using engine::LogInfo;

namespace {

void ShowSelectGame(bool canContinue) {
    auto param = std::make_shared<UISelectGameParam>();
    param->canContinue = canContinue;
    GameUIMgr::Instance()->ShowPanel("UISelectGame", param);
}

}  // namespace

void GameControlMgr::RemoveSavedGame() {
    engine::Guarded("[GameSave] the saved game was not deleted",
                    [] { GameSaveMgr::Instance()->RemoveLocalFile(); });
}

void GameControlMgr::SwitchMainProcedure(GameMainProcedure procedure, bool isOldData) {
    if (procedure == mainProcedure_) return;
    CardUseAfterEffect::StopAll();
    if (procedure != GameMainProcedure::PlayGame) EndMoveBatteryCharge();
    LogInfo("切换主流程：{0}->{1}", mainProcedure_, procedure);
    mainProcedure_ = procedure;

    auto ui = GameUIMgr::Instance();
    switch (procedure) {
        case GameMainProcedure::EnterGame:
        case GameMainProcedure::GameEnded:
            break;
        case GameMainProcedure::LoadConfig:
            ui->ShowPanel("UIGameLauncher");
            break;
        case GameMainProcedure::CheckAppUpdate:
        case GameMainProcedure::BleInit:
            if (auto* launcher = UIPanelMgr::GetGameLauncherPanel())
                launcher->Refresh();
            else
                ui->ShowPanel("UIGameLauncher");
            break;
        case GameMainProcedure::CheckGameSave:
            HandleCheckGameSave();
            break;
        case GameMainProcedure::BindDice:
            if (bindDiceProcedure_ != BindDiceProcedure::StartTestDice)
                SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
            ui->ShowPanel("UIBindDice");
            break;
        case GameMainProcedure::BindPiece:
            ui->ShowPanel("UIBindRole");
            CoroutineCaller::Instance()->Call(WaitAddPlayer());
            break;
        case GameMainProcedure::PlayGame:
            HandleEnterPlayGame(isOldData);
            break;
    }
}

void GameControlMgr::HandleCheckGameSave() {
    GameUIMgr::Instance()->ClosePanel("UIGameLauncher");
    if (!GameSaveMgr::Instance()->LoadGameData()) return ShowSelectGame(false);
    TimerManager::Instance()->AddTimerCounter(2, [](auto&) { ShowSelectGame(true); }, &Object());
}

void GameControlMgr::HandleEnterPlayGame(bool isOldData) {
    if (TryEndGameWithoutHumanPlayers()) return;
    if (isOldData) {
        const auto data = GameControlData();
        const auto& players = playerMgr_->PlayerDatas();
        LedMgr::Instance()->BoardLedController().StopGlobalAnimation();
        LedSequenceRunner::RefreshAllWuGuiActors(players);
        LedSequenceRunner::RefreshAllChaFengActors(players);
        MessageCenterMgr::Instance()->Init();
        // The saved seat has had its turn, unless the save says otherwise. No round's end is settled here.
        if (data->seatTurnStage == SeatTurnStage::Played) {
            if (++data->curPlayerIndex >= static_cast<int>(players.size())) {
                data->curPlayerIndex = 0;
                ++data->curRound;
            }
            data->seatTurnStage = SeatTurnStage::Due;
        }
    } else {
        LedMgr::Instance()->ResetGameLighting(true);
    }
    ChangeGameState(PlayGameProcedure::EnterRound);
    UIPanelMgr::ShowSettingPanel(false);
}

void GameControlMgr::PrepareStartingPlayers() {
    playerMgr_->FillEmptySeatsWithBots();
    const int cash = ConfigMgr::Instance()->GetStartCash(playerMgr_->PlayerCount());
    const auto& players = playerMgr_->PlayerDatas();
    for (auto& player : players)
        if (player->roleId != 0) player->cash = cash;
    PlayerServiceManager::Instance().Initialize(players);
    plotMgr_->RebuildPlayerRolesOnPlots(players);
}

void GameControlMgr::DropWaits() {
    GameSaveMgr::Instance()->EndHalfTurn();
    resumeChargePending_ = resumeLoadingPending_ = false;
    ++resumeChargeVersion_;
    EndRoundBatteryCharge();
    EndMoveBatteryCharge();
    lastBatteryCheckedPlayer_ = nullptr;
    settlingTimeBombTurnEnd_ = false;
    ++timeBombTurnEndVersion_;
    throwHasSetUpMove_ = false;
}

void GameControlMgr::NewGame(bool keepBoundDice, bool allBotMatch) {
    if (isReturningToGameSelection_) return;
    if (SoundMgr::haveInstance()) SoundMgr::Instance()->ResetVoiceRuntimeState();
    DropWaits();

    if (!GameSave()) GameSaveMgr::Instance()->gameSave = std::make_shared<Zantor::GameSave>();
    const auto data = GameControlData();
    std::vector<std::uint32_t> diceIds;
    if (keepBoundDice && !SpecialDiceMgr::IsEnabled() && data->diceIds.size() == 2) diceIds = data->diceIds;

    RemoveSavedGame();
    LedMgr::Instance()->ResetGameLighting(true);
    PlacedStartCount = 0;
    SwitchBindDiceProcedure(BindDiceProcedure::None);
    SwitchBindPieceProcedure(BindPieceProcedure::None);
    data->Reset();  // the eliminated players too
    playerMgr_->ResetPlayerData();
    plotMgr_->ResetPlotData();
    MessageCenterMgr::Instance()->Init();
    auto board = MessageProcessor::Instance();
    board->Reset();
    board->ResetDeviceIds();
    board->ResetDice();
    if (allBotMatch) return StartAllBotMatch();

    if (!diceIds.empty()) {
        data->diceIds = diceIds;
        board->LoadDeviceIdsFromSaveData();
        SwitchBindDiceProcedure(BindDiceProcedure::StartTestDice);
    }
    SwitchMainProcedure(GameMainProcedure::BindDice);
    LedMgr::Instance()->BoardLedController().PlayBoardTwinkle_FourColor(0.5f);
}

void GameControlMgr::StartAllBotMatch() {
    GameControlData()->robotCount = GameControlData::AllBotSeatCount;
    PrepareStartingPlayers();
    playerMgr_->GiveDefaultCards();
    auto param = std::make_shared<UILoadingParams>();
    param->loadAction = [] { return 1.0f; };
    param->onComplete = [this, version = resumeChargeVersion_] {
        if (version == resumeChargeVersion_ && GameControlData()->IsAllBotMatch())
            SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
    };
    GameUIMgr::Instance()->ShowPanel("UILoading", param);
}

void GameControlMgr::NewAllBotGame() {
    if (isReturningToGameSelection_) return;
    GuideUtil::SetGuideEnabled(false);
    NewGame(false, true);
}

void GameControlMgr::NewRobotGame(int robotCount) {
    NewGame();
    GameControlData()->robotCount = std::clamp(robotCount, 1, 3);
    GameSaveMgr::TrySaveGameData();
}

void GameControlMgr::StartNextGame() {
    if (isReturningToGameSelection_) return;
    GuideUtil::SetGuideEnabled(false);
    const int robotCount = GameControlData()->robotCount;
    if (GameControlData()->IsAllBotMatch()) return NewGame(false, true);
    NewGame(true);
    GameControlData()->robotCount = robotCount;
}

void GameControlMgr::ReturnToGameSelection() {
    if (isReturningToGameSelection_) return;
    bool canContinue = false;
    {
        isReturningToGameSelection_ = true;
        engine::Finally done([this] { isReturningToGameSelection_ = false; });
        CardUseAfterEffect::StopAll();
        mainProcedure_ = GameMainProcedure::CheckGameSave;
        ++botStateVersion_;
        DropWaits();
        ReplaceStateMachine();
        StopAllRoutines();

        auto ui = GameUIMgr::Instance();
        ui->DropOpening();
        std::vector<engine::Ref<UIPanelBase>> panels;
        for (UIPanelBase* panel : ui->GetAllActivePanel()) panels.push_back(panel);
        for (auto& panel : panels) {
            if (!panel) continue;
            const std::string& name = panel->Object().Name();
            if (name != "UIErrorTips" && name != "UIDisconnectBLE" && name != "UIFirewareUpdate")
                ui->ClosePanel(name);
        }

        if (CoroutineCaller::haveInstance()) CoroutineCaller::Instance()->StopAllRoutines();
        TimerManager::Instance()->Clear();
        SoundMgr::Instance()->ResetVoiceRuntimeState();
        LedMgr::Instance()->ResetGameLighting(true);
        MessageCenterMgr::Instance()->Init();
        MessageProcessor::Instance()->Reset();
        MessageProcessor::Instance()->StopPieceMovement();
        SwitchBindDiceProcedure(BindDiceProcedure::None);
        SwitchBindPieceProcedure(BindPieceProcedure::None);
        PlacedStartCount = 0;
        canContinue = GameSaveMgr::Instance()->LoadGameData();
    }
    LogInfo("[返回游戏选择] 可继续存档={0}", canContinue);
    ShowSelectGame(canContinue);
}

}  // namespace Zantor
