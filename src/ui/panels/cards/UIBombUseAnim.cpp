// A bomb is laid, or goes off: one animation, or two.
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIBombUseAnimParam.h"

namespace Zantor {

class UIBombUseAnim : public PanelAbout<UIBombUseAnimParam> {
public:
    static constexpr double LastSeconds = 2, MissingSeconds = 3;
    static constexpr float TickingSpeed = 5;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override { bind("scorch", scorch); }

protected:
    std::shared_ptr<UIBombUseAnimParam> Otherwise() override {
        return std::make_shared<UIBombUseAnimParam>();
    }
    void Show() override { StartRoutine(Play()); }
    void Hide() override { bombAnim.Stop(); }

private:
    engine::Routine Play() {
        const auto first = PlayBombAnim(param->animName, false);
        if (!param->animName2.empty()) {
            co_await engine::Seconds(first ? first->Length() / first->TimeScale() : MissingSeconds);
            PlayBombAnim(param->animName2, param->anim2Loop);
        }
        co_await engine::Seconds(LastSeconds);
        CloseSelf();
    }
    engine::TrackEntryPtr PlayBombAnim(const std::string& name, bool loop) {
        const auto entry = bombAnim.Play(name, name == "timing_idle" ? TickingSpeed : 1);
        if (entry) entry->SetLoop(loop);
        scorch->SetActive(entry && name == "explode");
        if (name == "explode") {
            bombAnim.sound.Stop();
            SoundMgr::Instance()->PlayShortSound("Assets/Sounds/cards/dilei2.wav");
        } else if (entry) {
            // However fast it ticks, it sounds the same.
            bombAnim.sound.Play("Assets/Sounds/short/" + name + ".wav");
        }
        return entry;
    }

    PresentationFigure bombAnim{*this};
    engine::Ref<engine::SceneObject> scorch;
};
ZANTOR_CLASS(UIBombUseAnim, "UIBombUseAnim");

}  // namespace Zantor
