// Waits for dice and pieces with an empty battery: before a turn, before a move, and before a saved game goes
// on.
#include "board_link/MessageProcessor.h"
#include "devices/SpecialDiceMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerServiceManager.h"
#include "game/model/PlotMgr.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedMgr.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UIDiceChargeTipsParam.h"
#include "ui/panels/setup/UILoadingParams.h"
#include "ui/panels/setup/UIPieceChargeTipsParam.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

using engine::Clock;
using engine::LogInfo;
using engine::NextFrame;

namespace {

constexpr int LowLevel = 10;  // percent

void TurnButtonsOff() {
    BoardButtonLedController::TurnOffAll();
    if (auto* main = GameUIMgr::Instance()->GetPanel("UIMainUI")) UIBoardButtonFeedback::Cancel(main);
}

}  // namespace

// --- What input is held back.

bool GameControlMgr::IsChargeWaiting() const {
    return mainProcedure_ == GameMainProcedure::PlayGame &&
           (roundChargePlayer_ || moveChargePlayer_ || UIPanelMgr::IsChargeTips());
}

bool GameControlMgr::IsChargingInputBlocked() const {
    return resumeChargePending_ || IsChargeWaiting();
}

bool GameControlMgr::IsMenuInputBlocked() const {
    return mainProcedure_ == GameMainProcedure::PlayGame && GameUIMgr::haveInstance() &&
           GameUIMgr::Instance()->IsLoadingOrActive("UIMenu");
}

bool GameControlMgr::IsGameplayInputBlocked() const {
    return mainProcedure_ == GameMainProcedure::GameEnded || IsMenuInputBlocked() || IsChargingInputBlocked();
}

void GameControlMgr::HoldButtons() {
    turnSwitchButtonBlockedUntil_ = Clock::UnscaledTime() + 0.5;
}

bool GameControlMgr::IsTurnSwitchButtonBlocked() const {
    return Clock::UnscaledTime() < turnSwitchButtonBlockedUntil_;
}

// --- The dice, before a turn.

engine::Routine GameControlMgr::WaitForRoundBatteryCharge() {
    if (GameControlData()->IsAllBotMatch()) co_return;
    const Player player = CurPlayerData();
    PrepareRoundBatteryCharge(player, MessageProcessor::Instance()->TryGetLowBatteryDice().has_value());
    engine::Finally done([control = engine::Ref<GameControlMgr>(this)] {
        if (control) control->EndRoundBatteryCharge();
    });

    if (roundDiceChargePending_ || UIPanelMgr::IsChargeTips()) TurnButtonsOff();
    while (player == roundChargePlayer_ && mainProcedure_ == GameMainProcedure::PlayGame &&
           (roundDiceChargePending_ || UIPanelMgr::IsChargeTips())) {
        OnDiceBatteryLevelLow();
        co_await NextFrame();
    }
}

// Who has two turns in a row is asked once.
void GameControlMgr::PrepareRoundBatteryCharge(const Player& player, bool diceLow) {
    roundChargePlayer_ = player;
    roundDiceChargePending_ = diceLow && player != lastBatteryCheckedPlayer_;
    lastBatteryCheckedPlayer_ = player;
}

void GameControlMgr::EndRoundBatteryCharge() {
    roundChargePlayer_ = nullptr;
    roundDiceChargePending_ = false;
}

void GameControlMgr::OnDiceBatteryLevelLow() {
    if (mainProcedure_ != GameMainProcedure::PlayGame || !roundChargePlayer_ || !roundDiceChargePending_ ||
        UIPanelMgr::IsChargeTips())
        return;
    roundDiceChargePending_ = false;
    const auto die = MessageProcessor::Instance()->TryGetLowBatteryDice();
    if (!die) return;
    if (!SpecialDiceMgr::IsEnabled()) {
        LogInfo("[骰子充电] 骰子{0}电量{1}%，提示充电（阈值{2}%）", die->index + 1, die->level, LowLevel);
        GameUIMgr::Instance()->ShowPanel("UIDiceChargeTips");
        return;
    }
    // Smart dice only remind: the game goes on.
    if (Clock::UnscaledTime() < nextBluetoothDiceBatteryTipTime_ ||
        GameUIMgr::Instance()->IsLoadingOrActive("UIBadTips"))
        return;
    nextBluetoothDiceBatteryTipTime_ = Clock::UnscaledTime() + 60;
    LogInfo("[SpecialDice] LOW_BATTERY dice={0} level={1}% reminderOnly=true", die->index + 1, die->level);
    const char* text =
        Localization::Language() == TextLanguage::EN
            ? "Bluetooth die {0}: {1}% battery. Please charge it soon. You can continue playing."
            : "蓝牙骰子 {0} 电量剩余 {1}%，请及时充电，可继续游戏。";
    UIPanelMgr::ShowBadTipsPanel(engine::Format(text, SpecialDiceMgr::GetDiceLabel(die->index), die->level),
                                 roundChargePlayer_, UIPanelMgr::AnnounceTurn);
}

