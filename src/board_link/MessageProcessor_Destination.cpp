// The player may move his piece while he or a card still chooses the destination. The move is kept and counts
// once the game waits for it.
#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {

using engine::Format;
using MoveDecision = PieceMotionSyncFilter::MoveDecision;
using MoveEvidence = PieceMotionSyncFilter::MoveEvidence;

// --- The choice.

int MessageProcessor::BeginDestinationSelection() {
    // Both pointers are cleared before the owner check, so a refused start still ends the previous
    // choice and forgets a move that was pending.
    _pendingPieceMove = nullptr;
    _destinationSelectionMove = nullptr;
    const MoveOwner owner = MoveOwner::Current();
    // Zero is the refusal: no player to own the choice, or piece movement has been stopped.
    if (!owner.Player || _pieceMovementStopped) return 0;
    SoundMgr::Instance()->CancelGotoVoice();
    const auto selection = std::make_shared<DestinationSelectionMove>();
    static_cast<MoveOwner&>(*selection) = owner;
    // The number ties later calls to this choice: a confirm or close that carries an older version
    // finds no match and changes nothing.
    selection->Version = ++_destinationSelectionVersion;
    _destinationSelectionMove = selection;
    StartRoutine(WaitForDestinationSelection(selection));
    return selection->Version;
}

void MessageProcessor::ConfirmDestinationSelection(int version, int targetPlot) {
    const auto& selection = _destinationSelectionMove;
    if (selection && selection->Version == version) selection->TargetPlot = targetPlot;
}

void MessageProcessor::CloseDestinationSelection(int version) {
    const auto& selection = _destinationSelectionMove;
    if (!selection || selection->Version != version) return;
    // A target below zero means nothing was confirmed, so the choice goes together with any move
    // it kept. Otherwise it stays, marked closed, and the waiting routine decides when the kept
    // move may start.
    if (selection->TargetPlot < 0)
        _destinationSelectionMove = nullptr;
    else
        selection->Closed = true;
}

void MessageProcessor::BeginCardDestinationPresentation() {
    if (BeginDestinationSelection() != 0) _destinationSelectionMove->ConfirmOnMoveWindow = true;
}

void MessageProcessor::CancelCardDestinationPresentation() {
    // Only a choice opened for a card carries this flag, so one that was begun directly survives
    // the cancel.
    if (_destinationSelectionMove && _destinationSelectionMove->ConfirmOnMoveWindow)
        _destinationSelectionMove = nullptr;
}

// --- The move that was kept.

engine::Routine MessageProcessor::WaitForDestinationSelection(SelectionPtr selection) {
    // The routine has its own pointer to the choice and compares it every frame. Once another
    // choice takes the member, or it is cleared, the loop ends.
    do co_await engine::NextFrame();
    while (selection == _destinationSelectionMove && UpdateDestinationSelection(selection));
    // A newer choice may already sit in the member, so the routine clears only its own.
    if (selection == _destinationSelectionMove) _destinationSelectionMove = nullptr;
}

// True asks for another look in the next frame, false ends the choice.
bool MessageProcessor::UpdateDestinationSelection(const SelectionPtr& selection) {
    const auto control = GameControlMgr::Instance();
    if (_pieceMovementStopped || control->MainProcedure() != GameMainProcedure::PlayGame ||
        !selection->IsCurrent())
        return false;

    MoveEvidence evidence;
    std::optional<double> buttonDelta;
    // The kept move is judged anew each frame, so one that was acceptable before can still be
    // rejected. Only the move is dropped then; the choice stays open.
    if (selection->Move &&
        _pieceMotionSync.EvaluateMove(selection->Move->PickupEdge, selection->Move->PutdownEdge,
                                      _pieceDiagnostics.NowMs(), evidence) == MoveDecision::Rejected) {
        LogSynchronousPieceMove(*selection->Move, evidence);
        selection->Move = nullptr;
    }
    // A move that was just rejected is passed as null, which yields None, so the shake branch
    // below always has a move to log.
    const SelectionShake shake = EvaluateSelectionButtonShake(selection->Move.get(), buttonDelta);
    if (shake == SelectionShake::Shake) {
        LogSelectionMove("selection_reject_button_shake", *selection->Move, buttonDelta);
        selection->Move = nullptr;
    }

    const auto ui = GameUIMgr::Instance();
    // Until the choice is closed, the game waits for a move and no panel is in the way, the move
    // is merely kept.
    if (!selection->Closed || control->GetCurrentState() != PlayGameProcedure::WaitMovePiece ||
        IsPieceMoveBlockedByPanel() || ui->IsActive("UISelectPlot") || ui->IsActive("UIBuyCard"))
        return true;
    const PendingMove move = selection->Move;
    if (!move) return false;
    // The move has to wait while a button press could still explain the lift, or while its
    // observation is incomplete.
    if (shake == SelectionShake::Wait || !IsPieceObservationComplete(*move)) return true;
    LogSelectionMove("selection_move_accept", *move, buttonDelta);
    // The choice is taken away before the move starts, so it can't be handed over twice. The local
    // pointer keeps the move.
    _destinationSelectionMove = nullptr;
    move->TargetPlot = selection->TargetPlot;  // it is void when the game goes elsewhere
    StartPendingPieceMove(move);
    return false;
}

