#include "ui/panels/cards/PresentationFigure.h"

#include <algorithm>

#include "engine/core/Clock.h"

namespace Zantor {

engine::SkeletonGraphic* PresentationFigure::Spine() {
    if (!spine) spine = panel_.Object().GetInChildren<engine::SkeletonGraphic>(true);
    return spine.Get();
}

engine::TrackEntryPtr PresentationFigure::Play(const std::string& animation, float speed) {
    startedAt_ = engine::Clock::Time();
    speed_ = speed;
    track_ = nullptr;
    if (!Spine()) return nullptr;
    spine->SetEnabled(spine->Initialize() && spine->Data()->FindAnimation(animation));
    if (!spine->IsEnabled()) return nullptr;

    spine->Object().SetActive(true);
    spine->SetTimeScale(1);
    spine->SetUnscaled(false);
    spine->SetFrozen(false);
    spine->Tracks().SetTimeScale(1);
    spine->Tracks().Clear();
    spine->Figure()->SetToSetupPose();
    track_ = spine->Tracks().Set(0, animation, false);
    track_->SetTimeScale(speed);
    spine->Advance(0);
    if (engine::SceneObject* still = panel_.Object().FindBelow("still")) still->SetActive(false);
    return track_;
}

engine::TrackEntryPtr PresentationFigure::PlayFor(const std::string& animation, float seconds) {
    if (Play(animation)) track_->SetTimeScale(track_->Length() / seconds);
    return track_;
}

double PresentationFigure::Elapsed() const {
    return track_ ? track_->TrackTime() : (engine::Clock::Time() - startedAt_) * speed_;
}

float PresentationFigure::TimeOf(const std::string& event, float otherwise) const {
    if (!track_) return otherwise;
    const engine::SkeletonEvent* found = track_->Animation().FindEvent(event);
    return found ? found->time : std::min(otherwise, track_->Length());
}

engine::Wait PresentationFigure::Over() const {
    return engine::Until([track = track_] { return !track || track->IsComplete(); });
}

void PresentationFigure::SetSpeed(float speed) {
    if (speed == speed_) return;
    speed_ = speed;
    if (track_) track_->SetTimeScale(speed);
    sound.SetSpeed(speed);
}

void PresentationFigure::Stop() {
    sound.Stop();
    track_ = nullptr;
    if (spine) spine->Tracks().Clear();
}

}  // namespace Zantor
