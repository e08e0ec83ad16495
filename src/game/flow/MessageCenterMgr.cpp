#include "game/flow/MessageCenterMgr.h"

#include "devices/SpecialDiceMgr.h"
#include "engine/core/Log.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "ui/panels/setup/UIRoleSkill.h"

namespace Zantor {

using engine::LogInfo;
using engine::LogWarning;

namespace {

GameControlMgr& Control() {
    return *GameControlMgr::Instance();
}

// Event classes are filled field by field: they may have a base.
template <class Event>
Event ForSeat(int index) {
    Event event;
    event.index = index;
    return event;
}

}  // namespace

void MessageCenterMgr::Init() {
    Dice1 = Dice2 = 0;
    ResetDiceChargeBinding();
    ClearPendingPieceCharge();
}

// --- Dice.

bool MessageCenterMgr::IsInBindDiceProcedure(BindDiceProcedure targetState) {
    return Control().MainProcedure() == GameMainProcedure::BindDice &&
           Control().BindDiceProcedure() == targetState;
}

void MessageCenterMgr::OnDicePlacedCharge(int index, int deviceId, int power) {
    if (SpecialDiceMgr::IsEnabled()) return;
    if (_completedDiceDeviceIds.contains(deviceId)) {
        if (!IsInBindDiceProcedure(BindDiceProcedure::WaitDiceCharge) || deviceId == _duplicateDiceDeviceId)
            return;
        _duplicateDiceDeviceId = deviceId;
        LogWarning("[BindDice] 已绑定骰子重复接入，请连接另一颗骰子。HardwareId={0}, index={1}", deviceId,
                   index);
        DuplicateDiceChargeEvent event;
        event.deviceId = deviceId;
        return BroadcastEvent(event);
    }
    if (IsInBindDiceProcedure(BindDiceProcedure::DiceCharging)) {
        if (deviceId == _pendingDiceDeviceId) return;
        OnDiceRemovedCharge(_pendingDiceDeviceId);
    }
    if (!IsInBindDiceProcedure(BindDiceProcedure::WaitDiceCharge)) return;
    _pendingDiceDeviceId = deviceId;
    _pendingDiceIndex = index;
    Control().SwitchBindDiceProcedure(BindDiceProcedure::DiceCharging);
    LogInfo("第{0}号骰子{1}放到充电口，初始电量{2}", index, deviceId, power);
    BroadcastEvent(DicePlaceChargeEvent(index, power));
}

void MessageCenterMgr::OnDiceRemovedCharge(int deviceId) {
    if (SpecialDiceMgr::IsEnabled()) return;
    if (deviceId == _duplicateDiceDeviceId) _duplicateDiceDeviceId = -1;
    if (!IsInBindDiceProcedure(BindDiceProcedure::DiceCharging) || deviceId != _pendingDiceDeviceId) return;
    const int index = std::exchange(_pendingDiceIndex, -1);
    _pendingDiceDeviceId = -1;
    Control().SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
    BroadcastEvent(ForSeat<DiceChargeCanceledEvent>(index));
}

void MessageCenterMgr::OnDiceChargeDone(int index, int deviceId) {
    if (SpecialDiceMgr::IsEnabled() || !IsInBindDiceProcedure(BindDiceProcedure::DiceCharging) ||
        deviceId != _pendingDiceDeviceId || index != _pendingDiceIndex)
        return;
    _completedDiceDeviceIds.insert(deviceId);
    _pendingDiceDeviceId = _pendingDiceIndex = -1;
    _duplicateDiceDeviceId = deviceId;  // it stays on the charger, and is no duplicate there
    Control().SwitchBindDiceProcedure(BindDiceProcedure::DiceChargeDone);
    LogInfo("第{0}号骰子{1}充电完成", index, deviceId);
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::DiceChargeDone);
    SoundMgr::Instance()->PlayShortSound(ShortSound::ChargeDone);
    BroadcastEvent(DiceChargeDoneEvent(index));
}

void MessageCenterMgr::ResetDiceChargeBinding() {
    _pendingDiceDeviceId = _pendingDiceIndex = _duplicateDiceDeviceId = -1;
    _completedDiceDeviceIds.clear();
}

// --- Pieces.

bool MessageCenterMgr::IsPiece(int deviceId) {
    if (deviceId >= FirstPieceId && deviceId <= LastPieceId) return true;
    LogWarning("[BindPiece] Unknown piece ignored. deviceId={0}", deviceId);
    return false;
}

