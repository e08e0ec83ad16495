// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::TaxiSelectDestination(const Plots& targetPlots, int selectedIndex) {}

void LedSequenceRunner::CancelTaxiSelection(int startSquare, const Plots& targetPlots) {}

void LedSequenceRunner::ChuanSongSelectTarget(Squares candidates, int selectedSquare) {}

Routine LedSequenceRunner::ChuanSongConfirmTarget(int startSquare, Squares candidates, int finalSquare) {
    co_return;
}

Routine LedSequenceRunner::SuiXinUseCard(int startSquare, Squares candidateTargets, bool clockwise) {
    co_return;
}

Routine LedSequenceRunner::SuiXinConfirmTarget(int startSquare, Squares candidateTargets, int finalTarget,
                                               bool clockwise) {
    co_return;
}

Routine LedSequenceRunner::GuanXingUseCard(int startSquare, int diceTarget, Squares candidateTargets,
                                           bool clockwise) {
    co_return;
}

void LedSequenceRunner::GuanXingSelectTarget(int diceTarget, Squares candidateTargets, int selectedTarget,
                                             bool clockwise) {}

Routine LedSequenceRunner::GuanXingConfirmTarget(int startSquare, int diceTarget, Squares candidateTargets,
                                                 int finalTarget, bool clockwise) {
    co_return;
}

void LedSequenceRunner::JumpFrogSelectTarget(int diceTarget, int selectedTarget, bool clockwise) {}

Routine LedSequenceRunner::JumpFrogConfirmTarget(int startSquare, int diceTarget, int finalTarget,
                                                 bool clockwise) {
    co_return;
}

Routine LedSequenceRunner::ForwardRoleTargetConfirmRole(int cardId, int casterSquare, Plots forwardPlots,
                                                        Players candidates, Player selected, bool clockwise) {
    co_return;
}

Routine LedSequenceRunner::ForwardDowngradeSelectTarget(int casterSquare, int targetSquare, bool clockwise) {
    co_return;
}

Routine LedSequenceRunner::ForwardDowngradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise) {
    co_return;
}

}  // namespace Zantor
