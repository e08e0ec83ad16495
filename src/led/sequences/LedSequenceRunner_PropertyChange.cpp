// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::PropertyBuyOrUpgrade(int square, int ownerRoleId, int targetLevel,
                                                bool quickReveal) {
    co_return;
}

Routine LedSequenceRunner::PropertyUpgradeLevelsTogether(int square, int ownerRoleId, int previousLevel,
                                                         int targetLevel) {
    co_return;
}

Routine LedSequenceRunner::PropertyDowngrade(int square, int ownerRoleId, int currentLevel) {
    co_return;
}

Routine LedSequenceRunner::PropertyStreetTerritory(int ownerRoleId, Squares squares,
                                                   std::vector<int> levels) {
    co_return;
}

Routine LedSequenceRunner::PropertyStreetTerritory(Plots plots) {
    co_return;
}

}  // namespace Zantor
