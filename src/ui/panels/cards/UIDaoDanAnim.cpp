/*
 * Plays a missile's animation and stretches its flight to a duration that can be set from outside.
 * Show reads the marks of the animation, runs onReady, starts the lights if there is a target, and
 * leaves the rest to Fly, which adjusts the speed on each frame and closes the panel at the end.
 * The marks are read before onReady runs, so its receiver can already use them and call
 * BeginSynchronizedFlight.
 */
#include "ui/panels/cards/UIDaoDanAnim.h"

#include <algorithm>

#include "game/model/PlayerData.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

ZANTOR_CLASS(UIDaoDanAnim, "UIDaoDanAnim");

namespace {

constexpr float ShortestFlight = 0.02f;
constexpr int LightWidth = 3, FlySpeedMs = 187, FlyAccelMs = 12;

}  // namespace

void UIDaoDanAnim::BeginSynchronizedFlight(float duration) {
    // Fly divides by this value, so it must stay above zero.
    flightDuration = std::max(duration, ShortestFlight);
}

void UIDaoDanAnim::Show() {
    if (!figure.Play(PresentationAnimationName)) {
        engine::LogWarning("[导弹动画] 缺少动画 {0}", PresentationAnimationName);
        return CloseSelf();
    }
    PresentationDuration = figure.Track()->Length();
    LockTime = figure.TimeOf("target_lock", 0.1333f);
    LaunchTime = figure.TimeOf("missile_launch", 0.8f);
    ImpactTime = figure.TimeOf("hit", 2.2f);
    FadeTime = figure.TimeOf("fx_fade", 3.6f);
    // Until somebody sets another duration, the flight takes as long as in the animation, which
    // makes the speed 1.
    BeginSynchronizedFlight(ImpactTime - LaunchTime);
    figure.PlaySound(PresentationSoundPath);

    // Whoever is told may close the panel, or open it anew.
    const int version = BotShowVersion();
    // The action is copied first, so it lasts through its own call even if param is replaced
    // meanwhile.
    if (const Action ready = param->onReady) ready();
    if (BotShowVersion() != version) return;
    if (param->target)
        StartRoutine(LedSequenceRunner::MissileCard(param->sourceSquare, param->target->curPos,
                                                    param->clockwise, LightWidth, FlySpeedMs, FlyAccelMs));
    StartRoutine(Fly());
}

engine::Routine UIDaoDanAnim::Fly() {
    while (!figure.Track()->IsComplete()) {
        const float time = PresentationTime();
        const bool flies = time >= LaunchTime && time < ImpactTime;
        // With marks at 0.8 and 2.2 and a flight of 2.8 seconds, the speed is 1.4 / 2.8 = 0.5.
        // Outside the flight it is 1.
        figure.SetSpeed(flies ? (ImpactTime - LaunchTime) / flightDuration : 1);
        co_await engine::NextFrame();
    }
    CloseSelf();
}

}  // namespace Zantor
