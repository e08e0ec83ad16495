// Steps that many cards have in common. They give back the squares that they lit when they run to their end;
// whoever may be stopped in between keeps a guard of its own around them.
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;
using engine::Seconds;

Routine LedSequenceRunner::TurnBreath(int square, RGBColor color) {
    constexpr int PeriodMs = 1200, MinBrightness = 35;
    LedEffects breath(LedEffect(
        LedBoardEffectAdapter::Instance().StartBreath(square, color, PeriodMs, MinBrightness, false)));
    co_await Seconds(0.9f);
    breath.Stop();
    RestorePathSquare(square);
    co_await Seconds(0.08f);
}

Routine LedSequenceRunner::RunningLight(Squares path, RGBColor head, RGBColor tail, float stepSeconds) {
    for (std::size_t i = 0; i < path.size(); ++i) {
        LedColors colors;
        if (i >= 2) AddRestoredPathColor(colors, path[i - 2]);
        if (i >= 1) colors.emplace_back(LedAddressing::PathLed(path[i - 1]), tail);
        colors.emplace_back(LedAddressing::PathLed(path[i]), head);
        LedAppEffectRunner::Instance().SetMany(colors);
        co_await Seconds(stepSeconds);
    }
}

Routine LedSequenceRunner::LockSquare(int square, RGBColor main, RGBColor side, RGBColor highlight,
                                      float highlightSeconds, float restSeconds) {
    const int left = LedAddressing::NormalizeSquare(square - 1);
    const int right = LedAddressing::NormalizeSquare(square + 1);
    SetPathSquares({square}, main);
    co_await Seconds(0.18f);
    SetPathSquares({left, right}, side);
    co_await Seconds(0.15f);
    SetPathSquares({left, square, right}, LedColorPalette::Off);
    co_await Seconds(0.04f);
    co_await FlashPathLed(square, highlight, 1, highlightSeconds, restSeconds);
}

Routine LedSequenceRunner::MoveLight(int startSquare, int targetSquare, bool clockwise, RGBColor color) {
    constexpr int StepMs = 90, MinBrightness = 8;
    const int count = GetPathCount(startSquare, targetSquare, clockwise);
    LedEffects expand(LedEffect(LedBoardEffectAdapter::Instance().StartExpandPath(
        startSquare, count, color, StepMs, clockwise, 1, true, MinBrightness)));
    co_await Seconds(0.16f + 0.09f * static_cast<float>(count));
    expand.Stop();
    SetPathSquares({targetSquare}, color);
    co_await Seconds(0.3f);
}

}  // namespace Zantor
