// How a notice comes, for the eye: it fades in as one, over whatever goes on beneath. The panel manager gives
// this to every panel; parts may have an Entrance of their own.
#pragma once
#include "engine/animation/UiTweens.h"

namespace Zantor {

class Arrival : public engine::CanvasGroup {
public:
    // The first cards and prizes come after 0.2 to 0.25 s: nobody sees their stage empty.
    static constexpr double Seconds = 0.3;

    void Come(bool isThere) {
        coming_.Kill();
        SetAlpha(isThere ? 1 : 0);
        // In unscaled time: the game may stand still behind a panel.
        if (!isThere) coming_ = engine::Fade(*this, 1, Seconds).SetUnscaled().SetTarget(*this);
    }

private:
    engine::Tween coming_;
};

}  // namespace Zantor
