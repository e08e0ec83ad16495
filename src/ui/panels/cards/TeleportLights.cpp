#include "ui/panels/cards/TeleportLights.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Log.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedEffect.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

namespace {

constexpr int Lap = LedAddressing::SquareCount;
constexpr int StepUnitMs = 20, LongestStepMs = 5000, LightWidth = 4;
using engine::LogInfo;
using Path = LedColorPalette::Path;

bool IsSquare(int square) {
    return square >= 0 && square < Lap;
}

LedEffect Run(int from, int count, int stepMs, int repeat = 1) {
    return LedBoardEffectAdapter::Instance().StartMarqueePath(from, count, Path::SpacePurple, stepMs, 0,
                                                              LightWidth, true, repeat);
}
LedEffect Shine(int square) {
    LedTransport::SetLed(LedAddressing::PathLed(square), Path::White);
    return LedBoardEffectAdapter::Instance().StartBlink(square, Path::White, Path::White, 200);
}

}  // namespace

TeleportLights::TeleportLights(float seconds, int target, std::vector<int> squares)
    : candidates(std::move(squares)), target(IsSquare(target) ? target : -1) {
    std::erase_if(candidates, [](int square) { return !IsSquare(square); });
    std::ranges::sort(candidates);
    candidates.erase(std::ranges::unique(candidates).begin(), candidates.end());

    const float units = std::nearbyint(seconds * 1000 / (2 * Lap) / StepUnitMs);
    stepMs = static_cast<int>(std::clamp<float>(units * StepUnitMs, StepUnitMs, LongestStepMs));
    steps = !candidates.empty() ? Lap + candidates.back()
            : this->target >= 0 ? Lap + std::max(this->target, 1)
                                : 2 * Lap;
}

void TeleportLights::Log() const {
    if (!candidates.empty())
        LogInfo("[传送卡] 首圈完整，次圈依次点亮[{0}]，全部点亮即选地",
                LedSequenceRunner::JoinSquares(candidates, ","));
    else if (target >= 0)
        LogInfo("[探险卡] 首圈完整，次圈停在{0}，步长{1}ms，总时长{2:F2}秒", target, stepMs, Seconds());
    else
        LogInfo("[传送卡] 跑马灯0-35两圈，步长{0}ms，动画同步时长{1:F2}秒", stepMs, Seconds());
}

engine::Routine TeleportLights::Play(TeleportLights lights) {
    lights.Log();
    const bool leads = lights.target >= 0 || !lights.candidates.empty();
    {
        const LedEffect lap = Run(0, Lap, lights.stepMs, leads ? 1 : 2);
        const engine::Finally stop([lap] { lap.Stop(true); });
        co_await engine::Seconds((leads ? Lap : 2 * Lap) * lights.stepMs / 1000.0);
    }
    if (!lights.candidates.empty())
        co_await lights.ShowCandidates();
    else if (leads)
        co_await lights.ApproachTarget();
}

engine::Routine TeleportLights::RunTo(int from, int count) const {
    if (count < 1) co_return;
    const LedEffect run = Run(from, count, stepMs);
    const engine::Finally stop([run] { run.Stop(true); });
    co_await engine::Seconds(count * stepMs / 1000.0);
}

engine::Routine TeleportLights::ShowCandidates() const {
    LedEffects shining;
    bool allShown = false;
    const engine::Finally leave([&] {
        shining.Stop();
        for (const int square : candidates) {
            const int led[] = {LedAddressing::PathLed(square)};
            if (allShown)
                LedTransport::SetLed(led[0], Path::White);
            else
                LedAppEffectRunner::Instance().RestoreKnownColors(led);
        }
    });
    int from = 0, count = 0;
    for (const int square : candidates) {
        co_await RunTo(from, square - from);
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square));
        shining.Add(Shine(square));
        LogInfo("[传送卡] 点亮备选格{0}，{1}/{2}", square, ++count, candidates.size());
        if (square != candidates.back()) co_await engine::Seconds(stepMs / 1000.0);
        from = square + 1;
    }
    allShown = true;
}

engine::Routine TeleportLights::ApproachTarget() const {
    const LedEffect light = Shine(target);
    LogInfo("[探险卡] 第二圈，点亮目标{0}，到点停止", target);
    const engine::Finally leave([light, square = target] {
        light.Stop(true);
        const int led[] = {LedAddressing::PathLed(square)};
        LedAppEffectRunner::Instance().RestoreKnownColors(led);
    });
    co_await RunTo(0, target);
    if (target == 0) co_await engine::Seconds(stepMs / 1000.0);
}

}  // namespace Zantor
