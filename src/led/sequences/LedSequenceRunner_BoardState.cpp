// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::RefreshPlotRoundEffect(const Plot& plot) {}

void LedSequenceRunner::RefreshPlotRoundEffects(const Plots& plots) {}

void LedSequenceRunner::RefreshPlotAndPropertyState(const Plot& plot) {}

void LedSequenceRunner::RefreshPlotAndPropertyStates(const Plots& plots) {}

Routine LedSequenceRunner::PropertyStreetUpgrade(Plots plots, Action applyLevelChanges,
                                                 bool keepStreetPathFlashing) {
    if (applyLevelChanges) applyLevelChanges();
    co_return;
}

Routine LedSequenceRunner::PropertyStreetDowngrade(Plots plots) {
    co_return;
}

}  // namespace Zantor
