// A missile flies to a player. The board's lights follow the clock of its animation; its flight in turn takes
// as long as that of the lights, so that both hit at once.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIDaoDanAnimParam.h"

namespace Zantor {

class UIDaoDanAnim : public PanelAbout<UIDaoDanAnimParam> {
public:
    static constexpr const char* PresentationAnimationName = "missile";
    static constexpr const char* PresentationSoundPath = "Assets/Sounds/short/missile.wav";

    // Seconds of the animation. They stand before the lights begin, and don't change while it plays.
    float LockTime = 0, LaunchTime = 0, ImpactTime = 0, FadeTime = 0, PresentationDuration = 0;
    float PresentationTime() const { return figure.PresentationTime(); }
    bool HasImpacted() const { return PresentationTime() >= ImpactTime; }

    // How many seconds of the game lie between launch and impact.
    void BeginSynchronizedFlight(float duration);

    void OnBack() override {}

protected:
    std::shared_ptr<UIDaoDanAnimParam> Otherwise() override { return std::make_shared<UIDaoDanAnimParam>(); }
    void Show() override;
    void Hide() override { figure.Stop(); }

private:
    engine::Routine Fly();

    PresentationFigure figure{*this};
    float flightDuration = 0;
};

}  // namespace Zantor
