// A show that tells the board's lights what happens in it: each event of its animation is a cue. Without the
// animation the lights get the same cues at the seconds written here, so the board shows the same.
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "foundation/panels/PanelFrame.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/PresentationFigure.h"

namespace Zantor {

template <class Param>
class CuedPresentation : public PanelAbout<Param> {
public:
    void OnBack() override {}

protected:
    using Lights = std::unique_ptr<LedSequenceRunner::LightPresentation>;
    struct Cue {
        const char* name;
        float time;
    };
    struct Played {
        const char* SoundPath;
        float PlaybackSpeed;
        std::vector<Cue> cues;
        float DurationSeconds;
    };
    explicit CuedPresentation(Played played) : played_(std::move(played)) {}

    void Play(const std::string& animation, const std::string& whenMissing, Lights lights,
              const char* startCue) {
        lights_ = std::move(lights);
        lights_->OnAnimationEvent(startCue);
        if (const auto track = figure_.Play(animation, played_.PlaybackSpeed))
            track->OnEvent([this](engine::TrackEntry&, const engine::SkeletonEvent& event) {
                if (lights_) lights_->OnAnimationEvent(event.name);
            });
        else
            engine::LogWarning("{0}", whenMissing);
        figure_.PlaySound(played_.SoundPath);
        this->StartRoutine(CloseAtTheEnd());
    }
    void Hide() override {
        figure_.Stop();
        if (const Lights last = std::exchange(lights_, nullptr)) last->Dispose();
    }
    // Seconds of the game.
    float Duration() const {
        return (figure_.Track() ? figure_.Track()->Length() : played_.DurationSeconds) /
               played_.PlaybackSpeed;
    }

private:
    engine::Routine CloseAtTheEnd() {
        if (figure_.Track()) {
            co_await figure_.Over();
        } else {
            for (const Cue& cue : played_.cues) {
                co_await Reached(cue.time);
                lights_->OnAnimationEvent(cue.name);
            }
            co_await Reached(played_.DurationSeconds);
        }
        this->CloseSelf();
    }
    engine::Wait Reached(float time) const {
        return engine::Until([this, time] { return figure_.Elapsed() >= time; });
    }

    Played played_;
    Lights lights_;
    PresentationFigure figure_{*this};
};

}  // namespace Zantor
