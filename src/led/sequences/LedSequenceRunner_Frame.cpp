// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::StopActorEffect(int actorId, bool restoreKnownColors) {}

}  // namespace Zantor
