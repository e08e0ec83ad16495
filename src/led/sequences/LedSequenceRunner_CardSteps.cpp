// Steps that many cards have in common. They give back the squares that they lit when they run to their end;
// whoever may be stopped in between keeps a guard of its own around them.
#include "engine/core/Lists.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Routine;
using engine::Seconds;

engine::Finally LedSequenceRunner::BorrowSquare(int square, std::string stage) {
    const auto paused = PauseCurrentPositionBreathForEffect(square);
    const auto hidden = std::make_shared<engine::Finally>(HideAmbientLights({square}));
    return engine::Finally([paused, hidden, player = TryGetCurrentPlayer(), stage = std::move(stage)] {
        CompleteCurrentPositionEffect(player, paused, {}, stage);
        hidden->Run();
    });
}

// Whoever uses a card on his street stands there, and his breath would hide it.
engine::Finally LedSequenceRunner::BorrowPlayersSquare(const Squares& squares, std::string stage) {
    const Player player = TryGetCurrentPlayer();
    if (!player || !engine::Contains(squares, player->curPos)) return engine::Finally(nullptr);
    return BorrowSquare(player->curPos, std::move(stage));
}

Routine LedSequenceRunner::TurnBreath(int square, RGBColor color) {
    constexpr int PeriodMs = 1200, MinBrightness = 35;
    LedEffects breath(LedEffect(
        LedBoardEffectAdapter::Instance().StartBreath(square, color, PeriodMs, MinBrightness, false)));
    co_await Seconds(0.9f);
    breath.Stop();
    RestorePathSquare(square);
    co_await Seconds(0.08f);
}

void LedSequenceRunner::ShowRunningStep(const Squares& path, std::size_t step, RGBColor head, RGBColor tail) {
    LedColors colors;
    if (step >= 2) AddRestoredPathColor(colors, path[step - 2]);
    if (step >= 1) colors.emplace_back(LedAddressing::PathLed(path[step - 1]), tail);
    colors.emplace_back(LedAddressing::PathLed(path[step]), head);
    LedAppEffectRunner::Instance().SetMany(colors);
}

Routine LedSequenceRunner::RunningLight(Squares path, RGBColor head, RGBColor tail, float stepSeconds) {
    for (std::size_t step = 0; step < path.size(); ++step) {
        ShowRunningStep(path, step, head, tail);
        co_await Seconds(stepSeconds);
    }
}

Routine LedSequenceRunner::LockSquare(int square, RGBColor main, RGBColor side, RGBColor highlight,
                                      float highlightSeconds, float restSeconds) {
    const Squares sides = GetNeighbours(square);
    SetPathSquares({square}, main);
    co_await Seconds(0.18f);
    SetPathSquares(sides, side);
    co_await Seconds(0.15f);
    SetPathSquares({sides[0], square, sides[1]}, LedColorPalette::Off);
    co_await Seconds(0.04f);
    co_await FlashPathLed(square, highlight, 1, highlightSeconds, restSeconds);
}

Routine LedSequenceRunner::MoveLight(std::string name, int startSquare, int targetSquare, bool clockwise) {
    constexpr int StepMs = 90, MinBrightness = 8;
    const int count = GetPathCount(startSquare, targetSquare, clockwise);
    LedEffects expand(PathExpand(name, startSquare, count, clockwise, LedColorPalette::Path::White, StepMs, 1,
                                 true, MinBrightness));
    co_await Seconds(0.16f + 0.09f * static_cast<float>(count));
}

LedSequenceRunner::Squares LedSequenceRunner::GetNeighbours(int square) {
    return {LedAddressing::NormalizeSquare(square - 1), LedAddressing::NormalizeSquare(square + 1)};
}

std::string LedSequenceRunner::JoinSquares(const Squares& squares, const char* separator) {
    std::string text;
    for (const int square : squares) text += (text.empty() ? "" : separator) + std::to_string(square);
    return text;
}

}  // namespace Zantor
