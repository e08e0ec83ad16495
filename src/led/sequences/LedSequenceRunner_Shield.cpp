// The shield closes round its player, opens a gate to both sides, and settles on his square. What lasts is
// the breath under him, in the shield's colour.
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Runner = LedSequenceRunner;

namespace {

constexpr RGBColor BaoHuZhaoCoreColor = {126, 158, 158}, BaoHuZhaoHighlightColor = {159, 199, 199};
constexpr RGBColor BaoHuZhaoPulseLowColor = {65, 82, 82}, BaoHuZhaoOrbitColor = {61, 76, 76};
constexpr RGBColor BaoHuZhaoEdgeColor = {45, 56, 56}, BaoHuZhaoResonanceEdgeColor = {37, 46, 46};
constexpr RGBColor BaoHuZhaoEdgeReleaseColor = {16, 20, 20};

void ShowGate(int square, RGBColor left, RGBColor middle, RGBColor right) {
    const Runner::Squares sides = Runner::GetNeighbours(square);
    LedAppEffectRunner::Instance().SetMany({{LedAddressing::PathLed(sides[0]), left},
                                            {LedAddressing::PathLed(square), middle},
                                            {LedAddressing::PathLed(sides[1]), right}});
}

Routine ReleaseEdges(int square) {
    Runner::SetPathSquares(Runner::GetNeighbours(square), BaoHuZhaoEdgeReleaseColor);
    co_await Seconds(0.1f);
    Runner::SetPathSquares(Runner::GetNeighbours(square), LedColorPalette::Off);
}

Routine Breathe(int square, RGBColor color, int periodMs, int minBrightness, float seconds) {
    const LedEffects breath(LedEffect(
        LedBoardEffectAdapter::Instance().StartBreath(square, color, periodMs, minBrightness, false)));
    co_await Seconds(seconds);
}

Routine Settle(int square, float seconds) {
    co_await Breathe(square, Runner::BaoHuZhaoIdleColor, 2200, 60, seconds);
    Runner::SetPathSquares({square}, BaoHuZhaoHighlightColor);
    co_await Seconds(0.14f);
}

// Two pulses, then the gate.
Routine Build(int square) {
    for (int pulse = 0; pulse < 2; ++pulse) {
        Runner::SetPathSquares({square}, BaoHuZhaoHighlightColor);
        co_await Seconds(0.13f);
        Runner::SetPathSquares({square}, BaoHuZhaoPulseLowColor);
        co_await Seconds(0.11f);
    }
    Runner::SetPathSquares({square}, BaoHuZhaoCoreColor);
    co_await Seconds(0.15f);
    ShowGate(square, BaoHuZhaoEdgeColor, BaoHuZhaoHighlightColor, BaoHuZhaoEdgeColor);
    co_await Seconds(0.3f);
    co_await ReleaseEdges(square);
}

Routine ShowRounds(int square, int rounds) {
    if (rounds > 2) {
        co_await Settle(square, 0.35f);
    } else if (rounds == 2) {
        for (int turn = 0; turn < 4; ++turn) {
            const bool left = turn % 2 == 0;
            ShowGate(square, left ? BaoHuZhaoOrbitColor : BaoHuZhaoEdgeReleaseColor, BaoHuZhaoCoreColor,
                     left ? BaoHuZhaoEdgeReleaseColor : BaoHuZhaoOrbitColor);
            co_await Seconds(0.52f);
        }
        co_await ReleaseEdges(square);
    } else {
        for (const float share : {1.0f, 0.45f, 0.82f, 0.35f, 1.0f}) {
            Runner::SetPathSquares({square}, LedColorPalette::Scale(BaoHuZhaoCoreColor, share));
            co_await Seconds(0.09f);
        }
    }
}

struct BorrowedSquares {
    Finally sides, own;
};

BorrowedSquares BorrowSquares(int square, const char* stage) {
    return {
        Finally([square] { Runner::SetPathSquares(Runner::GetNeighbours(square), LedColorPalette::Off); }),
        Runner::BorrowSquare(square, stage)};
}

}  // namespace

Routine LedSequenceRunner::UseBaoHuZhaoCard(Player player) {
    if (!player) co_return;
    const int square = LedAddressing::NormalizeSquare(player->curPos);
    const auto restore = BorrowSquares(square, "BaoHuZhao.Use");
    LogInfo("[灯效][保护罩卡] 开始 位置={0}", square);
    co_await Breathe(square, BaoHuZhaoCoreColor, 1050, 55, 0.58f);
    co_await Build(square);
    co_await Settle(square, 0.36f);
    LogInfo("[灯效][保护罩卡] 施放动画结束。");
}

Routine LedSequenceRunner::BaoHuZhaoTurnState(Player player) {
    if (!player) co_return;
    if (player->BaoHuZhaoRound < 1) {
        StopPersistentBuffActor(*player, true);
        co_return;
    }
    const int square = LedAddressing::NormalizeSquare(player->curPos);
    const auto restore = BorrowSquares(square, "BaoHuZhao.TurnState");
    co_await ShowRounds(square, player->BaoHuZhaoRound);
}

Routine LedSequenceRunner::BaoHuZhaoResonance(Player player) {
    if (!player) co_return;
    const int square = LedAddressing::NormalizeSquare(player->curPos);
    const auto restore = BorrowSquares(square, "BaoHuZhao.Resonance");
    SetPathSquares({square}, BaoHuZhaoHighlightColor);
    co_await Seconds(0.15f);
    ShowGate(square, BaoHuZhaoResonanceEdgeColor, BaoHuZhaoHighlightColor, BaoHuZhaoResonanceEdgeColor);
    co_await Seconds(0.22f);
    co_await ReleaseEdges(square);
}

}  // namespace Zantor
