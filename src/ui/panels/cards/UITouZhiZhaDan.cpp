/*
 * Plays the animation of the bomb with its sound, and closes the panel when it is over. Show reads
 * the times from the animation before it starts the routine of the lights, which needs them.
 */
#include "ui/panels/cards/UITouZhiZhaDan.h"

#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

ZANTOR_CLASS(UITouZhiZhaDan, "UITouZhiZhaDan");

void UITouZhiZhaDan::Show() {
    if (!figure.Play(PresentationAnimationName)) {
        engine::LogWarning("[投掷炸弹动画] 缺少动画 {0}", PresentationAnimationName);
        return CloseSelf();
    }
    PresentationDuration = figure.Track()->Length();
    ThrowTime = figure.TimeOf("throw", 0.1f);
    LandTime = figure.TimeOf("land", 0.46f);
    ImpactTime = figure.TimeOf("boom", 1.1f);
    FadeTime = figure.TimeOf("fx_fade", 1.58f);
    figure.PlaySound(PresentationSoundPath);
    // A target below 0, the default, leaves out the lights; the animation still plays.
    if (param->targetSquare >= 0)
        StartRoutine(LedSequenceRunner::ThrownBombPresentation(this, param->casterSquare, param->targetSquare,
                                                               param->clockwise));
    StartRoutine(CloseAtTheEnd());
}

engine::Routine UITouZhiZhaDan::CloseAtTheEnd() {
    co_await figure.Over();
    CloseSelf();
}

}  // namespace Zantor
