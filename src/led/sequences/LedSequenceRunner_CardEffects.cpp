// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::UseFanZhuanCard(Player caster, Player target) {
    co_return;
}

Routine LedSequenceRunner::PingFenCard(int currentSquare, Players players, int bankSquare) {
    co_return;
}

Routine LedSequenceRunner::DevilTransfer(Player caster, Player target, Test shouldContinue) {
    co_return;
}

Routine LedSequenceRunner::TreasureReveal(Player caster, int targetSquare, float duration) {
    co_return;
}

Routine LedSequenceRunner::PlotUpgradeUseCard(int square, int ownerRoleId, int currentLevel) {
    co_return;
}

Routine LedSequenceRunner::PlotDowngradeUseCard(int square, int ownerRoleId, int currentLevel) {
    co_return;
}

}  // namespace Zantor