// --- The piece, before a move.

bool GameControlMgr::TryWaitForMoveBatteryCharge() {
    if (mainProcedure_ != GameMainProcedure::PlayGame) return false;
    if (moveChargePlayer_) return true;
    auto board = MessageProcessor::Instance();
    const Player player = CurPlayerData();
    if (!board->TryGetLowBatteryPiece(player) || board->HasCompletedDestinationSelectionMove()) return false;
    PrepareMoveBatteryCharge(player);
    board->ClearPieceMoveObservationsForCharge();
    StartRoutine(WaitForMoveBatteryCharge(player, moveChargeVersion_));
    return true;
}

void GameControlMgr::PrepareMoveBatteryCharge(const Player& player) {
    moveChargePlayer_ = player;
    movePieceChargePending_ = true;
    ++moveChargeVersion_;
}

void GameControlMgr::EndMoveBatteryCharge() {
    moveChargePlayer_ = nullptr;
    movePieceChargePending_ = false;
    ++moveChargeVersion_;
}

bool GameControlMgr::IsCurrentMoveCharge(const Player& player, int version) const {
    return version == moveChargeVersion_ && player == moveChargePlayer_ &&
           mainProcedure_ == GameMainProcedure::PlayGame && !isReturningToGameSelection_ &&
           player == CurPlayerData();
}

engine::Routine GameControlMgr::WaitForMoveBatteryCharge(Player player, int version) {
    engine::Finally done([control = engine::Ref<GameControlMgr>(this), version] {
        if (control && control->moveChargeVersion_ == version) control->EndMoveBatteryCharge();
    });
    TurnButtonsOff();
    while (IsCurrentMoveCharge(player, version) && (movePieceChargePending_ || UIPanelMgr::IsChargeTips())) {
        OnPieceBatteryLevelLow(player->roleId);
        co_await NextFrame();
    }
    const bool still = IsCurrentMoveCharge(player, version);
    done.Run();
    if (still && !CheckGuide(PlayGameProcedure::WaitMovePiece))
        EnterGameState(PlayGameProcedure::WaitMovePiece);
}

bool GameControlMgr::IsWaitingForMovePieceCharge(int hardwareId) const {
    return moveChargePlayer_ && moveChargePlayer_->roleId >= 1 &&
           moveChargePlayer_->roleId - 1 == hardwareId &&
           IsCurrentMoveCharge(moveChargePlayer_, moveChargeVersion_);
}

void GameControlMgr::OnPieceBatteryLevelLow(int roleId) {
    if (mainProcedure_ != GameMainProcedure::PlayGame || !moveChargePlayer_ || !movePieceChargePending_ ||
        roleId != moveChargePlayer_->roleId || UIPanelMgr::IsChargeTips())
        return;
    movePieceChargePending_ = false;
    const auto player = playerMgr_->GetPlayerDataByRoleId(roleId);
    const auto level = MessageProcessor::Instance()->TryGetLowBatteryPiece(player);
    if (!level) return;
    LogInfo("[棋子充电] 角色{0}前往{1}之前（硬件ID={2}）电量{3}%，提示充电", roleId, player->nextPos,
            roleId - 1, *level);
    auto param = std::make_shared<UIPieceChargeTipsParam>();
    param->roleId = roleId;
    GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips", param);
}

// --- Everything, before a saved game goes on.

