// Coming into being, the board's notifications, and the devices that are bound.
#include "board_link/MessageProcessor.h"

#include "devices/BleConnectMgr.h"
#include "engine/core/Log.h"
#include "foundation/MainThreadQueueMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerMgr.h"
#include "ui/panels/setup/UIDiceChargeTips.h"

namespace Zantor {

using engine::Format;
using engine::LogInfo;

ZANTOR_CLASS(MessageProcessor, "Zantor.Protocol.Processing.MessageProcessor");

namespace {

std::string Join(const std::vector<std::uint32_t>& ids) {
    std::string text;
    for (std::uint32_t id : ids) text += (text.empty() ? "" : ", ") + std::to_string(id);
    return text;
}

int IndexOf(const std::vector<std::uint32_t>& ids, std::uint32_t id) {
    const auto found = std::find(ids.begin(), ids.end(), id);
    return found == ids.end() ? -1 : static_cast<int>(found - ids.begin());
}

// There is a piece for each role; whatever else the radio names is none.
bool IsKnownPiece(std::uint32_t id) {
    if (id <= MessageCenterMgr::LastPieceId) return true;
    engine::LogWarning("未知的棋子硬件ID: {0}", id);
    return false;
}

}  // namespace

MessageProcessor::MessageProcessor() : BoardRequests(static_cast<engine::Component&>(*this)) {}

void MessageProcessor::OnStarted() {
    auto& filter = _pieceMotionSync;
    filter = PieceMotionSyncFilter(std::clamp(pieceSyncWindowMs, 50.0f, 300.0f));
    filter.MinMoveRange = std::max(1, pieceNormalMoveMinRange);
    filter.MaxPeerRange = std::max(0, pieceSyncPeerMaxRange);
    filter.MinRangeRatio = std::max(1.0f, pieceNormalMoveRangeRatio);
    filter.MaxPeerDurationMs = std::max(0.0f, pieceSyncPeerMaxDurationMs);
    filter.PeerCompletionWaitMs = std::max(0.0f, pieceSyncPeerCompletionWaitMs);
    _pieceDiagnostics.Event(
        "config",
        Format("syncWindowMs={0}; rule=full_gesture_sync_filter; minMoveRange={1}; maxPeerRange={2}; "
               "minRangeRatio={3}; maxPeerDurationMs={4}; peerCompletionWaitMs={5}; log=Reporter",
               filter.WindowMs, filter.MinMoveRange, filter.MaxPeerRange, filter.MinRangeRatio,
               filter.MaxPeerDurationMs, filter.PeerCompletionWaitMs));

    _selectionButtonGuard.GuardBeforeSec = std::max(0.0f, selectionButtonGuardBeforeMs) / 1000;
    _selectionButtonGuard.GuardAfterSec = std::max(0.0f, selectionButtonGuardAfterMs) / 1000;
    _selectionButtonGuard.MaxShakeRollSec = std::max(100.0f, selectionButtonShakeMaxMs) / 1000;
    _pieceDiagnostics.Event(
        "selection_shake_config",
        Format("guardMs=-{0:F0}~+{1:F0}; maxShakeMs={2:F0}; scope=destination_selection_only",
               selectionButtonGuardBeforeMs, selectionButtonGuardAfterMs, selectionButtonShakeMaxMs));

    const auto link = BleConnectMgr::Instance();
    _notificationListener = link->onNotificationReceived.Add(
        [this](const std::string& bytes) { ParseNotificationMessage(bytes); });
    _responseListener =
        link->OnResponseReceived.Add([this](const std::string& bytes) { HandleResponseMessage(bytes); });
}

void MessageProcessor::OnDestroyed() {
    engine::Ref<BleConnectMgr> link;
    if (!BleConnectMgr::TryGetExisting(link)) return;
    link->onNotificationReceived.Remove(_notificationListener);
    link->OnResponseReceived.Remove(_responseListener);
}

void MessageProcessor::Post(Step step) {
    MainThreadQueueMgr::Enqueue([self = engine::Ref<MessageProcessor>(this), step = std::move(step)] {
        if (self) step();
    });
}

// --- What the board reports.

// A report that can't be handled is dropped; the next one is heard.
void MessageProcessor::ParseNotificationMessage(const std::string& bytes) {
    Protocol::Notification notification;
    if (!notification.ParseFromString(bytes))
        return engine::LogError("Error parsing notification: {0} bytes are no notification", bytes.size());
    try {
        Dispatch(notification);
    } catch (const std::exception& error) {
        engine::LogError("Error parsing notification: {0}", error.what());
    }
}

void MessageProcessor::Dispatch(const Protocol::Notification& notification) {
    using Protocol::Notification;
    const auto expect = [](bool hasPayload) {
        if (!hasPayload) throw std::runtime_error("the payload is missing");
    };
    switch (notification.cmd()) {
        case Notification::DICE_REPORT:
            if (!SpecialDiceMgr::IsEnabled())
                HandleDiceReport(notification.has_dice_report() ? &notification.dice_report() : nullptr, -1);
            break;
        case Notification::PIECE_REPORT:
            expect(notification.has_piece_report());
            if (IsKnownPiece(notification.piece_report().id()))
                HandlePieceReport(notification.piece_report());
            break;
        case Notification::CARD_EVENT:
            expect(notification.has_card_event());
            HandleCardEvent(notification.card_event());
            break;
        case Notification::BUTTON_EVENT:
            if (notification.has_button_events())
                HandleButtonEvents(notification.button_events());
            else if (notification.has_button_event())
                ApplyButtonState(notification.button_event().state());
            break;
        case Notification::CHARGER_EVENT:
            expect(notification.has_charger_status());
            if (notification.charger_status().dev_type() != Protocol::PIECE ||
                IsKnownPiece(notification.charger_status().dev_id()))
                HandleChargerEvent(notification.charger_status(), false);
            break;
        default:
            break;
    }
}

// --- The bound devices.

int MessageProcessor::GetPieceIndexByHardwareId(std::uint32_t hardwareId) const {
    return IndexOf(_pieceIds, hardwareId);
}

int MessageProcessor::GetDiceIndexByHardwareId(std::uint32_t hardwareId) const {
    return IndexOf(_diceIds, hardwareId);
}

void MessageProcessor::RegisterDeviceId(Protocol::DeviceType type, std::uint32_t hardwareId) {
    if (type == Protocol::PIECE && GetPieceIndexByHardwareId(hardwareId) < 0) {
        _pieceIds.push_back(hardwareId);
        LogInfo("注册棋子硬件ID: {0}, 当前数量: {1}", hardwareId, _pieceIds.size());
    }
    if (type != Protocol::DICE || SpecialDiceMgr::IsEnabled() || GetDiceIndexByHardwareId(hardwareId) >= 0)
        return;
    // Before a game is chosen, a die that is charged must not push out those of the saved game.
    const auto control = GameControlMgr::Instance();
    const auto data = control->GameControlData();
    if (!data || (control->MainProcedure() < GameMainProcedure::BindDice && !control->IsPreparingResume()))
        return;
    if (_diceIds.size() < DiceRollJudge::DICE_COUNT) {
        _diceIds.push_back(hardwareId);
    } else {
        // The saved game may go on with other dice.
        const auto ui = GameUIMgr::Instance();
        const auto* tips = ui->IsActive("UIDiceChargeTips") ? ui->GetPanel<UIDiceChargeTips>() : nullptr;
        int place = 0;
        while (tips && place < DiceRollJudge::DICE_COUNT && tips->IsDone(place)) ++place;
        if (!tips || place == DiceRollJudge::DICE_COUNT)
            return engine::LogWarning("已绑定两颗骰子，忽略骰子硬件ID: {0}", hardwareId);
        _diceIds[place] = hardwareId;
    }
    LogInfo("注册骰子硬件ID: {0}, 当前数量: {1}", hardwareId, _diceIds.size());
    data->diceIds = _diceIds;
}

// A die that is taken off before it was full was not bound: another one may follow. Once the dice are tested,
// both are bound.
void MessageProcessor::GiveBackDicePlace(std::uint32_t hardwareId) {
    const auto control = GameControlMgr::Instance();
    if (control->MainProcedure() != GameMainProcedure::BindDice ||
        control->BindDiceProcedure() >= BindDiceProcedure::StartTestDice ||
        MessageCenterMgr::Instance()->IsDiceBound(static_cast<int>(hardwareId)) ||
        std::erase(_diceIds, hardwareId) == 0)
        return;
    LogInfo("骰子未充满即离开充电口，释放硬件ID: {0}", hardwareId);
    control->GameControlData()->diceIds = _diceIds;
}

void MessageProcessor::LoadDeviceIdsFromSaveData() {
    const auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    if (!players.empty()) {
        _pieceMotionSync.Clear();
        _pieceIds.clear();
        for (auto& player : players)
            if (!player->isBot && player->roleId >= 1)
                _pieceIds.push_back(static_cast<std::uint32_t>(player->roleId - 1));
        LogInfo("从存档加载棋子ID: {0}", Join(_pieceIds));
    }
    LoadBoardDiceIds();
}

void MessageProcessor::LoadBoardDiceIds() {
    _diceIds.clear();
    if (SpecialDiceMgr::IsEnabled() || !GameControlMgr::haveInstance()) return;
    const auto data = GameControlMgr::Instance()->GameControlData();
    if (!data || data->diceIds.size() != DiceRollJudge::DICE_COUNT) return;
    _diceIds = data->diceIds;
    LogInfo("从存档加载骰子ID: {0}", Join(_diceIds));
}

// --- Resets.

// Nothing was heard while the board was away. What still lies on the charger is reported again, and the board
// counts its throws anew.
void MessageProcessor::OnBoardConnected() {
    ResetButtonState();
    judge_.ForgetVoidRolls();
    HandleChargerEvent(Protocol::ChargerStatus(), false);  // empty, as far as anybody knows
}

void MessageProcessor::Reset() {
    SpecialDiceMgr::ResetMotion();
    _menuHeldPieces.clear();
    _pieceMovementStopped = false;
    _pieceDiagnostics.Event("reset", "game_reset");
    ResetPieceMoves();
    ResetButtonState();
    _pieceStatusDic.clear();
    judge_.ForgetDice();
    judge_.ResetDiceJudgeState();
    _placedStartPieces.clear();
    _destinationSelectionMove = nullptr;
    _chargerDevice = {};
    _deferredBindingChargerStatus.reset();
    _holdPressedPromptPlayed = false;
    ++_chargerReportVersion;
    _bindingPieceContactDeviceId.reset();
}

void MessageProcessor::ResetDeviceIds() {
    _menuHeldPieces.clear();
    _pieceDiagnostics.Event("reset", "device_ids_reset");
    ResetPieceMoves();
    _latestPieceBatteryLevels.clear();
    _latestDiceBatteryLevels.clear();
    _pieceIds.clear();
    _diceIds.clear();
    _chargeCompleteEvents.clear();
    if (const auto data = GameControlMgr::Instance()->GameControlData()) data->diceIds.clear();
    LogInfo("设备ID已重置，准备重新绑定");
}

void MessageProcessor::ResetPieceMoves() {
    _pendingPieceMove = nullptr;
    _pieceMoveWindowOpenedAt = Never;
    ++_pieceReportVersion;
    _pieceMotionSync.Clear();
}

}  // namespace Zantor
