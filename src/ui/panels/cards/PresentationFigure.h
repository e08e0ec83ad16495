// The figure that a presentation shows, and the sound that goes with it. Many panels are little more than
// this:
//
//     void Show() override {
//         figure.Play("magic");
//         figure.PlaySound("Assets/Sounds/short/magic.wav");
//         CloseAfter(figure.Over());
//     }
//     void Hide() override { figure.Stop(); }
//     PresentationFigure figure{*this};
//
// Its template is a <Stage> with a Skeleton in it. The toy board that stands there before the show, "still",
// goes when the figure comes.
#pragma once
#include <string>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/scene/Routine.h"
#include "ui/panels/cards/PresentationSound.h"

namespace Zantor {

class PresentationFigure {
public:
    explicit PresentationFigure(engine::Component& panel) : panel_(panel) {}

    // None when the template has no Skeleton at all. The first one, unless the panel binds another.
    engine::SkeletonGraphic* Spine();
    engine::Ref<engine::SkeletonGraphic> spine;
    // Once, from its first frame, on game time. None when the figure has no such animation; then nothing is
    // shown.
    engine::TrackEntryPtr Play(const std::string& animation, float speed = 1);
    // The same, stretched to so many seconds of the game.
    engine::TrackEntryPtr PlayFor(const std::string& animation, float seconds);
    const engine::TrackEntryPtr& Track() const { return track_; }

    // Seconds of the animation; without one, those that it would have played by now.
    double Elapsed() const;
    // The same, but 0 when nothing plays: for lights that follow the picture.
    float PresentationTime() const { return track_ ? track_->TrackTime() : 0; }
    // When the first event of that name comes; without one at this second, or at the end of a shorter one.
    float TimeOf(const std::string& event, float otherwise) const;
    engine::Wait Over() const;

    void PlaySound(const std::string& path) {
        sound.Play(path, [this] { return Elapsed(); }, speed_);
    }
    // Picture and sound run faster or slower from here on.
    void SetSpeed(float speed);
    void Stop();

    PresentationSound sound;

private:
    engine::Component& panel_;
    engine::TrackEntryPtr track_;
    double startedAt_ = 0;
    float speed_ = 1;
};

}  // namespace Zantor
