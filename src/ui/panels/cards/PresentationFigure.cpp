#include "ui/panels/cards/PresentationFigure.h"

#include "engine/core/Clock.h"

namespace Zantor {

engine::SkeletonGraphic* PresentationFigure::Spine() {
    if (!spine_) spine_ = panel_.Object().GetInChildren<engine::SkeletonGraphic>(true);
    return spine_.Get();
}

engine::TrackEntryPtr PresentationFigure::Play(const std::string& animation, float speed) {
    startedAt_ = engine::Clock::Time();
    track_ = nullptr;
    engine::SkeletonGraphic* spine = Spine();
    if (!spine) return nullptr;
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

double PresentationFigure::Elapsed() const {
    return track_ ? track_->TrackTime() : engine::Clock::Time() - startedAt_;
}

void PresentationFigure::Stop() {
    sound.Stop();
    track_ = nullptr;
    if (spine_) spine_->Tracks().Clear();
}

}  // namespace Zantor
