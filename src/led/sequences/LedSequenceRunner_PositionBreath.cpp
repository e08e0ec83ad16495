// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

bool LedSequenceRunner::AmbientPositionLightsSuppressed() {
    return false;
}

void LedSequenceRunner::RefreshAmbientPositionLights() {}

void LedSequenceRunner::PauseCurrentPlayerPositionBreathForSelection() {}

void LedSequenceRunner::ResumeCurrentPlayerPositionBreathAfterSelection() {}

}  // namespace Zantor
