// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::EnterRound(int square) {
    co_return;
}

void LedSequenceRunner::ForceStopTurnStartBreath() {}

void LedSequenceRunner::StopActiveEnterRoundBreath(bool restoreColors) {}

Routine LedSequenceRunner::GotoDestination(int fromSquare, int targetSquare, bool clockwise, int repeatCount,
                                           int moveStep) {
    co_return;
}

engine::RoutineHandle LedSequenceRunner::PickUpPiece(int fromSquare, int targetSquare, bool clockwise,
                                                     int moveStep) {
    return {};
}

void LedSequenceRunner::CancelPickUpPiece(bool restorePath, bool stopExpansion) {}

Routine LedSequenceRunner::ArriveDestination(int fromSquare, int targetSquare, bool clockwise,
                                             int actualMoveStep) {
    co_return;
}

void LedSequenceRunner::StopActiveArriveDestinationBreath(bool restoreColors) {}

}  // namespace Zantor
