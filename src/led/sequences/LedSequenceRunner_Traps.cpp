// Traps on squares. Thin but for pets and the duck's mines at rest: until they are built, the sequences are
// over at once.
#include "led/engine/LedAddressing.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

// Gives the square back to the board's state as soon as nobody else has it.
void LedSequenceRunner::RefreshPetBarrierSquare(int square) {
    if (square < 0) return;
    square = LedAddressing::NormalizeSquare(square);
    PendingPetLightRestores.insert(square);
    if (AmbientPositionLightsSuppressed() ||
        LedBoardEffectAdapter::Instance().IsLedAnimated(LedAddressing::PathLed(square))) {
        return;
    }
    PendingPetLightRestores.erase(square);
    RestorePlotAndPropertyStateBySquare(square);
    RefreshActiveCurrentPositionBreath(GetPlotDataBySquare(square));
}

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
    constexpr int BlinkMs = 180, BlinkRepeat = 3;
    if (AmbientPositionLightsSuppressed()) {  // it shows when the squares are free again
        _state.SuspendedDuckMineSquares.insert(LedAddressing::NormalizeSquare(mineSquare));
        co_return;
    }
    const engine::Finally restore([mineSquare] { RestorePathSquare(mineSquare); });
    const LedEffects blink(LedEffect(LedBoardEffectAdapter::Instance().StartBlink(
        mineSquare, BombDuckSpecialDileiColor, LedColorPalette::Off, BlinkMs, 50, BlinkRepeat)));
    co_await engine::Seconds(EstimateBlinkSeconds(BlinkMs, BlinkRepeat));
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
