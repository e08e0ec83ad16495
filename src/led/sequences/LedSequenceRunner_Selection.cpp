// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::SetSelectPlotCandidateState(Squares candidateTargets, int selectedTarget) {}

void LedSequenceRunner::StopSelectPlotCandidateBlink(bool restoreKnownColors) {}

void LedSequenceRunner::SetSelectRoleCandidateState(const Players& candidates, const Player& selected) {}

void LedSequenceRunner::RestoreSelectRoleCandidateState(const Players& candidates) {}

}  // namespace Zantor
