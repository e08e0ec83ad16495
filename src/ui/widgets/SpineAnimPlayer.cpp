/*
 * Drives the tracks of the figure on the same object and passes their start and completion on to
 * one callback each. OnCreated hooks two listeners to the tracks, and these stay until PreCleanup
 * or destruction. Play takes over all the tracks, while PlayOnTrack, AddAnimation and
 * SetEmptyAnimation work on a single one. The current name and the playing flag are kept here by
 * hand, set by the play calls and cleared by a completion or a stop.
 */
#include "ui/widgets/SpineAnimPlayer.h"

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {

ZANTOR_CLASS(SpineAnimPlayer, "SpineAnimPlayer");

void SpineAnimPlayer::OnCreated() {
    view_ = Object().Get<engine::SkeletonGraphic>();
    if (!view_) return;
    // The callback is copied before the call, because a handler may put another in its place while
    // it runs.
    starts_ = view_->Tracks().OnStart([this](engine::TrackEntry& entry) {
        if (const AnimCallback callback = OnAnimStart) callback(entry.Name());
    });
    completions_ = view_->Tracks().OnComplete([this](engine::TrackEntry& entry) {
        // Cleared before the callback, so that a handler which calls Play keeps the new name and
        // flag. A completion on any track clears them, as does each end of a loop.
        currentAnimName_.clear();
        isPlaying_ = false;
        if (const AnimCallback callback = OnAnimComplete) callback(entry.Name());
    });
}

void SpineAnimPlayer::StopListening() {
    if (!view_) return;
    // Each id is swapped for 0 as it is handed over, so that OnDestroyed after PreCleanup doesn't
    // remove the same listener twice.
    view_->Tracks().RemoveListener(std::exchange(starts_, 0));
    view_->Tracks().RemoveListener(std::exchange(completions_, 0));
}

// Made here if need be: making the figure anew would drop what is set on its tracks.
bool SpineAnimPlayer::HasFigure() const {
    return view_ && view_->Data() && view_->Initialize();
}

int SpineAnimPlayer::Play(const std::string& animName, bool loop, float timeScale, float delay) {
    if (!HasFigure()) {
        engine::LogWarning("[SpineAnimPlayer] 骨骼视图未初始化: {0}", Object().Name());
        return -1;
    }
    // Both checks come before any change: a failed call leaves what is playing as it was.
    if (!view_->Data()->FindAnimation(animName)) {
        engine::LogWarning("[SpineAnimPlayer] 动画不存在: {0}", animName);
        return -1;
    }
    // PreCleanup may have hidden the object.
    view_->Object().SetActive(true);
    view_->Tracks().Clear();
    currentAnimName_ = animName;
    isPlaying_ = true;
    const auto entry = view_->Tracks().Set(0, animName, loop);
    entry->SetTimeScale(timeScale);
    entry->SetDelay(delay);
    return 0;
}

int SpineAnimPlayer::Play(const SpineAnimConfig& config) {
    return Play(config.animName, config.animType == SpineAnimType::Loop, config.timeScale, config.delay);
}

// Unlike Play, it neither clears the other tracks nor shows a hidden object. An unknown name is
// noticed by the missing entry.
int SpineAnimPlayer::PlayOnTrack(int track, const std::string& animName, bool loop, float timeScale) {
    if (!HasFigure()) return -1;
    const auto entry = view_->Tracks().Set(track, animName, loop);
    if (!entry) return -1;
    entry->SetTimeScale(timeScale);
    currentAnimName_ = animName;
    isPlaying_ = true;
    return track;
}

// Leaves the current name and the playing flag alone; they tell of Play and PlayOnTrack.
engine::TrackEntryPtr SpineAnimPlayer::AddAnimation(int track, const std::string& animName, bool loop,
                                                    float delay) {
    return HasFigure() ? view_->Tracks().Queue(track, animName, loop, delay) : nullptr;
}
engine::TrackEntryPtr SpineAnimPlayer::SetEmptyAnimation(int track, float mixDuration) {
    return HasFigure() ? view_->Tracks().SetEmpty(track, mixDuration) : nullptr;
}

// Empties one track only; the name and flag stay as they are, unlike after StopAll.
void SpineAnimPlayer::StopTrack(int track) {
    if (view_) view_->Tracks().Clear(track);
}
void SpineAnimPlayer::StopAll() {
    if (view_) view_->Tracks().Clear();
    currentAnimName_.clear();
    isPlaying_ = false;
}
void SpineAnimPlayer::FastStop() {
    if (view_) StopAll();
}

// Slows all the tracks to 0 but keeps their entries, so Resume has something to go on with.
void SpineAnimPlayer::Pause() {
    if (view_) view_->Tracks().SetTimeScale(0);
    isPlaying_ = false;
}
void SpineAnimPlayer::Resume(float timeScale) {
    if (view_) view_->Tracks().SetTimeScale(timeScale);
    isPlaying_ = true;
}

void SpineAnimPlayer::PreCleanup() {
    if (!view_) return;
    // The listeners go first, so nothing that the next steps set off reaches the callbacks. Only
    // OnCreated adds them, so a later Play would be silent.
    StopListening();
    view_->Tracks().Clear();
    view_->Object().SetActive(false);
    isPlaying_ = false;
}

// Reads the data alone, so the figure needn't be made yet. The time scale isn't counted in.
float SpineAnimPlayer::GetAnimationDuration(const std::string& animName) const {
    const auto* animation = view_ && view_->Data() ? view_->Data()->FindAnimation(animName) : nullptr;
    return animation ? animation->seconds : 0;
}
engine::TrackEntryPtr SpineAnimPlayer::GetCurrentTrackEntry(int track) const {
    return view_ ? view_->Tracks().Current(track) : nullptr;
}

}  // namespace Zantor