void MessageCenterMgr::ClearPendingPieceCharge() {
    _pendingPiecePlayerIndex = _pendingPieceDeviceId = -1;
    _pendingPieceRoleId = 0;
}

void MessageCenterMgr::OnPiecePlacedCharge(int index, int deviceId, int power) {
    if (UIRoleSkill::IsBindingInputBlocked() || !IsPiece(deviceId)) return;
    const BindPieceProcedure procedure = Control().BindPieceProcedure();
    if (procedure == BindPieceProcedure::PieceCharging) {
        const int seat = Control().GameControlData()->curPlayerIndex;
        if (_pendingPiecePlayerIndex == seat && deviceId == _pendingPieceDeviceId)
            return LogInfo(
                "[BindPiece] Same pending piece placed again. playerIndex={0}, deviceId={1}, power={2}", seat,
                deviceId, power);
        LogInfo(
            "[BindPiece] Replace pending piece. oldPlayerIndex={0}, oldDeviceId={1}, newIndex={2}, "
            "newDeviceId={3}",
            _pendingPiecePlayerIndex, _pendingPieceDeviceId, index, deviceId);
        CancelPendingPieceCharge("replace_piece");
    } else if (procedure != BindPieceProcedure::WaitPiecePlacedCharge) {
        return LogInfo("[BindPiece] Ignore placed charge. procedure={0}, index={1}, deviceId={2}, power={3}",
                       procedure, index, deviceId, power);
    }
    StartPendingPieceCharge(index, deviceId, power);
}

void MessageCenterMgr::StartPendingPieceCharge(int index, int deviceId, int power) {
    const int seat = Control().GameControlData()->curPlayerIndex, roleId = deviceId + 1;
    const auto player = TryGetBindableCurrentPlayer(roleId);
    if (!player) {
        Control().SwitchBindPieceProcedure(BindPieceProcedure::WaitPiecePlacedCharge);
        return LogWarning(
            "[BindPiece] Start pending piece charge failed. index={0}, deviceId={1}, power={2}, "
            "curPlayerIndex={3}",
            index, deviceId, power, seat);
    }
    _pendingPiecePlayerIndex = seat;
    _pendingPieceDeviceId = deviceId;
    _pendingPieceRoleId = roleId;
    Control().SwitchBindPieceProcedure(BindPieceProcedure::PieceCharging);
    BindRoleToPiece(*player, roleId, power);
    LogInfo("[BindPiece] Piece placed charge. playerIndex={0}, deviceId={1}, roleId={2}, power={3}", seat,
            deviceId, roleId, power);
}

void MessageCenterMgr::BindRoleToPiece(PlayerData& player, int roleId, int power) {
    player.roleId = roleId;
    Control().PlotMgr().MovePlayer(player, Ring::Start);
    BroadcastEvent(BindRoleEvent(Control().GameControlData()->curPlayerIndex, roleId, power));
}

std::shared_ptr<PlayerData> MessageCenterMgr::TryGetBindableCurrentPlayer(int roleId) const {
    auto player = Control().CurPlayerData();
    const int seat = Control().GameControlData()->curPlayerIndex;
    if (!player || player->roleId != 0) {
        LogWarning(
            "[BindPiece] Bind role failed. curPlayerNull={0}, curPlayerIndex={1}, curRoleId={2}, "
            "targetRoleId={3}",
            !player, seat, player ? player->roleId : 0, roleId);
        return nullptr;
    }
    if (const auto existing = Control().PlayerMgr().GetPlayerDataByRoleId(roleId)) {
        if (Control().MainProcedure() == GameMainProcedure::BindPiece)
            SoundMgr::Instance()->PlaySystemVoice(SystemVoice::ChargeSamePiece);
        LogWarning(
            "[BindPiece] Bind role failed because role already bound. targetRoleId={0}, "
            "existingPlayerIndex={1}, "
            "curPlayerIndex={2}",
            roleId, existing->index, seat);
        return nullptr;
    }
    return player;
}

