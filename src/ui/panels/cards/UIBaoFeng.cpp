// A blizzard: the hail lands on the board, square by square, and whom it hits is settled there and then.
#include "engine/core/Clock.h"
#include "foundation/panels/PanelFrame.h"
#include "game/model/PlayerData.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIBaoFengParam.h"

namespace Zantor {

class UIBaoFeng : public PanelAbout<UIBaoFengParam> {
public:
    static constexpr float DurationSeconds = 6.6f;
    static constexpr const char* BlizzardSoundPath = "Assets/Sounds/short/blizzard.wav";

    void OnBack() override {}

protected:
    void Show() override {
        if (!param->player) {
            engine::LogWarning("[暴风雪界面] 缺少施法者或落点数据。");
            return CloseSelf();
        }
        if (!figure.PlayFor("blizzard", DurationSeconds))
            engine::LogWarning("[暴风雪界面] 缺少 blizzard 动画，继续执行6.6秒灯效及命中结算。");
        figure.sound.Play(BlizzardSoundPath);  // at its own speed, however the picture is stretched
        engine::LogInfo("[暴风雪界面] 开始 blizzard，角色={0}，落点={1}，时长={2:F1}秒",
                        param->player->roleId, param->squares.size(), DurationSeconds);
        StartRoutine(Hail());
    }
    void Hide() override { figure.Stop(); }
    void Answer(UIBaoFengParam& last) override {
        engine::LogInfo("[暴风雪界面] 动画和灯效结束，进入命中结算");
        last.Complete();
    }

private:
    engine::Routine Hail() {
        const double finish = engine::Clock::Time() + DurationSeconds;
        co_await LedSequenceRunner::FreezeHail(
            param->player, param->squares, [hail = param](int square) { return hail->Land(square); },
            DurationSeconds);
        co_await engine::Until([finish] { return engine::Clock::Time() >= finish; });
        CloseSelf();
    }

    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIBaoFeng, "UIBaoFeng");

}  // namespace Zantor
