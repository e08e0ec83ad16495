// A meteor falls on a street. The board's lights follow the clock of its animation.
#include "foundation/panels/PanelFrame.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIYunShiAnimParam.h"

namespace Zantor {

class UIYunShiAnim : public PanelAbout<UIYunShiAnimParam>, public LedSequenceRunner::MeteorAnimation {
public:
    static constexpr const char* PresentationAnimationName = "meteor";
    static constexpr const char* PresentationSoundPath = "Assets/Sounds/short/meteor.wav";

    bool IsPlaying() const override { return figure.Track() && IsActiveAndEnabled(); }
    float PresentationTime() const override { return figure.PresentationTime(); }
    bool HasImpacted() const { return PresentationTime() >= ImpactTime; }

    void OnBack() override {}

protected:
    std::shared_ptr<UIYunShiAnimParam> Otherwise() override { return std::make_shared<UIYunShiAnimParam>(); }
    void Show() override {
        if (!figure.Play(PresentationAnimationName)) {
            engine::LogWarning("[陨石动画] 缺少动画 {0}", PresentationAnimationName);
            return CloseSelf();
        }
        PresentationDuration = figure.Track()->Length();
        SpawnTime = figure.TimeOf("meteor_spawn", 1.02f);
        ImpactTime = figure.TimeOf("hit", 2.18f);
        FadeTime = figure.TimeOf("fx_fade", 3.92f);
        figure.PlaySound(PresentationSoundPath);
        StartRoutine(
            LedSequenceRunner::MeteorCard(this, param->casterSquare, param->streetPlots, param->clockwise));
        StartRoutine(CloseAtTheEnd());
    }
    void Hide() override { figure.Stop(); }

private:
    engine::Routine CloseAtTheEnd() {
        co_await figure.Over();
        CloseSelf();
    }

    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIYunShiAnim, "UIYunShiAnim");

}  // namespace Zantor
