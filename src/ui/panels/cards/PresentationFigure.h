// The figure that a presentation shows, and the sound that goes with it. Many panels are little more than
// this:
//
//     void UIMagic::Show() {
//         if (!figure.Play("magic")) LogWarning(...);
//         figure.PlaySound("Assets/Sounds/short/magic.wav");
//         StartRoutine(CloseAtTheEnd());
//     }
//     void UIMagic::Hide() { figure.Stop(); }
//
// Its template is a <Stage> with a Skeleton in it. The toy board that stands there before the show, "still",
// goes when the figure comes.
#pragma once
#include <string>

#include "engine/animation/SkeletonGraphic.h"
#include "ui/panels/cards/PresentationSound.h"

namespace Zantor {

class PresentationFigure {
public:
    explicit PresentationFigure(engine::Component& panel) : panel_(panel) {}

    // None when the template has no Skeleton at all.
    engine::SkeletonGraphic* Spine();
    // Once, from its first frame, on game time. None when the figure has no such animation; then nothing is
    // shown.
    engine::TrackEntryPtr Play(const std::string& animation, float speed = 1);
    const engine::TrackEntryPtr& Track() const { return track_; }
    // Seconds of the animation; without one, of game time since it should have begun.
    double Elapsed() const;

    void PlaySound(const std::string& path) {
        sound.Play(path, [this] { return Elapsed(); });
    }
    void Stop();

    PresentationSound sound;

private:
    engine::Component& panel_;
    engine::Ref<engine::SkeletonGraphic> spine_;
    engine::TrackEntryPtr track_;
    double startedAt_ = 0;
};

}  // namespace Zantor
