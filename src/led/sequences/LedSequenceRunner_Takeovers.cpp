// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::QiangMaiUseCard(int square, int oldOwnerRoleId, int newOwnerRoleId,
                                           int currentLevel) {
    co_return;
}

Routine LedSequenceRunner::CrazyOctopusTentacles(
    std::vector<CrazyOctopusTentacleLedTarget> targets, int startStreetCountry,
    std::function<void(const CrazyOctopusTentacleLedTarget&)> onTarget) {
    for (const auto& target : targets) {
        if (onTarget) onTarget(target);
    }
    co_return;
}

Routine LedSequenceRunner::MeteorCard(engine::Ref<UIYunShiAnim> panel, int casterSquare, Plots street,
                                      bool clockwise) {
    co_return;
}

}  // namespace Zantor
