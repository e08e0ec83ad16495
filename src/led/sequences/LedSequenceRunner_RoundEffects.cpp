// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::XieYeUseCard(Plots plots) {
    co_return;
}

Routine LedSequenceRunner::XieYeTrigger(int square) {
    co_return;
}

Routine LedSequenceRunner::StreetDoubleUseCard(Plots plots) {
    co_return;
}

Routine LedSequenceRunner::StreetDoubleTrigger(Plots plots) {
    co_return;
}

Routine LedSequenceRunner::TourismSeasonUse(Plots plots) {
    co_return;
}

Routine LedSequenceRunner::TourismSeasonTrigger(Plots plots) {
    co_return;
}

Routine LedSequenceRunner::TourismOffSeasonUse(Plots plots) {
    co_return;
}

Routine LedSequenceRunner::TourismOffSeasonTrigger(Plots plots) {
    co_return;
}

}  // namespace Zantor
