// A bomb is thrown to a square. The board's lights follow the clock of its animation.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UITouZhiZhaDanParam.h"

namespace Zantor {

class UITouZhiZhaDan : public PanelAbout<UITouZhiZhaDanParam> {
public:
    static constexpr const char* PresentationAnimationName = "bomb";
    static constexpr const char* PresentationSoundPath = "Assets/Sounds/short/bomb.wav";

    // Seconds of the animation. They stand before the lights begin, and don't change while it plays.
    float ThrowTime = 0, LandTime = 0, ImpactTime = 0, FadeTime = 0, PresentationDuration = 0;
    float PresentationTime() const { return figure.PresentationTime(); }
    bool HasImpacted() const { return PresentationTime() >= ImpactTime; }

    void OnBack() override {}

protected:
    std::shared_ptr<UITouZhiZhaDanParam> Otherwise() override {
        return std::make_shared<UITouZhiZhaDanParam>();
    }
    void Show() override;
    void Hide() override { figure.Stop(); }

private:
    engine::Routine CloseAtTheEnd();

    PresentationFigure figure{*this};
};

}  // namespace Zantor
