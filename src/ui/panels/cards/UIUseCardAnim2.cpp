// What a card does to one player, or to nobody in particular: one animation, for at least two seconds.
#include "engine/animation/UiTweens.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIUseCardAnimParam2.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class UIUseCardAnim2 : public PanelAbout<UIUseCardAnimParam2> {
public:
    static constexpr const char* FreeCarAnimName = "free_car";
    static constexpr float FreeCarStartX = -1000, FreeCarEndX = 1000;
    static constexpr double AtLeast = 2;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("player", player);
        bind("spinePlayer", spinePlayer);
    }

protected:
    std::shared_ptr<UIUseCardAnimParam2> Otherwise() override {
        return std::make_shared<UIUseCardAnimParam2>();
    }
    void Show() override {
        ShowPlayer();
        StartRoutine(InitAnim());
    }
    void Hide() override { figure.Stop(); }

private:
    void ShowPlayer() {
        player->SetActive(param->Player != nullptr);
        if (!param->Player) return;
        player->GetTransform().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
        player->GetTransform().SetAnchoredPosition(param->rolePos);
        if (param->roleSpineAnim == RoleSpineAnimation::None)
            spinePlayer->SetPlayerData(param->Player);
        else
            spinePlayer->SetPlayerData(param->Player, param->roleSpineAnim);
    }

    engine::Routine InitAnim() {
        const bool drives = param->animName == FreeCarAnimName;
        const auto entry = figure.Play(param->animName);
        if (entry) {
            // At its end the taxi has left, and must not come back. Only a show shorter than the drive goes
            // round.
            entry->SetLoop(drives && entry->Length() < AtLeast);
            figure.PlaySound("Assets/Sounds/short/" + param->animName + ".wav");
        }
        const double seconds = std::max(entry ? entry->Length() : 0.0, AtLeast);
        if (drives && entry) {
            engine::Transform& car = figure.Spine()->GetTransform();
            car.SetAnchoredPosition({FreeCarStartX, car.AnchoredPosition().y});
            co_await engine::Tween::MoveAnchoredX(car, FreeCarEndX, seconds)
                .SetEase(engine::Ease::Linear)
                .Done();
        } else {
            co_await engine::Seconds(seconds);
        }
        CloseSelf();
    }

    engine::Ref<engine::SceneObject> player;  // his figure and its shadow
    engine::Ref<RoleSpinePlayer> spinePlayer;
    PresentationFigure figure{*this};
};
ZANTOR_CLASS(UIUseCardAnim2, "UIUseCardAnim2");

}  // namespace Zantor
