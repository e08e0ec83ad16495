// Mines: buried, laid by the duck, and going off.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;

namespace {

constexpr RGBColor Off = LedColorPalette::Off, MineRedWhite = {255, 208, 208};

}  // namespace

Routine LedSequenceRunner::DileiBury(int mineSquare) {
    auto& effects = LedBoardEffectAdapter::Instance();
    const Finally alone = HideAmbientLights({mineSquare});
    const Finally restore([mineSquare] { RestorePathSquare(mineSquare); });
    LedEffects lights(LedEffect(effects.StartBlink(mineSquare, Path::WarningRed, Off, 160, 50, 2)));
    co_await Seconds(0.35);
    lights.Stop();
    lights.Add(effects.StartBreath(mineSquare, TrapHintOrangeRed, 1200, 20));
    lights.Add(effects.StartBlink(mineSquare, Path::ExplosionOrangeRed, TrapHintOrangeRed, 520, 18, 5));
    co_await Seconds(2.7);
    lights.Stop();
    co_await Seconds(0.05);
}

Routine LedSequenceRunner::DileiTrigger(int mineSquare) {
    const Finally release = TakeSquares({mineSquare});
    const Player player = TryGetCurrentPlayer();
    const auto paused = PauseCurrentPositionBreathForEffect(mineSquare);
    const int breath = _activeEnterRoundBreathToken;
    const Finally giveBack([=] {
        // A turn that has begun meanwhile has its own.
        if (paused.WasActive() && breath == _activeEnterRoundBreathToken)
            CompleteCurrentPositionEffect(player, paused, {}, "DileiTrigger");
    });
    co_await FlashPathLed(mineSquare, Path::WarningRed, 1, 0.055f, 0.08f);
    co_await FlashPathLed(mineSquare, Path::WarningRed, 1, 0.07f, 0.05f);
    co_await FlashPathLed(mineSquare, MineRedWhite, 2, 0.08f, 0.06f);
    co_await FlashPathLed(mineSquare, Path::ExplosionOrangeRed, 2, 0.08f, 0.07f);
}

// --- The duck's

Routine LedSequenceRunner::BombDuckPassiveMineBury(int mineSquare) {
    constexpr int BlinkMs = 180, BlinkRepeat = 3;
    if (OthersHaveSquares()) {  // it shows when the squares are free again
        _state.SuspendedDuckMineSquares.insert(LedAddressing::NormalizeSquare(mineSquare));
        co_return;
    }
    const Finally release = TakeSquares({mineSquare});
    const Finally restore([mineSquare] { RestorePathSquare(mineSquare); });
    const LedEffects blink(LedEffect(LedBoardEffectAdapter::Instance().StartBlink(
        mineSquare, BombDuckSpecialDileiColor, Off, BlinkMs, 50, BlinkRepeat)));
    co_await Seconds(EstimateBlinkSeconds(BlinkMs, BlinkRepeat));
}

// From the player's square towards both ends of his side of the board.
Routine LedSequenceRunner::BombDuckLineMineBury(int currentSquare, Plots minePlots) {
    constexpr float FillStepSeconds = 0.115f, HoldSeconds = 0.12f;
    currentSquare = LedAddressing::NormalizeSquare(currentSquare);
    const Squares line = PlayerCardService::GetBombDuckLineSquares(currentSquare);
    const Finally alone = HideAmbientLights(line);
    const Finally restore([=] {
        ClearPathSquares(line);
        RefreshPlotAndPropertyStates(minePlots);
    });
    if (engine::Contains(line, currentSquare)) SetPathSquares({currentSquare}, BombDuckSpecialDileiColor);

    const Squares rays[] = {CreateShortestPath(currentSquare, line.front()),
                            CreateShortestPath(currentSquare, line.back())};
    const std::size_t length = std::max(rays[0].size(), rays[1].size());
    for (std::size_t i = 1; i < length; ++i) {
        Squares reached;
        for (const Squares& ray : rays)
            if (i < ray.size()) engine::AddOnce(reached, ray[i]);
        SetPathSquares(reached, BombDuckSpecialDileiColor);
        co_await Seconds(FillStepSeconds);
    }
    co_await Seconds(HoldSeconds);
}

}  // namespace Zantor
