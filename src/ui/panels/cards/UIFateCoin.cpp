// A coin decides on which of two squares a player lands.
#include "engine/core/Clock.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "game/model/PlayerData.h"
#include "ui/panels/cards/FateCoinLights.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIFateCoinParam.h"

namespace Zantor {

class UIFateCoin : public PanelAbout<UIFateCoinParam> {
public:
    static constexpr const char* SoundPath = "Assets/Sounds/short/fate_coin.wav";
    static constexpr float FallbackDuration = 4;

    void OnBack() override {}

protected:
    void Show() override {
        const int target = param->targetSquare;
        // Both the skin and the lights depend on the target, so a square that is no side of the
        // coin ends the showing here.
        if (!param->player || !FateCoinLights::IsSide(target)) return CloseSelf();
        float duration = FallbackDuration;
        if (const auto track = figure.Play("fate_coin")) {
            // It falls when the lights show where the player goes.
            const PlotItem* square = ConfigMgr::Instance()->GetPlotItem(target);
            // A square that the configuration doesn't know counts as no prison and keeps the
            // default skin.
            const bool isPrison = square && square->type == PlotType::Prison;
            figure.Spine()->Figure()->SetSkin(isPrison ? "prison" : "default");
            // The toss lasts at least FallbackDuration. A track of 3 seconds plays at 3 / 4 = 0.75
            // and fills 4 seconds; one of 5 seconds keeps speed 1. The picture is thus slowed at
            // times but never hurried.
            duration = std::max(duration, track->Length());
            track->SetTimeScale(track->Length() / duration);
        } else {
            engine::LogWarning("[命运硬币] 缺少 fate_coin 动画，继续播放音效和棋盘灯效。");
        }
        figure.sound.Play(SoundPath);  // at its own speed, however the picture is stretched
        StartRoutine(Toss(duration));
    }
    void Hide() override { figure.Stop(); }

private:
    engine::Routine Toss(float duration) {
        // The lights get the moment at which to end, not a length. The panel closes when they are
        // done, with or without a figure.
        co_await FateCoinLights::Play(engine::Clock::Time() + duration, param->targetSquare);
        CloseSelf();
    }

    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIFateCoin, "UIFateCoin");

}  // namespace Zantor
