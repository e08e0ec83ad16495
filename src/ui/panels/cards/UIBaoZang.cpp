// A treasure map shows where a player has just buried something.
#include "engine/core/Clock.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerData.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIBaoZangParam.h"

namespace Zantor {

class UIBaoZang : public PanelAbout<UIBaoZangParam> {
public:
    static constexpr float DurationSeconds = 5;
    static constexpr const char* PresentationAnimationName = "treasure_map";
    static constexpr const char* PresentationSoundPath = "Assets/Sounds/short/treasure_map.wav";

    void OnBack() override {}

protected:
    void Show() override {
        if (!param->player) return CloseSelf();
        if (!figure.PlayFor(PresentationAnimationName, DurationSeconds))
            engine::LogWarning("[宝藏界面] 缺少 treasure_map 动画，保留5秒灯效结算。");
        engine::LogInfo("[宝藏界面] 开始 {0}，角色={1}，目标={2}，时长=5秒", PresentationAnimationName,
                        param->player->roleId, param->targetSquare);
        // It rings on when the panel has closed.
        SoundMgr::Instance()->PlayShortSound(PresentationSoundPath);
        StartRoutine(Reveal());
    }
    void Hide() override { figure.Stop(); }

private:
    engine::Routine Reveal() {
        const double finish = engine::Clock::Time() + DurationSeconds;
        co_await LedSequenceRunner::TreasureReveal(param->player, param->targetSquare, DurationSeconds);
        co_await engine::Until([finish] { return engine::Clock::Time() >= finish; });
        CloseSelf();
    }

    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIBaoZang, "UIBaoZang");

}  // namespace Zantor
