// From a piece's reports to the current player's move.
//
// Each report is observed at once, and decided upon a little later. The lift of the current player's piece
// makes a pending move; it is tried with every report and in every frame until it is clear that no other
// piece moved along with it. Then the turn follows: the piece is lifted, the piece has arrived.
#include <cmath>

#include "board_link/MessageProcessor.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"

namespace Zantor {

using engine::Clock;
using engine::Format;
using engine::LogInfo;
using enum PlayGameProcedure;
using MoveDecision = PieceMotionSyncFilter::MoveDecision;
using MoveEvidence = PieceMotionSyncFilter::MoveEvidence;

namespace {

std::string F(double value) {
    return PieceMotionDiagnostics::F(value);
}

bool IsMoving(PlayGameProcedure state) {
    return state == WaitMovePiece || state == PickUpPiece;
}

}  // namespace

MessageProcessor::MoveOwner MessageProcessor::MoveOwner::Current() {
    const auto control = GameControlMgr::Instance();
    const auto player = control->CurPlayerData();
    return player ? MoveOwner{player, control->GameControlData()->curRound, player->curPos} : MoveOwner();
}

bool MessageProcessor::MoveOwner::IsCurrent() const {
    const MoveOwner now = Current();
    return now.Player && now.Player == Player && now.Round == Round && now.StartPlot == StartPlot;
}

// --- Reports.

void MessageProcessor::HandlePieceReport(const Protocol::PieceStatus& report) {
    const std::uint32_t id = report.id();
    CacheBatteryLevel(Protocol::PIECE, id, report.battery_level());
    CheckPieceBatteryLevel(report);
    const int index = GetPieceIndexByHardwareId(id);
    if (index < 0) return _pieceDiagnostics.LogRaw(report, index, _pieceDiagnostics.Raw(report));

    const auto control = GameControlMgr::Instance();
    if (const Player player = control->PlayerMgr().GetPlayerDataByRoleId(static_cast<int>(id) + 1))
        player->battery = static_cast<int>(report.battery_level());

    // A piece that was lifted while the menu was open is no move, not even when it is put down later.
    const bool isMenuOpen = control->IsMenuInputBlocked();
    if (!isMenuOpen && !_menuHeldPieces.contains(id)) return UpdatePieceStatus(report, index);
    if (isMenuOpen && report.status() == 1) _menuHeldPieces.insert(id);
    if (report.status() == 0) {
        _menuHeldPieces.erase(id);
        ObserveStanding(id);
    }
}

// So that the next lift is seen as one.
void MessageProcessor::ObserveStanding(std::uint32_t id) {
    _pieceMotionSync.ObserveMotion(id, 0, _pieceDiagnostics.NowMs(), !IsDeviceOnCharge(Protocol::PIECE, id));
}

// After the filter was cleared in a running game: those that nobody holds still stand where they stood.
void MessageProcessor::ObserveStandingPieces() {
    for (std::size_t index = 0; index < _pieceIds.size(); ++index) {
        const auto known = _pieceStatusDic.find(static_cast<int>(index));
        const bool isLifted = known != _pieceStatusDic.end() && known->second.Status == 1;
        if (!isLifted && !_menuHeldPieces.contains(_pieceIds[index])) ObserveStanding(_pieceIds[index]);
    }
}

void MessageProcessor::UpdatePieceStatus(const Protocol::PieceStatus& report, int index) {
    const auto stamp = _pieceDiagnostics.Raw(report);
    const int status = static_cast<int>(report.status());
    const auto edge = _pieceMotionSync.ObserveMotion(report.id(), status, stamp.Ms,
                                                     !IsDeviceOnCharge(Protocol::PIECE, report.id()),
                                                     report.min_magnitude(), report.max_magnitude());
    _pieceDiagnostics.LogRaw(report, index, stamp);

    const auto [record, isFirst] = _pieceStatusDic.try_emplace(index);
    PieceStatusData data;
    data.Id = report.id();
    data.Status = status;
    data.lastStatus = isFirst ? PieceStatusData::Unknown : record->second.Status;
    record->second = data;
    data.MotionEdge = edge;
    data.DiagnosticSequence = stamp.Sequence;
    data.DiagnosticReceivedMs = stamp.Ms;
    Post([=, this, version = _pieceReportVersion] {
        if (version == _pieceReportVersion)
            HandlePieceStatus(data, index);
        else
            TracePieceReport(data, "stale_report_version");
    });
}

void MessageProcessor::HandlePieceStatus(const PieceStatusData& data, int index) {
    const auto control = GameControlMgr::Instance();
    const bool isPlaying = control->MainProcedure() == GameMainProcedure::PlayGame;
    const auto decide = [&](const char* decision) { TracePieceReport(data, decision); };
    if (control->IsMenuInputBlocked()) return;
    if (_pieceMovementStopped || (isPlaying && !control->CurPlayerData())) {
        _pendingPieceMove = nullptr;
        _destinationSelectionMove = nullptr;
        _pieceMoveWindowOpenedAt = Never;
        return decide(_pieceMovementStopped ? "game_ended" : "no_current_player");
    }
    if (data.Status != 0 && data.Status != 1) return decide("invalid_status");
    if (GuideUtil::IsRoundIntroductionActive()) return decide("round_introduction");
    if (IsBlockedForCharge(data) || TryBufferForSelection(data)) return;
    if (control->BindPieceProcedure() == BindPieceProcedure::WaitPlaceStart && data.Status == 0)
        return HandleStartPlacement(data, index);
    if (!isPlaying) return decide("not_playing");
    if (!IsCurrentPlayerPiece(data.Id)) return decide("not_current_player_piece");

    if (_pendingPieceMove && !IsPendingPieceMoveValid(_pendingPieceMove)) {
        TracePendingPieceMove(*_pendingPieceMove, "invalidated_by_context");
        _pendingPieceMove = nullptr;
    }
    const bool isEarly = data.DiagnosticReceivedMs < _pieceMoveWindowOpenedAt;
    if (isEarly || !IsMoving(control->GetCurrentState())) {
        _pendingPieceMove = nullptr;
        return decide(isEarly ? "before_move_window" : "not_waiting_for_move");
    }
    if (const PendingMove move = _pendingPieceMove) {
        RecordPendingPieceReport(*move, data);
        return TryApplyPendingPieceMove(move);
    }
    if (!HasPendingCurrentPlayerMove()) return decide("no_pending_path");
    if (!data.MotionEdge || data.MotionEdge->Status != 1) return decide("no_fresh_pickup_edge");
    const PendingMove move = CreatePendingPieceMove(data, control->CurPlayerData()->nextPos);
    TracePieceReport(data, "pickup_pair_created");
    RecordPendingPieceReport(*move, data);
    StartPendingPieceMove(move);
}

// A piece on the charger, or one that should be there, makes no move. One that was charged in the middle of
// its move comes back from there.
bool MessageProcessor::IsBlockedForCharge(const PieceStatusData& data) {
    const auto control = GameControlMgr::Instance();
    const auto& selection = _destinationSelectionMove;
    const bool isBack = selection && selection->ChargeFullAtMs.value_or(Never) <= data.DiagnosticReceivedMs &&
                        control->IsWaitingForMovePieceCharge(static_cast<int>(data.Id));
    const bool isOnCharger = IsDeviceOnCharge(Protocol::PIECE, data.Id);
    if (!isOnCharger && (isBack || !control->IsChargingInputBlocked())) return false;
    TracePieceReport(data, "charge_tips_or_on_charger");
    if (_pendingPieceMove && _pendingPieceMove->HardwareId == data.Id) _pendingPieceMove = nullptr;
    if (isOnCharger && selection && selection->ChargeFullAtMs && selection->Move &&
        selection->Move->HardwareId == data.Id)
        selection->Move = nullptr;
    return true;
}

// The destination is still being chosen: what the player does meanwhile is kept.
bool MessageProcessor::TryBufferForSelection(const PieceStatusData& data) {
    const auto& selection = _destinationSelectionMove;
    if (!selection || !IsCurrentPlayerPiece(data.Id) || !selection->IsCurrent()) return false;
    if (!selection->Move && data.MotionEdge && data.MotionEdge->Status == 1)
        selection->Move = CreatePendingPieceMove(data, -1);
    if (selection->Move) RecordPendingPieceReport(*selection->Move, data);
    TracePieceReport(data,
                     selection->ChargeFullAtMs ? "charge_return_buffered" : "destination_selection_buffered");
    return true;
}

void MessageProcessor::HandleStartPlacement(const PieceStatusData& data, int index) {
    if (data.lastStatus == 0 || !_placedStartPieces.insert(data.Id).second)
        return TracePieceReport(data, "start_placement_duplicate");
    TracePieceReport(data, "start_placement_accepted");
    LogInfo("棋子放置到起点: Index={0}, HardwareId={1}", index, data.Id);
    MessageCenterMgr::Instance()->OnPiecePlacedStart(static_cast<int>(data.Id));
}

// --- The pending move.

bool MessageProcessor::IsCurrentPlayerPiece(std::uint32_t id) const {
    const Player player = GameControlMgr::Instance()->CurPlayerData();
    return !_pieceMovementStopped && player && !player->isBot && player->roleId == static_cast<int>(id) + 1;
}

bool MessageProcessor::HasPendingCurrentPlayerMove() const {
    const Player player = GameControlMgr::Instance()->CurPlayerData();
    return !_pieceMovementStopped && player &&
           (player->curPos != player->nextPos || player->IsPassedStart || player->IsPassedCardShop ||
            player->ForceCurrentPlotSettlement);
}

bool MessageProcessor::IsPendingPieceMoveValid(const PendingMove& move) const {
    return !_pieceMovementStopped && move == _pendingPieceMove &&
           GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame && move->IsCurrent() &&
           (move->TargetPlot < 0 || move->TargetPlot == move->Player->nextPos);
}

bool MessageProcessor::IsPieceMoveBlockedByPanel() const {
    const auto ui = GameUIMgr::Instance();
    for (const char* panel : {"UIPassStart", "UIBuyCard", "UICardShop", "UIAssetAllocation", "UIBuySuccess",
                              "UILottery", "UIEventGenerate"})
        if (ui->IsActive(panel)) return true;
    return GameControlMgr::Instance()->IsMenuInputBlocked();
}

MessageProcessor::PendingMove MessageProcessor::CreatePendingPieceMove(const PieceStatusData& data,
                                                                       int targetPlot) const {
    auto move = std::make_shared<PendingPieceMove>();
    static_cast<MoveOwner&>(*move) = MoveOwner::Current();
    move->TargetPlot = targetPlot;
    move->HardwareId = data.Id;
    move->PickupEdge = data.MotionEdge;
    move->DiagnosticSequence = move->DiagnosticPickupSequence = data.DiagnosticSequence;
    move->DiagnosticPickupMs = data.DiagnosticReceivedMs;
    return move;
}

// One lift and one put-down: what follows belongs to no move.
void MessageProcessor::RecordPendingPieceReport(PendingPieceMove& move, const PieceStatusData& data) {
    if (move.PutdownEdge) return;
    move.DiagnosticSequence = data.DiagnosticSequence;
    if (data.MotionEdge && data.MotionEdge->Status == 0) {
        move.PutdownEdge = data.MotionEdge;
        move.IsHeld = false;
    }
    TracePieceReport(data, move.IsHeld ? "pickup_observation" : "putdown_observation");
}

void MessageProcessor::StartPendingPieceMove(const PendingMove& move) {
    _pendingPieceMove = move;
    StartRoutine(WaitForPendingPieceMove(move));
    TryApplyPendingPieceMove(move);
}

engine::Routine MessageProcessor::WaitForPendingPieceMove(PendingMove move) {
    co_await engine::NextFrame();
    while (move == _pendingPieceMove) {
        TryApplyPendingPieceMove(move);
        co_await engine::NextFrame();
    }
}

MoveDecision MessageProcessor::Evaluate(const PendingPieceMove& move, MoveEvidence& evidence) const {
    return _pieceMotionSync.EvaluateMove(move.PickupEdge, move.PutdownEdge, _pieceDiagnostics.NowMs(),
                                         evidence);
}

bool MessageProcessor::IsPieceObservationComplete(const PendingPieceMove& move) const {
    const double now = _pieceDiagnostics.NowMs();
    MoveEvidence evidence;
    const MoveDecision decision = Evaluate(move, evidence);
    return _pieceMotionSync.IsReady(move.PickupEdge, now) &&
           (move.IsHeld || _pieceMotionSync.IsReady(move.PutdownEdge, now)) &&
           (decision == MoveDecision::Ready || decision == MoveDecision::Recovered);
}

void MessageProcessor::TryApplyPendingPieceMove(const PendingMove& move) {
    const auto control = GameControlMgr::Instance();
    if (move != _pendingPieceMove || control->IsMenuInputBlocked()) return;
    const auto drop = [&](const char* decision) {
        TracePendingPieceMove(*move, decision);
        _pendingPieceMove = nullptr;
    };
    const PlayGameProcedure state = control->GetCurrentState();
    if (!IsPendingPieceMoveValid(move) || IsDeviceOnCharge(Protocol::PIECE, move->HardwareId))
        return drop("cancel_invalid_context_or_charging");
    if (!IsMoving(state)) return drop("cancel_not_waiting_for_move");

    MoveEvidence evidence;
    const MoveDecision decision = Evaluate(*move, evidence);
    if (decision == MoveDecision::Rejected) {
        LogSynchronousPieceMove(*move, evidence);
        _pendingPieceMove = nullptr;
        if (state == PickUpPiece) control->ChangeGameState(WaitMovePiece);  // he has to lift it again
        return;
    }
    if (!IsPieceObservationComplete(*move))
        return TracePendingPieceMove(*move,
                                     evidence.Reason.empty() ? "observe_sync_window" : evidence.Reason);
    if (!HasPendingCurrentPlayerMove() || IsPieceMoveBlockedByPanel() ||
        GuideUtil::IsRoundIntroductionActive() || control->IsChargingInputBlocked())
        return TracePendingPieceMove(*move, "deferred_path_or_panel_or_guide_or_charge_tips");

    if (move->IsHeld) {
        if (state != WaitMovePiece) return;
        TracePendingPieceMove(*move, "apply_pickup");
        return control->ChangeGameState(PickUpPiece);  // asked again in the next frame when it is refused
    }
    _pendingPieceMove = nullptr;
    const auto accept = [&](const char* kind, const std::string& detail) {
        _pieceDiagnostics.Event(kind, move->DiagnosticSequence, move->HardwareId,
                                detail + PieceDiagnosticContext());
    };
    if (decision == MoveDecision::Recovered)
        accept("accept_distinct_motion",
               Format("peerId={0}; pickupSeq={1}; currentRange={2}; peerRange={3}; peerDurationMs={4}; "
                      "reason=dominant_player_gesture; ",
                      evidence.PeerId, move->DiagnosticPickupSequence, evidence.CurrentRange,
                      evidence.PeerRange, F(evidence.PeerDurationMs)));
    if (move->PutdownEdge->IndependentPutdown)
        accept(
            "accept_independent_putdown",
            Format(
                "peerId={0}; pickupDeltaMs={1}; windowMs={2}; pickupSeq={3}; reason=distinct_pickup_times; ",
                move->PutdownEdge->IndependentPeerId, F(move->PutdownEdge->IndependentPickupDeltaMs),
                _pieceMotionSync.WindowMs, move->DiagnosticPickupSequence));
    TracePendingPieceMove(*move, "apply_putdown");
    LogInfo("[PieceMove] 到达判定 time={0:HH:mm:ss.fff}, HardwareId={1}, from={2}, to={3}", Clock::LocalNow(),
            move->HardwareId, move->StartPlot, move->Player->nextPos);
    control->CurMovementService()->PutdownPiece();
}

// --- The time in which a move counts.

void MessageProcessor::BeginPieceMoveWindow() {
    _pendingPieceMove = nullptr;
    const Player player = GameControlMgr::Instance()->CurPlayerData();
    if (_pieceMovementStopped || !player) {
        _pieceMoveWindowOpenedAt = Never;
        return;
    }
    _pieceMoveWindowOpenedAt = _pieceDiagnostics.NowMs();
    if (const auto& selection = _destinationSelectionMove) {
        if (selection->ChargeFullAtMs) selection->Closed = true;
        if (selection->ConfirmOnMoveWindow && selection->IsCurrent()) {
            selection->Closed = true;
            selection->ConfirmOnMoveWindow = false;
            selection->TargetPlot = player->nextPos;
            _pieceDiagnostics.Event("card_move_ready", PieceDiagnosticContext());
        }
    }
    _pieceDiagnostics.Event("window_open", PieceDiagnosticContext());
}

void MessageProcessor::StopPieceMovement() {
    _pieceMovementStopped = true;
    ClearPieceMoveObservationsForCharge();
    _pieceDiagnostics.Event("movement_stopped", "reason=game_ended");
}

void MessageProcessor::ClearPieceMoveObservationsForCharge() {
    _destinationSelectionMove = nullptr;
    ResetPieceMoves();
    ObserveStandingPieces();
}

// --- The story in the log.

std::string MessageProcessor::PieceDiagnosticContext() const {
    const auto control = GameControlMgr::Instance();
    const auto data = control->GameControlData();
    const Player player = control->CurPlayerData();
    const auto of = [&](int PlayerData::* field) { return player ? std::to_string((*player).*field) : ""; };
    return Format("frame={0}; main={1}; bind={2}; state={3}; round={4}; ", Clock::Frame(),
                  control->MainProcedure(), control->BindPieceProcedure(), control->GetCurrentState(),
                  data ? std::to_string(data->curRound) : "") +
           Format("currentRole={0}; from={1}; target={2}", of(&PlayerData::roleId), of(&PlayerData::curPos),
                  of(&PlayerData::nextPos));
}

void MessageProcessor::TracePieceReport(const PieceStatusData& data, const std::string& decision) const {
    if (data.Status == data.lastStatus) return;
    _pieceDiagnostics.Event(
        "decision", data.DiagnosticSequence, data.Id,
        Format("reason={0}; status={1}; previous={2}; queueMs={3}; ", decision, data.Status, data.lastStatus,
               F(_pieceDiagnostics.NowMs() - data.DiagnosticReceivedMs)) +
            PieceDiagnosticContext());
}

void MessageProcessor::TracePendingPieceMove(PendingPieceMove& move, const std::string& decision) const {
    if (std::exchange(move.DiagnosticDecision, decision) == decision) return;
    _pieceDiagnostics.Event(
        "move", move.DiagnosticSequence, move.HardwareId,
        Format("reason={0}; held={1}; pickupSeq={2}; sincePickupMs={3}; ", decision, move.IsHeld,
               move.DiagnosticPickupSequence, F(_pieceDiagnostics.NowMs() - move.DiagnosticPickupMs)) +
            PieceDiagnosticContext());
}

void MessageProcessor::LogSynchronousPieceMove(const PendingPieceMove& move,
                                               const MoveEvidence& evidence) const {
    const auto& edge = *evidence.ConflictEdge;
    _pieceDiagnostics.Event(
        "reject_sync", move.DiagnosticSequence, move.HardwareId,
        Format("edge={0}; peerId={1}; edgeMs={2}; peerDeltaMs={3}; windowMs={4}; pickupSeq={5}; reason={6}; ",
               edge.Status == 1 ? "pickup" : "putdown", evidence.PeerId, F(edge.Ms), F(evidence.PeerDeltaMs),
               _pieceMotionSync.WindowMs, move.DiagnosticPickupSequence, evidence.Reason) +
            Format("currentRange={0}; peerRange={1}; peerDurationMs={2}; action=cancel_pair_retry; ",
                   evidence.CurrentRange, evidence.PeerRange, F(evidence.PeerDurationMs)) +
            PieceDiagnosticContext());
}

}  // namespace Zantor
