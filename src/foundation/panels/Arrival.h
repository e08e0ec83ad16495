// How a panel comes, for the eye: it fades in as one, over whatever was there. The panel manager gives this
// to every panel; parts may have an Entrance of their own.
#pragma once
#include "engine/animation/UiTweens.h"

namespace Zantor {

class Arrival : public engine::CanvasGroup {
public:
    // The first cards and prizes come after 0.2 to 0.25 s: nobody sees their stage empty.
    static constexpr double Seconds = 0.3;

    void OnEnabled() override {
        CanvasGroup::OnEnabled();
        SetAlpha(0);
        // In unscaled time: the game may stand still behind a panel.
        coming_ = engine::Fade(*this, 1, Seconds).SetUnscaled().SetTarget(*this);
    }
    void OnDisabled() override {
        coming_.Kill();
        SetAlpha(1);
        CanvasGroup::OnDisabled();
    }

private:
    engine::Tween coming_;
};

}  // namespace Zantor
