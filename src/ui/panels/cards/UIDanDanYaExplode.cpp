// A mine of the bomb duck goes off: a barrel bursts, and in flies who pays, and who gets it. The money has
// moved already.
#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/RuntimeShutdown.h"
#include "game/model/PlayerData.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIDanDanYaExplodeParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class UIDanDanYaExplode : public PanelAbout<UIDanDanYaExplodeParam> {
public:
    static constexpr float RoleStartX = -400, RoleTargetX = -126;
    static constexpr double RoleFlyInDurationSeconds = 0.175;
    static constexpr float BombScale = 0.9f;
    static constexpr const char *AppearAnimationName = "appear", *ExplodeAnimationName = "explode";

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("bombAnim", bombAnim.spine);
        bind("getRoleRect", getRoleRect);
        bind("giveRoleRect", giveRoleRect);
        bind("getRole", getRole);
        bind("giveRoleBgImage", giveRoleBgImage);
        bind("getCashText", getCashText);
        bind("giveCashText", giveCashText);
    }

protected:
    void Show() override {
        InitView();
        bombAnim.spine->GetTransform().SetLocalScale(engine::Vector3(BombScale));
        const auto explosion = bombAnim.Play(AppearAnimationName)
                                   ? bombAnim.spine->Tracks().Queue(0, ExplodeAnimationName, false)
                                   : nullptr;
        if (!explosion) {
            engine::LogError("[DanDanYa] Missing bomb_barrel appear/explode animations");
            return CloseSelf();
        }
        explosion->SetMixDuration(0);
        explosion->OnStart([this](engine::TrackEntry&) { OnExplosionStarted(); });
        bombAnim.PlaySound("Assets/Sounds/short/duck_barrel_appear.wav");
        StartRoutine(CloseAfterExplosion(explosion));
    }
    void Hide() override { bombAnim.Stop(); }
    void Answer(UIDanDanYaExplodeParam& last) override {
        if (!RuntimeShutdown::IsStopping()) last.Complete();
    }

private:
    void InitView() {
        const bool gets = !param->hideGetRole && param->getRole;
        getRoleRect->SetActive(gets);
        giveRoleRect->SetActive(param->giveRole != nullptr);
        for (auto* place : {getRoleRect.Get(), giveRoleRect.Get()}) MoveTo(*place, RoleStartX);
        if (gets) getRole->SetPlayerData(param->getRole, RoleSpineAnimation::Happy2);
        getCashText->SetText(engine::Format("+{0}", std::max(param->getCash, 0)));
        giveCashText->SetText(engine::Format("-{0}", std::max(param->giveCash, 0)));
        if (param->giveRole && param->giveRole->roleId >= 1)
            SetSpriteSync(
                engine::Format("Assets/Arts/UI/common/dandanya_giveRole_{0}.png", param->giveRole->roleId),
                giveRoleBgImage.Get());
    }
    static void MoveTo(engine::SceneObject& place, float x) {
        engine::Transform& transform = place.GetTransform();
        transform.SetAnchoredPosition({x, transform.AnchoredPosition().y});
    }

    void OnExplosionStarted() {
        bombAnim.sound.Play("Assets/Sounds/short/duck_barrel_explode.wav");
        for (auto* place : {getRoleRect.Get(), giveRoleRect.Get()})
            engine::Tween::MoveAnchoredX(place->GetTransform(), RoleTargetX, RoleFlyInDurationSeconds);
    }
    engine::Routine CloseAfterExplosion(engine::TrackEntryPtr explosion) {
        co_await engine::Until([explosion] { return explosion->IsComplete(); });
        CloseSelf();
    }

    PresentationFigure bombAnim{*this};
    engine::Ref<engine::SceneObject> getRoleRect, giveRoleRect;
    engine::Ref<RoleSpinePlayer> getRole;
    engine::Ref<engine::Image> giveRoleBgImage;
    engine::Ref<engine::Text> getCashText, giveCashText;
};
ZANTOR_CLASS(UIDanDanYaExplode, "UIDanDanYaExplode");

}  // namespace Zantor
