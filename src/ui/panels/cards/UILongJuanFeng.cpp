// A tornado goes round the board, and everybody turns.
#include "game/model/PlayerData.h"
#include "ui/panels/cards/CuedPresentation.h"
#include "ui/panels/cards/UILongJuanFengParam.h"

namespace Zantor {

class UILongJuanFeng : public CuedPresentation<UILongJuanFengParam> {
public:
    static constexpr float PlaybackSpeed = 1.5f, FallbackDurationSeconds = 6.98f;
    static constexpr const char* TornadoSoundPath = "Assets/Sounds/short/tornado.wav";

    // Names recur in this list: surge comes twice and thunder four times. A cue is therefore known
    // by its name and time together, not by its name alone.
    UILongJuanFeng()
        : CuedPresentation({TornadoSoundPath,
                            PlaybackSpeed,
                            {{"funnel_descend", 0.95f},
                             {"funnel_touch", 1.5f},
                             {"thunder", 1.52f},
                             {"surge", 2.85f},
                             {"thunder", 2.86f},
                             {"surge", 4.05f},
                             {"thunder", 4.06f},
                             {"thunder", 4.18f},
                             {"funnel_lift", 5.05f},
                             {"storm_end", 6.25f}},
                            FallbackDurationSeconds}) {}

protected:
    void Show() override {
        const auto& player = param->player;
        // The lights and the log line both read the player, so the panel closes before either when
        // he is missing.
        if (!player) {
            engine::LogWarning("[龙卷风界面] 缺少施法者数据。");
            return CloseSelf();
        }
        // The lights get the same PlaybackSpeed as the base class got in the constructor. If one
        // of them had another speed, the storm on the board would drift away from the picture.
        Play("tornado", "[龙卷风界面] 缺少 tornado 动画，使用备用灯效时间轴。",
             LedSequenceRunner::StartTornadoPresentation(player, PlaybackSpeed), "tornado_start");
        // Duration() is asked only after Play has been called for this showing.
        engine::LogInfo("[龙卷风界面] 开始 tornado，角色={0}，倍速={1:F2}，时长={2:F2}秒", player->roleId,
                        PlaybackSpeed, Duration());
    }
    void Answer(UILongJuanFengParam& last) override {
        // The line is logged before Complete, so it precedes whatever onClose sets going.
        engine::LogInfo("[龙卷风界面] 动画和灯效结束，进入全员转向提示");
        last.Complete();
    }
};
ZANTOR_CLASS(UILongJuanFeng, "UILongJuanFeng");

}  // namespace Zantor
