// Shall the tutorial guide the players? It is asked before every new game, and once.
#include "engine/animation/Tween.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/GuideUtil.h"
#include "led/engine/LedMgr.h"
#include "ui/effects/UISelectGameArtworkFx.h"
#include "ui/panels/cards/PresentationSound.h"
#include "ui/panels/setup/UIGuideSwitchParam.h"

namespace Zantor {
namespace {

constexpr const char* GuideSoundPath = "Assets/Sounds/guide/guide_0.mp3";
constexpr const char* EntranceSoundPath = "Assets/Sounds/short/placeStartEntranceLouder.wav";
constexpr double Between = 0.065;  // seconds from one part to the next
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

    void Bind(engine::Binder& bind) override {
        bind("parts", entranceTargets);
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
        PlayEntrance();
        SoundMgr::Instance()->SetGuideMusicDucking(this, true);
        introduction.Play(GuideSoundPath);
    }
    void Hide() override {
        introduction.Stop();
        SoundMgr::Instance()->SetGuideMusicDucking(this, false);
    }

private:
    // One after the other they jump up, a little too large, and settle.
    void PlayEntrance() {
        engine::Sequence entrance;
        for (std::size_t i = 0; i < entranceTargets.size(); ++i) {
            engine::Transform& place = entranceTargets[i]->GetTransform();
            const engine::Vector3 scale = place.LocalScale();
            const engine::Vector2 position = place.AnchoredPosition();
            const double start = Between * static_cast<double>(i);
            place.SetLocalScale(engine::Vector3(0));
            place.SetAnchoredPosition(position + engine::Vector2(0, i == 0 ? 24 : -20));
            entrance.Insert(start,
                            engine::Tween::Scale(place, scale * 1.1f, 0.25).SetEase(engine::Ease::OutCubic));
            entrance.Insert(
                start, engine::Tween::MoveAnchored(place, position, 0.36).SetEase(engine::Ease::OutCubic));
            entrance.Insert(start + 0.25,
                            engine::Tween::Scale(place, scale * 0.97f, 0.1).SetEase(engine::Ease::InOutSine));
            entrance.Insert(start + 0.35,
                            engine::Tween::Scale(place, scale, 0.12).SetEase(engine::Ease::OutSine));
        }
        entrance.InsertCallback(Between * Artwork,
                                [] { SoundMgr::Instance()->PlayShortSound(EntranceSoundPath); });
        entrance.InsertCallback(Between * Artwork + 0.47, [this] { Breathe(); });
        entrance.SetUnscaled().SetTarget(*this);
    }
    void Breathe() {
        engine::Transform& artwork = entranceTargets[Artwork]->GetTransform();
        engine::Tween::Scale(artwork, artwork.LocalScale() * 1.012f, 1.8)
            .SetEase(engine::Ease::InOutSine)
            .SetLoops(-1, engine::Loops::BackAndForth)
            .SetUnscaled();
    }

    std::vector<engine::Ref<engine::SceneObject>> entranceTargets;
    bool _hasSelected = false;
    PresentationSound introduction;
};
ZANTOR_CLASS(UIGuideSwitch, "UIGuideSwitch");

}  // namespace Zantor
