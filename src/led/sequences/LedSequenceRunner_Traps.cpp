// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

void LedSequenceRunner::RefreshPetBarrierSquare(int square) {}

Routine LedSequenceRunner::PetBarrierHit(int square) {
    co_return;
}

Routine LedSequenceRunner::PetBarrierFollow(int fromSquare, int targetSquare, bool clockwise,
                                            int ownerMoveSteps) {
    co_return;
}

Routine LedSequenceRunner::UseLuZhangCard(Player player) {
    co_return;
}

Routine LedSequenceRunner::LuZhangTrigger(int startSquare, int square, bool clockwise, Action onComplete) {
    if (onComplete) onComplete();
    co_return;
}

Routine LedSequenceRunner::DileiBury(int mineSquare) {
    co_return;
}

Routine LedSequenceRunner::DileiTrigger(int mineSquare) {
    co_return;
}

Routine LedSequenceRunner::BombDuckPassiveMineBury(int mineSquare) {
    co_return;
}

Routine LedSequenceRunner::BombDuckLineMineBury(int currentSquare, Plots minePlots) {
    co_return;
}

Routine LedSequenceRunner::DeployZhaYaoBao(int square) {
    co_return;
}

Routine LedSequenceRunner::TriggerZhaYaoBao(int explosiveSquare, int startSquare, int targetSquare,
                                            bool clockwise, Action onComplete) {
    if (onComplete) onComplete();
    co_return;
}

Routine LedSequenceRunner::TriggerZhaYaoBaoPath(int explosiveSquare, int startSquare, int targetSquare,
                                                bool clockwise, Action onComplete) {
    if (onComplete) onComplete();
    co_return;
}

Routine LedSequenceRunner::TriggerZhaYaoBaoExplosion(int explosiveSquare, Action onComplete) {
    if (onComplete) onComplete();
    co_return;
}

Routine LedSequenceRunner::SaoZhangUseCard(int casterSquare, Plots forwardPlots, bool clockwise,
                                           std::optional<Squares> trapSquaresSnapshot) {
    co_return;
}

}  // namespace Zantor
