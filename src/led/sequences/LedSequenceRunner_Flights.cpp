// What flies to a square, in step with the panel that shows it. The panel stops its lights when it closes.
#include <algorithm>
#include <cmath>

#include "engine/core/Lists.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/model/Ring.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIDaoDanAnim.h"
#include "ui/panels/cards/UITouZhiZhaDan.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;
using Squares = LedSequenceRunner::Squares;

namespace {

constexpr RGBColor MissileLineSpreadDarkRed = Path::DamageDarkRed, BombRed = {255, 0, 0},
                   BombRedWhite = {255, 208, 208};
constexpr int TickMs = 20;  // the board's own

// Until the animation has got so far.
template <class Panel>
engine::Wait Reached(engine::Ref<Panel> panel, float time) {
    return engine::Until([=] { return !panel || panel->PresentationTime() >= time; });
}

// The shorter one; between two that are as long the caller decides.
bool IsClockwiseShorter(int from, int target, bool otherwise) {
    const int there = LedSequenceRunner::GetPathCount(from, target, true);
    const int back = LedSequenceRunner::GetPathCount(from, target, false);
    return there == back ? otherwise : there < back;
}

// The sides of the board that the target lies on: two for a corner.
bool IsOnMissileLine(int target, int square) {
    return std::ranges::any_of(Ring::Corners, [=](int corner) {
        return Ring::IsOnSide(corner, target) && Ring::IsOnSide(corner, square);
    });
}

std::vector<Squares> GetMissileLineSpreadSteps(int target) {
    std::vector<Squares> steps = {{target}};
    for (int distance = 1; distance <= LedAddressing::SquareCount / 2; ++distance) {
        Squares step;
        for (const int square : {target + distance, target - distance})
            if (IsOnMissileLine(target, square))
                engine::AddOnce(step, LedAddressing::NormalizeSquare(square));
        if (!step.empty()) steps.push_back(step);
    }
    return steps;
}

}  // namespace

// The missile's sound belongs to its panel.
void LedSequenceRunner::StopMissileFlySound() {}

// The board moves its lights in whole ticks, so the flight on the screen takes as long as theirs.
Routine LedSequenceRunner::MissileCard(int fromSquare, int targetSquare, bool clockwise, int lightWidth,
                                       int /*flySpeedMs*/, int /*flyAccelMs*/) {
    const engine::Ref<UIDaoDanAnim> panel = GameUIMgr::Instance()->GetPanel<UIDaoDanAnim>();
    if (!panel || !panel->IsActiveAndEnabled()) co_return;
    auto& effects = LedBoardEffectAdapter::Instance();
    fromSquare = LedAddressing::NormalizeSquare(fromSquare);
    targetSquare = LedAddressing::NormalizeSquare(targetSquare);
    clockwise = IsClockwiseShorter(fromSquare, targetSquare, clockwise);
    const Squares path = GetPathSquares(fromSquare, targetSquare, clockwise);
    const int steps = static_cast<int>(path.size()) - 1;
    const int flightMs = std::max(100 * steps + 200, 60 * steps + 480);
    const int stepMs = flightMs / (TickMs * std::max(steps, 1)) * TickMs;
    const int holdMs = steps > 0 ? flightMs - stepMs * steps : 0;
    panel->BeginSynchronizedFlight(static_cast<float>(flightMs) / 1000);

    const std::vector<Squares> spread = GetMissileLineSpreadSteps(targetSquare);
    Squares used = path;
    for (const Squares& step : spread) used.insert(used.end(), step.begin(), step.end());
    const Finally alone = HideAmbientLights(used);
    const Finally giveBack = BorrowSquare(targetSquare, "Missile");  // whoever fires it may stand there
    const Finally restore([used] { ClearPathSquares(used); });
    LedEffects lights;

    co_await Reached(panel, panel->LockTime);
    lights.Add(effects.StartBlink(targetSquare, Path::WarningRed, MissileLineSpreadDarkRed, 120));
    co_await Reached(panel, panel->LaunchTime);
    lights.Stop();
    if (holdMs > 0) {
        SetPathSquares({fromSquare}, Path::WarningRed);
        const float hold = static_cast<float>(holdMs) / static_cast<float>(flightMs);
        co_await Reached(panel, std::lerp(panel->LaunchTime, panel->ImpactTime, hold));
        RestorePlotAndPropertyStateBySquare(fromSquare);
    }
    lights.Add(effects.StartMarqueePath(fromSquare, steps + 1, Path::WarningRed, stepMs, 0, lightWidth,
                                        clockwise, 1, true));
    co_await Reached(panel, panel->ImpactTime);
    lights.Stop();
    SetPathSquares({targetSquare}, Path::White);  // first: the whole way takes the board some time
    ClearPathSquaresExcept(path, targetSquare);

    const float spreadAt = std::min(panel->ImpactTime + 0.08f, panel->FadeTime);
    const float spreadStep = std::max(panel->FadeTime - spreadAt - 0.28f, 0.0f) /
                             static_cast<float>(std::max<std::size_t>(spread.size() - 1, 1));
    for (std::size_t i = 0; i < spread.size(); ++i) {
        co_await Reached(panel, spreadAt + static_cast<float>(i) * spreadStep);
        SetPathSquares(spread[i], MissileLineSpreadDarkRed);
    }
    co_await Reached(panel, panel->FadeTime);
}

