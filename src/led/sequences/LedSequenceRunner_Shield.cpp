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
    Runner::ClearBaoHuZhaoEdgeSquares(square);
}

Routine Settle(int square, float seconds) {
    LedEffects breath(Runner::StartBaoHuZhaoBreath(square));
    co_await Seconds(seconds);
    breath.Stop();
    Runner::SetPathSquares({square}, BaoHuZhaoHighlightColor);
    co_await Seconds(0.14f);
}

// It gathers, and after two pulses the gate opens.
Routine Cast(int square) {
    LogInfo("[灯效][保护罩卡] 开始 位置={0}", square);
    LedEffects breath(
        LedEffect(LedBoardEffectAdapter::Instance().StartBreath(square, BaoHuZhaoCoreColor, 1050, 55)));
    co_await Seconds(0.58f);
    breath.Stop();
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
    co_await Settle(square, 0.36f);
    LogInfo("[灯效][保护罩卡] 施放动画结束。");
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

Routine Resound(int square) {
    Runner::SetPathSquares({square}, BaoHuZhaoHighlightColor);
    co_await Seconds(0.15f);
    ShowGate(square, BaoHuZhaoResonanceEdgeColor, BaoHuZhaoHighlightColor, BaoHuZhaoResonanceEdgeColor);
    co_await Seconds(0.22f);
    co_await ReleaseEdges(square);
}

int SquareOf(const PlayerData& player) {
    return LedAddressing::NormalizeSquare(player.curPos);
}

// His breath stands aside, and shows the shield afterwards.
Routine ShowUnderPlayer(int square, Routine show, const char* stage) {
    const Finally alone = Runner::HideAmbientLights(Runner::GetNeighbours(square));
    const Finally sides([square] { Runner::ClearBaoHuZhaoEdgeSquares(square); });
    const Finally own = Runner::BorrowSquare(square, stage);
    co_await std::move(show);
}

Routine ShowAndKeep(int square, Routine show, Runner::EffectAction onShieldStarted) {
    Finally restore([square] {
        Runner::ClearBaoHuZhaoEdgeSquares(square);
        Runner::RestorePathSquare(square);
    });
    co_await std::move(show);
    restore.Dismiss();
    const LedEffect shield = Runner::StartBaoHuZhaoBreath(square);
    if (onShieldStarted) onShieldStarted(shield);
}

}  // namespace

LedEffect LedSequenceRunner::StartBaoHuZhaoBreath(int square) {
    return LedBoardEffectAdapter::Instance().StartBreath(square, BaoHuZhaoIdleColor, 2200, 60);
}

void LedSequenceRunner::ClearBaoHuZhaoEdgeSquares(int square) {
    SetPathSquares(GetNeighbours(square), LedColorPalette::Off);
}

Routine LedSequenceRunner::UseBaoHuZhaoCard(Player player) {
    if (player) co_await ShowUnderPlayer(SquareOf(*player), Cast(SquareOf(*player)), "BaoHuZhao.Use");
}

// --- Nothing in the game calls these.

Routine LedSequenceRunner::BaoHuZhaoTurnState(Player player) {
    if (!player) co_return;
    if (player->BaoHuZhaoRound < 1) {
        StopPersistentBuffActor(*player, true);
        co_return;
    }
    const int square = SquareOf(*player);
    co_await ShowUnderPlayer(square, ShowRounds(square, player->BaoHuZhaoRound), "BaoHuZhao.TurnState");
}

Routine LedSequenceRunner::BaoHuZhaoResonance(Player player) {
    if (player)
        co_await ShowUnderPlayer(SquareOf(*player), Resound(SquareOf(*player)), "BaoHuZhao.Resonance");
}

Routine LedSequenceRunner::BaoHuZhaoCard(int square, EffectAction onShieldStarted) {
    square = LedAddressing::NormalizeSquare(square);
    return ShowAndKeep(square, Cast(square), std::move(onShieldStarted));
}

Routine LedSequenceRunner::BaoHuZhaoTurnState(int square, int remainingRounds, EffectAction onShieldStarted) {
    square = LedAddressing::NormalizeSquare(square);
    if (remainingRounds >= 1)
        co_await ShowAndKeep(square, ShowRounds(square, remainingRounds), std::move(onShieldStarted));
    else
        RestorePathSquare(square);
}

Routine LedSequenceRunner::BaoHuZhaoResonance(int square, EffectAction onShieldStarted) {
    square = LedAddressing::NormalizeSquare(square);
    return ShowAndKeep(square, Resound(square), std::move(onShieldStarted));
}

}  // namespace Zantor