void MessageCenterMgr::OnPieceChargeDone(int deviceId) {
    if (UIRoleSkill::IsBindingInputBlocked()) return;
    const BindPieceProcedure procedure = Control().BindPieceProcedure();
    if (procedure != BindPieceProcedure::PieceCharging)
        return LogInfo("[BindPiece] Ignore charge done. procedure={0}, deviceId={1}", procedure, deviceId);
    if (deviceId != _pendingPieceDeviceId)
        return LogWarning(
            "[BindPiece] Ignore charge done from non-pending piece. pendingDeviceId={0}, doneDeviceId={1}, "
            "pendingPlayerIndex={2}",
            _pendingPieceDeviceId, deviceId, _pendingPiecePlayerIndex);
    const int seat = _pendingPiecePlayerIndex;
    const auto player = Control().PlayerMgr().GetPlayerData(seat);
    if (!player || player->roleId != deviceId + 1)
        return LogWarning(
            "[BindPiece] Charge done data mismatch. playerNull={0}, playerIndex={1}, playerRoleId={2}, "
            "expectedRoleId={3}, deviceId={4}",
            !player, seat, player ? player->roleId : 0, deviceId + 1, deviceId);
    ClearPendingPieceCharge();
    Control().SwitchBindPieceProcedure(BindPieceProcedure::PieceChargeDone);
    LogInfo("[BindPiece] Piece charge done. playerIndex={0}, deviceId={1}, roleId={2}", seat, deviceId,
            player->roleId);
    SoundMgr::Instance()->PlayShortSound(ShortSound::ChargeDone);
    BroadcastEvent(ForSeat<PieceChargeDoneEvent>(seat));
    OpenNextSeat();
}

// Four seats at the most, those that bots will take among them.
void MessageCenterMgr::OpenNextSeat() {
    const auto data = Control().GameControlData();
    if (std::clamp(data->robotCount, 0, 3) + Control().PlayerMgr().PlayerCount() < 4) {
        ++data->curPlayerIndex;
        Control().SwitchBindPieceProcedure(BindPieceProcedure::WaitPiecePlacedCharge);
        Control().PlayerMgr().AddPlayer();
        return;
    }
    LogInfo("所有角色都已选好");
    Control().SwitchBindPieceProcedure(BindPieceProcedure::AllSelectRole);
    BroadcastEvent(AllRoleChargeDoneEvent());
}

void MessageCenterMgr::OnPieceRemovedCharge(int deviceId) {
    if (UIRoleSkill::IsBindingInputBlocked()) return;
    const BindPieceProcedure procedure = Control().BindPieceProcedure();
    if (procedure != BindPieceProcedure::PieceCharging)
        return LogInfo("[BindPiece] Ignore removed charge. procedure={0}, deviceId={1}", procedure, deviceId);
    if (deviceId != _pendingPieceDeviceId)
        return LogInfo(
            "[BindPiece] Ignore removed non-pending piece. pendingDeviceId={0}, removedDeviceId={1}",
            _pendingPieceDeviceId, deviceId);
    CancelPendingPieceCharge("remove_from_charge");
}

void MessageCenterMgr::CancelPendingPieceCharge(const std::string& reason) {
    const int seat = _pendingPiecePlayerIndex, roleId = _pendingPieceRoleId;
    if (seat < 0) {
        LogInfo("[BindPiece] Cancel pending piece without active candidate. reason={0}", reason);
        return Control().SwitchBindPieceProcedure(BindPieceProcedure::WaitPiecePlacedCharge);
    }
    if (const auto player = Control().PlayerMgr().GetPlayerData(seat); player && player->roleId == roleId) {
        if (const auto start = Control().PlotMgr().GetPlotData(Ring::Start)) start->LeavePlot(roleId);
        player->roleId = 0;
    }
    LogInfo("[BindPiece] Cancel pending piece. reason={0}, playerIndex={1}, deviceId={2}, roleId={3}", reason,
            seat, _pendingPieceDeviceId, roleId);
    ClearPendingPieceCharge();
    Control().SwitchBindPieceProcedure(BindPieceProcedure::WaitPiecePlacedCharge);
    BroadcastEvent(ForSeat<PieceChargeCanceledEvent>(seat));
}

void MessageCenterMgr::OnPiecePlacedStart(int deviceId) {
    if (!IsPiece(deviceId)) return;
    const auto player = Control().PlayerMgr().GetPlayerDataByRoleId(deviceId + 1);
    if (!player || player->isBot) return;
    ++Control().PlacedStartCount;
    PiecePlacedStartEvent event;
    event.roleId = player->roleId;
    BroadcastEvent(event);
}

// --- Nothing in the game calls this.

bool MessageCenterMgr::BindRoleToPiece(int roleId, int power) {
    const auto player = TryGetBindableCurrentPlayer(roleId);
    if (player) BindRoleToPiece(*player, roleId, power);
    return player != nullptr;
}

}  // namespace Zantor
