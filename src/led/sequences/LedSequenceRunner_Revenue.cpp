// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::PropertySingleRevenue(int square, int ownerRoleId, int level) {
    co_return;
}

Routine LedSequenceRunner::PropertyStreetRevenue(int ownerRoleId, std::vector<PropertyLightTarget> targets) {
    co_return;
}

void LedSequenceRunner::SetSpecialStreetExpenseLights(const Plots& plots) {}

void LedSequenceRunner::StopSpecialStreetExpenseLights(const Plots& plots) {}

}  // namespace Zantor
