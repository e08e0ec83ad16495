// Shall the tutorial guide the players? It is asked before every new game, and once.
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/GuideUtil.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedMgr.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/setup/UIGuideSwitchParam.h"
#include "ui/widgets/PartsEntrance.h"

namespace Zantor {
namespace {

constexpr const char* GuideSoundPath = "Assets/Sounds/guide/guide_0.mp3";
constexpr std::size_t Artwork = 1;

}  // namespace

class UIGuideSwitch : public PanelAbout<UIGuideSwitchParam> {
public:
    void SelectGuideEnabled(bool isEnabled) {
        if (std::exchange(_hasSelected, true)) return;
        introduction.Stop();
        GuideUtil::SetGuideEnabled(isEnabled);
        SoundMgr::Instance()->PlayShortSound(isEnabled ? ShortSound::ButtonConfirm
                                                       : ShortSound::ButtonLeftRight);
        CloseSelf();
    }

    void OnBack() override {}

    // Nothing in the game calls this: the buttons shine like those on the screen.
    void SetBoardButtonLights() {
        BoardButtonLedController::SetLight(0, {0, 1, 0}, true, this);
        BoardButtonLedController::SetLight(1, {0, 0, 0}, false, this);
        BoardButtonLedController::SetLight(2, {1, 0, 0}, true, this);
    }

    void Bind(engine::Binder& bind) override {
        bind("parts", entranceTargets);
        bind("crowd", crowd);
        bind.Method("SelectGuideEnabled",
                    [this](const std::string& answer) { SelectGuideEnabled(answer == "yes"); });
    }

protected:
    std::shared_ptr<UIGuideSwitchParam> Otherwise() override {
        return std::make_shared<UIGuideSwitchParam>();
    }

    void Show() override {
        _hasSelected = false;
        LedMgr::Instance()->BoardLedController().PlayBoardTwinkle_FourColor(0.5f);
        UISelectGameArtworkFx::Attach(*entranceTargets[Artwork], 0, {0.022f, 0.055f}, {0.978f, 0.725f});
        crowd->SetAsLastSibling();  // the light plays on the window behind them
        PartsEntrance{}.Play(*this, entranceTargets);
        SoundMgr::Instance()->SetGuideMusicDucking(this, true);
        introduction.PlayWhole(GuideSoundPath);
    }
    void Hide() override {
        introduction.Stop();
        SoundMgr::Instance()->SetGuideMusicDucking(this, false);
    }

private:
    std::vector<engine::Ref<engine::SceneObject>> entranceTargets;
    engine::Ref<engine::SceneObject> crowd;
    bool _hasSelected = false;
    PresentationSound introduction;
};
ZANTOR_CLASS(UIGuideSwitch, "UIGuideSwitch");

}  // namespace Zantor