void GameControlMgr::LoadOldGame() {
    if (resumeChargePending_ || mainProcedure_ == GameMainProcedure::PlayGame) return;
    MessageProcessor::Instance()->LoadDeviceIdsFromSaveData();
    const auto save = GameSave();
    const auto now = Clock::UnixSeconds();
    const int interval = ConfigMgr::Instance()->GetResumeChargeIntervalMinutes();
    const auto board = GameSaveMgr::ConnectedBoardId();
    const bool needsCharge = save->RequiresResumeChargeForBoard(now, interval, board);
    LogInfo(
        "[继续游戏充电检查] "
        "上次保存UTC秒={0}，当前UTC秒={1}，间隔秒={2}，阈值分钟={3}，存档棋盘={4}，当前棋盘={5}，"
        "棋盘身份要求充电={6}，需要充电={7}",
        save->lastSavedUtcSeconds, now, std::max<std::int64_t>(0, now - save->lastSavedUtcSeconds), interval,
        save->boardId.value_or("未记录"), board.value_or("未知"), save->RequiresBoardResumeCharge(board),
        needsCharge);

    resumeChargePending_ = true;
    resumeLoadingPending_ = false;
    const int version = ++resumeChargeVersion_;
    BoardButtonLedController::TurnOffAll();
    if (!needsCharge || save->gameControlData->IsAllBotMatch()) return ShowLoadingBeforeResume(version);

    const auto roleIds = save->GetResumeChargeRoleIds();
    if (SpecialDiceMgr::IsEnabled()) return ChargeNextPieceBeforeResume(roleIds, 0, version);
    auto param = std::make_shared<UIDiceChargeTipsParam>();
    param->onFullyCharged = [this, roleIds, version] { ChargeNextPieceBeforeResume(roleIds, 0, version); };
    GameUIMgr::Instance()->ShowPanel("UIDiceChargeTips", param);
}

void GameControlMgr::ChargeNextPieceBeforeResume(std::vector<int> roleIds, std::size_t index, int version) {
    if (!resumeChargePending_ || resumeLoadingPending_ || version != resumeChargeVersion_) return;
    if (index < roleIds.size()) {
        auto param = std::make_shared<UIPieceChargeTipsParam>();
        param->roleId = roleIds[index];
        param->onFullyCharged = [=, this] { ChargeNextPieceBeforeResume(roleIds, index + 1, version); };
        GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips", param);
        return;
    }
    std::string roles;
    for (int role : roleIds) roles += (roles.empty() ? "" : ",") + std::to_string(role);
    LogInfo("[继续游戏充电检查] 充电检查完成，蓝牙骰子={0}，存档玩家棋子=({1})，进入 Loading 预热。",
            SpecialDiceMgr::IsEnabled(), roles);
    ShowLoadingBeforeResume(version);
}

void GameControlMgr::ShowLoadingBeforeResume(int version) {
    if (!resumeChargePending_ || resumeLoadingPending_ || version != resumeChargeVersion_) return;
    resumeLoadingPending_ = true;
    GameUIMgr::Instance()->ClosePanel("UISelectGame");
    auto param = std::make_shared<UILoadingParams>();
    param->loadAction = [] { return 1.0f; };
    param->onComplete = [this, version] {
        if (!resumeChargePending_ || !resumeLoadingPending_ || version != resumeChargeVersion_) return;
        resumeChargePending_ = resumeLoadingPending_ = false;
        ++resumeChargeVersion_;
        CompleteLoadOldGame();
    };
    GameUIMgr::Instance()->ShowPanel("UILoading", param);
}

void GameControlMgr::CompleteLoadOldGame() {
    const auto board = GameSaveMgr::ConnectedBoardId();
    // With smart dice none of this board's were charged. Should they be switched off, the charger binds them.
    if (SpecialDiceMgr::IsEnabled() && GameSave()->RequiresBoardResumeCharge(board))
        GameControlData()->diceIds.clear();
    engine::Guarded("[GameSave] the board was not noted",
                    [&board] { GameSaveMgr::Instance()->ConfirmResumeBoard(board); });
    GameUIMgr::Instance()->ClosePanel("UISelectGame");
    MessageProcessor::Instance()->Reset();
    MessageProcessor::Instance()->ObserveStandingPieces();  // those in the box don't say so themselves
    PlayerServiceManager::Instance().Initialize(playerMgr_->PlayerDatas());
    LedMgr::Instance()->ResetGameLighting(true);
    plotMgr_->RecoverPlotLed();
    // A step of the tutorial that was under way would hold dice, buttons and cards back; it starts anew if it
    // is due.
    GameControlData()->curGuideId = 0;
    SwitchMainProcedure(GameMainProcedure::PlayGame, true);
}

}  // namespace Zantor
