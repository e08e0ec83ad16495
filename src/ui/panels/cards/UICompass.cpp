// A compass points at one of several squares, and the board draws the same one.
#include "foundation/panels/PanelFrame.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/sequences/AdventureBoardLights.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UICompassParam.h"

namespace Zantor {

class UICompass : public PanelAbout<UICompassParam> {
public:
    static constexpr const char* AnimationName = "compass";
    static constexpr const char* SoundPath = "Assets/Sounds/short/compass.wav";
    static constexpr double PresentationDuration = 3.4;  // at least

    void OnBack() override {}

protected:
    void Show() override {
        const int target = param->targetSquare;
        if (!param->player || target < 0 || target >= LedAddressing::SquareCount) return CloseSelf();
        if (!figure.Play(AnimationName)) engine::LogWarning("[UICompass] 缺少 {0} 动画。", AnimationName);
        figure.PlaySound(SoundPath);
        StartRoutine(Point());
    }
    void Hide() override {
        boardLights.Stop();
        figure.Stop();
    }

private:
    engine::Routine Point() {
        co_await boardLights.Play(param->candidateSquares, param->targetSquare);
        const double duration =
            std::max(PresentationDuration, figure.Track() ? double(figure.Track()->Length()) : 0);
        co_await engine::Until([this, duration] { return figure.Elapsed() >= duration; });
        CloseSelf();
    }

    PresentationFigure figure{*this};
    AdventureBoardLights boardLights;
};
ZANTOR_CLASS(UICompass, "UICompass");

}  // namespace Zantor
