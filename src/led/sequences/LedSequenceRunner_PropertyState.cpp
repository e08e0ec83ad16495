// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::RefreshPropertyState(const Plot& plot) {}

void LedSequenceRunner::RefreshPropertyStates(const Plots& plots) {}

}  // namespace Zantor
