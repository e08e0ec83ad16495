/*
 * Starts one animation through the player of the same object when the object is enabled, at once
 * or after a delay. The player's callbacks lead back here, where a completion tells the event, may
 * hide the object and may start the follower. The public fields are read at the moment of playing,
 * so a change to them counts from the next start.
 */
#include "ui/widgets/SpineAutoPlay.h"

#include "engine/scene/SceneObject.h"
#include "ui/widgets/SpineAnimPlayer.h"

namespace Zantor {

ZANTOR_CLASS(SpineAutoPlay, "SpineAutoPlay");

void SpineAutoPlay::OnCreated() {
    _player = &Object().GetOrAdd<SpineAnimPlayer>();
    // The player has one slot for each callback: whatever else sets them on this object's player
    // takes the place of these.
    _player->OnAnimStart = [this](const std::string&) { onAnimationStart.Tell(); };
    _player->OnAnimComplete = [this](const std::string&) { Completed(); };
}

void SpineAutoPlay::OnEnabled() {
    if (!playOnEnable || animName.empty()) return;
    _hasPlayed = false;
    if (delay > 0)
        later_ = StartRoutine(PlayLater());
    else
        Play();
}

void SpineAutoPlay::OnDisabled() {
    if (stopOnDisable) Stop();
}

engine::Routine SpineAutoPlay::PlayLater() {
    co_await engine::Seconds(delay);
    Play();
}

void SpineAutoPlay::Play() {
    if (animName.empty()) return engine::LogWarning("[SpineAutoPlay] 动画名称为空: {0}", Object().Name());
    _player->Play(animName, loop, timeScale);
}

void SpineAutoPlay::Completed() {
    onAnimationComplete.Tell();
    _hasPlayed = true;
    if (hideOnComplete && !loop) Object().SetActive(false);
    // The name is emptied before the follower plays, so the follower's own end doesn't start it
    // again. It takes over loop and timeScale. A looping animation gives way to it at its first
    // end.
    if (const std::string next = std::exchange(nextAnimName, ""); !next.empty())
        _player->Play(next, loop, timeScale);
}

void SpineAutoPlay::Stop() {
    // Also cancels a start that is still waiting out its delay.
    later_.Stop();
    if (_player) _player->StopAll();
}
void SpineAutoPlay::Pause() {
    _player->Pause();
}
void SpineAutoPlay::Resume() {
    _player->Resume(timeScale);
}

// The name and loop are stored, so the next time the object is enabled it starts with them too.
void SpineAutoPlay::PlayAnim(const std::string& name, bool loops) {
    animName = name;
    loop = loops;
    Play();
}

void SpineAutoPlay::SetTimeScale(float scale) {
    timeScale = scale;
    // A paused player counts as not playing, so a new scale doesn't set it going; Resume applies
    // it later.
    if (_player->IsPlaying()) _player->Resume(scale);
}

void SpineAutoPlay::Bind(engine::Binder& bind) {
    bind("animName", animName);
    bind("loop", loop);
    bind("timeScale", timeScale);
    bind("delay", delay);
    bind("playOnEnable", playOnEnable);
    bind("stopOnDisable", stopOnDisable);
    bind("hideOnComplete", hideOnComplete);
    bind("nextAnimName", nextAnimName);
    bind("onAnimationStart", onAnimationStart.wired);
    bind("onAnimationComplete", onAnimationComplete.wired);
}

}  // namespace Zantor
