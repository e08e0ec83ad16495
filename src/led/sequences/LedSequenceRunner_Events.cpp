// Thin: until these lights are built, each sequence is over at once.
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;

Routine LedSequenceRunner::SkillSurgeBlue(Player player, float duration) {
    co_return;
}

Routine LedSequenceRunner::EndgameDevelopmentPink(Player player, float duration, Action onHighlighted,
                                                  Test resultComplete) {
    if (onHighlighted) onHighlighted();
    if (resultComplete) co_await engine::Until(resultComplete);
    co_return;
}

Routine LedSequenceRunner::EventMovePath(Player player, float duration, RGBColor color) {
    co_return;
}

Routine LedSequenceRunner::ForcedConsumptionSelection(Player player, Squares squares, int targetSquare,
                                                      float duration) {
    co_return;
}

Routine LedSequenceRunner::SkillChargeConvergence(Player player) {
    co_return;
}

Routine LedSequenceRunner::StreetRevivalSelection(Player player, Plots upgraded, Action onSelected,
                                                  Test resultComplete) {
    if (onSelected) onSelected();
    if (resultComplete) co_await engine::Until(resultComplete);
    co_return;
}

Routine LedSequenceRunner::HardToMoveSelection(Player player, Squares squares) {
    co_return;
}

Routine LedSequenceRunner::CityCardSelection(Player player, Plots plots, Action onSelected,
                                             Test resultComplete) {
    if (onSelected) onSelected();
    if (resultComplete) co_await engine::Until(resultComplete);
    co_return;
}

Routine LedSequenceRunner::SkyDeedHighlight(Player player, Plots plots, Action onSelected,
                                            Test resultComplete) {
    if (onSelected) onSelected();
    if (resultComplete) co_await engine::Until(resultComplete);
    co_return;
}

Routine LedSequenceRunner::FreezeHail(Player caster, Squares squares,
                                      std::function<bool(int square)> onImpact, float duration) {
    for (const int square : squares) {
        if (onImpact) onImpact(square);
    }
    co_return;
}

Routine LedSequenceRunner::AlienAbduction(Player player, int targetSquare) {
    co_return;
}

Routine LedSequenceRunner::EstateCensusHighlight(Player player, Plots plots, Action onHighlighted,
                                                 Test resultComplete) {
    if (onHighlighted) onHighlighted();
    if (resultComplete) co_await engine::Until(resultComplete);
    co_return;
}

Routine LedSequenceRunner::ConstructionBoomHighlight(Player player, Plots plots, Action onHighlighted,
                                                     Test resultComplete) {
    if (onHighlighted) onHighlighted();
    if (resultComplete) co_await engine::Until(resultComplete);
    co_return;
}

LedSequenceRunner::Action LedSequenceRunner::StartMysteryConsortium(Player player, bool keepPropertyLights) {
    return [] {};
}

Routine LedSequenceRunner::MysteryConsortiumSelection(Plots candidates, Plots targets,
                                                      RGBColor selectionColor) {
    co_return;
}

}  // namespace Zantor
