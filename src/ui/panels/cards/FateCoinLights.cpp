#include "ui/panels/cards/FateCoinLights.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedEffect.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor::FateCoinLights {

namespace {

constexpr double TargetHoldSeconds = 0.5;
constexpr int BlinkPeriodMs = 200;
using Path = LedColorPalette::Path;

LedEffects SetLights(RGBColor first, RGBColor second, bool alternating) {
    LedTransport::SendColors(
        {{LedAddressing::PathLed(First), first}, {LedAddressing::PathLed(Second), second}});
    LedEffects blinks;
    auto blink = [&](int square, RGBColor color, RGBColor other) {
        blinks.Add(LedBoardEffectAdapter::Instance().StartBlink(square, color, alternating ? other : color,
                                                                BlinkPeriodMs));
    };
    blink(First, first, second);
    blink(Second, second, first);
    return blinks;
}

engine::Wait Reached(double time) {
    return engine::Until([time] { return engine::Clock::Time() >= time; });
}

}  // namespace

engine::Routine Play(double finish, int target) {
    const engine::Finally restore([] {
        for (const int square : {First, Second}) LedSequenceRunner::RefreshPetBarrierSquare(square);
    });
    for (const int square : {First, Second})
        LedBoardEffectAdapter::Instance().StopActorsAffectingLed(LedAddressing::PathLed(square), false);
    LedEffects blinks = SetLights(Path::SpacePurple, LedColorPalette::Off, true);
    engine::LogInfo("[命运硬币] 9/27交替闪烁，每100ms换格");
    co_await Reached(finish - TargetHoldSeconds);
    blinks.Stop();
    blinks = target == First ? SetLights(Path::White, LedColorPalette::Off, false)
                             : SetLights(LedColorPalette::Off, Path::White, false);
    engine::LogInfo("[命运硬币] 锁定目标{0}，随后提示前往", target);
    co_await Reached(finish);
}

}  // namespace Zantor::FateCoinLights