// This only asks and changes nothing. The confirmed target must also equal the player's nextPos,
// and a shake verdict of Wait counts as not completed.
bool MessageProcessor::HasCompletedDestinationSelectionMove() const {
    const auto& selection = _destinationSelectionMove;
    if (!selection || _pieceMovementStopped || !selection->IsCurrent() || selection->TargetPlot < 0 ||
        selection->TargetPlot != selection->Player->nextPos)
        return false;
    const PendingMove& move = selection->Move;
    std::optional<double> buttonDelta;
    return move && !move->IsHeld && IsPieceObservationComplete(*move) &&
           EvaluateSelectionButtonShake(move.get(), buttonDelta) == SelectionShake::None;
}

// --- Whoever presses a button shakes the pieces beside it: a short lift near a press is no move.

MessageProcessor::SelectionShake MessageProcessor::EvaluateSelectionButtonShake(
    const PendingPieceMove* move, std::optional<double>& buttonDeltaMs) const {
    using enum SelectionShake;
    buttonDeltaMs.reset();
    if (!move || !move->PickupEdge) return None;
    const double pickup = move->PickupEdge->Ms, sincePickup = _pieceDiagnostics.NowMs() - pickup;
    // Edges are in milliseconds and the guard works in seconds, hence the division here and the
    // factors of 1000 below.
    const auto delta = _selectionButtonGuard.GuardDelta(pickup / 1000);
    // A button may still be pressed right after the lift.
    if (!delta) return sincePickup <= _selectionButtonGuard.GuardBeforeSec * 1000 ? Wait : None;
    buttonDeltaMs = *delta * 1000;
    // Say the limit is 0.4 s and a guarded lift came at 1000 ms. Put down at 1300 ms it lasted 300
    // ms and is a shake; put down at 1500 ms it is a move. Still held, it waits until 1400 ms and
    // then passes as no shake.
    const double longest = _selectionButtonGuard.MaxShakeRollSec * 1000;
    if (move->PutdownEdge) return move->PutdownEdge->Ms - pickup <= longest ? Shake : None;
    return sincePickup <= longest ? Wait : None;
}

void MessageProcessor::LogSelectionMove(const std::string& kind, const PendingPieceMove& move,
                                        std::optional<double> buttonDeltaMs) const {
    const auto& guard = _selectionButtonGuard;
    const double pickup = move.PickupEdge->Ms;
    // The nearest press is logged besides the guarded one, so the log can also show a press that
    // lay outside the guard.
    const auto nearest = guard.NearestDelta(pickup / 1000);
    const auto text = [](std::optional<double> ms) { return ms ? PieceMotionDiagnostics::F(*ms) : "none"; };
    // A piece without a putdown edge has no end yet, so its gesture is measured up to now.
    const double until = move.PutdownEdge ? move.PutdownEdge->Ms : _pieceDiagnostics.NowMs();
    _pieceDiagnostics.Event(
        kind, move.DiagnosticSequence, move.HardwareId,
        Format("inGuardButtonDeltaMs={0}; nearestButtonDeltaMs={1}; gestureDurationMs={2}; held={3}; ",
               text(buttonDeltaMs), text(nearest ? std::optional(*nearest * 1000) : std::nullopt),
               PieceMotionDiagnostics::F(until - pickup), move.IsHeld) +
            Format("guardMs=-{0:F0}~+{1:F0}; maxShakeMs={2:F0}; pickupSeq={3}; ", guard.GuardBeforeSec * 1000,
                   guard.GuardAfterSec * 1000, guard.MaxShakeRollSec * 1000, move.DiagnosticPickupSequence) +
            PieceDiagnosticContext());
}

}  // namespace Zantor