Routine LedSequenceRunner::ThrownBombPresentation(engine::Ref<UITouZhiZhaDan> panel, int casterSquare,
                                                  int targetSquare, bool clockwise) {
    constexpr int LightWidth = 3, FadeSteps = 5;
    casterSquare = LedAddressing::NormalizeSquare(casterSquare);
    targetSquare = LedAddressing::NormalizeSquare(targetSquare);
    clockwise = IsClockwiseShorter(casterSquare, targetSquare, clockwise);
    const Squares path = GetPathSquares(casterSquare, targetSquare, clockwise);
    const int count = static_cast<int>(path.size());
    const Finally alone = HideAmbientLights(path);
    const Finally giveBack = BorrowSquare(targetSquare, "ThrownBomb");  // whoever throws it may stand there
    const Finally restore([path] { ClearPathSquares(path); });
    LedEffects flight;

    co_await Reached(panel, panel->ThrowTime);
    if (casterSquare == targetSquare) {
        SetPathSquares({targetSquare}, BombRed);
    } else {
        const float flightMs = 1000 * std::max(panel->LandTime - panel->ThrowTime, 0.02f);
        const int ticks = static_cast<int>(flightMs / static_cast<float>((count - 1) * TickMs));
        flight.Add(LedBoardEffectAdapter::Instance().StartMarqueePath(
            casterSquare, count, BombRed, TickMs * std::max(ticks, 1), 0, LightWidth, clockwise, 1, true));
    }
    co_await Reached(panel, panel->LandTime);
    flight.Stop();
    SetPathSquares({targetSquare}, BombRed);
    ClearPathSquaresExcept(path, targetSquare);
    co_await Reached(panel, panel->ImpactTime);
    SetPathSquares({targetSquare}, Path::White);
    co_await Reached(panel, panel->ImpactTime + 0.1f);
    SetPathSquares({targetSquare}, BombRed);
    co_await Reached(panel, panel->FadeTime);
    for (int i = 0; i < FadeSteps; ++i) {
        SetPathSquares({targetSquare},
                       LedColorPalette::Scale(BombRed, static_cast<float>(FadeSteps - i) / FadeSteps));
        co_await Reached(panel, std::lerp(panel->FadeTime, panel->PresentationDuration,
                                          static_cast<float>(i + 1) / FadeSteps));
    }
}

Routine LedSequenceRunner::BombThrowCard(int casterSquare, int targetSquare, bool clockwise) {
    constexpr int StepMs = 80, LightWidth = 2, Flashes = 3;
    constexpr float FlashSeconds = 0.08f;
    casterSquare = LedAddressing::NormalizeSquare(casterSquare);
    targetSquare = LedAddressing::NormalizeSquare(targetSquare);
    clockwise = IsClockwiseShorter(casterSquare, targetSquare, clockwise);
    const Squares path = GetPathSquares(casterSquare, targetSquare, clockwise);
    const int count = static_cast<int>(path.size());
    const Finally giveBack = BorrowSquare(casterSquare, "BombThrow");
    const Finally restore([path] { ClearPathSquares(path); });
    LogInfo("[灯效][投掷炸弹卡] 开始 施法者={0}, 目标={1}, 顺时针={2}, 路径格数={3}", casterSquare,
            targetSquare, clockwise, count);
    LogInfo("[灯效][投掷炸弹卡] 施法脉冲 位置={0}", casterSquare);
    co_await FlashPathLed(casterSquare, Path::OrangeRed, 2, 0.12f, 0.1f);

    const float seconds = EstimateMarqueeSeconds(count, LightWidth, StepMs, 0);
    LogInfo("[灯效][投掷炸弹卡] 炸弹飞行 起点={0}, 路径格数={1}, 顺时针={2}, 预计时长={3:F3}s", casterSquare,
            count, clockwise, seconds);
    LedEffects flight(LedEffect(LedBoardEffectAdapter::Instance().StartMarqueePath(
        casterSquare, count, Path::OrangeRed, StepMs, 0, LightWidth, clockwise)));
    co_await Seconds(seconds);
    flight.Stop();
    ClearPathSquares(path);

    LogInfo("[灯效][投掷炸弹卡] 命中爆炸 目标={0}", targetSquare);
    for (int i = 0; i < Flashes; ++i) {
        co_await FlashPathLed(targetSquare, BombRedWhite, 1, FlashSeconds, FlashSeconds);
        co_await FlashPathLed(targetSquare, Path::OrangeRed, 1, FlashSeconds, FlashSeconds);
    }
    LogInfo("[灯效][投掷炸弹卡] 结束，目标已命中");
}

}  // namespace Zantor
