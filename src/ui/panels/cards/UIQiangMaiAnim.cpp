// A square is stamped: it has been bought against its owner's will.
#include "engine/core/Log.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIQiangMaiAnimParam.h"

namespace Zantor {

// Show starts picture and sound, and WaitForCompletion closes the panel once both have ended.
class UIQiangMaiAnim : public PanelAbout<UIQiangMaiAnimParam> {
public:
    static constexpr const char* PresentationAnimationName = "stamp";
    static constexpr const char* PresentationSoundPath = "Assets/Sounds/short/stamp.wav";

    void OnBack() override {}

    // Nothing in the game calls this.
    float PresentationTime() const { return figure.PresentationTime(); }

protected:
    std::shared_ptr<UIQiangMaiAnimParam> Otherwise() override {
        return std::make_shared<UIQiangMaiAnimParam>();
    }
    void Show() override {
        // Without the animation the panel closes before the sound starts, so WaitForCompletion is
        // only begun when there is a track to ask.
        if (!figure.Play(PresentationAnimationName)) {
            engine::LogWarning("[强买动画] 缺少动画 {0}", PresentationAnimationName);
            return CloseSelf();
        }
        figure.PlaySound(PresentationSoundPath);
        StartRoutine(WaitForCompletion());
    }
    void Hide() override { figure.Stop(); }

private:
    engine::Routine WaitForCompletion() {
        // Track and sound are first asked a frame after their start, not within Show.
        co_await engine::NextFrame();
        // The longer of the two decides: a picture of 2 seconds with a sound of 3 keeps the panel
        // open for 3.
        co_await engine::Until([this] { return figure.Track()->IsComplete() && !figure.sound.IsPlaying(); });
        CloseSelf();
    }

    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIQiangMaiAnim, "UIQiangMaiAnim");

}  // namespace Zantor
