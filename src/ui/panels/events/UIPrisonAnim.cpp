// A player is locked up, or let out.
#include "engine/ui/Image.h"
#include "foundation/panels/PanelFrame.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/events/UIPrisonAnimParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

using engine::Ease;
using engine::Routine;
using engine::Seconds;
using engine::Tween;

class UIPrisonAnim : public PanelAbout<UIPrisonAnimParam> {
public:
    static constexpr int EnterPrison = 0;

    void OnBack() override {}  // the turn waits for the end

    void Bind(engine::Binder& bind) override {
        bind("spineAnim", gate.spine);
        bind("bars", bars.spine);
        bind("spinePlayer", spinePlayer);
        bind("fists", fists);
        bind("enterPrisonAnimName", enterPrisonAnimName);
        bind("outPrisonAnimName", outPrisonAnimName);
        bind("missingAnimCloseDelay", missingAnimCloseDelay);
    }

protected:
    void Show() override {
        const bool enters = param->EnterOrOut == EnterPrison;
        ShowPlayer(enters);
        const std::string& animation = enters ? enterPrisonAnimName : outPrisonAnimName;
        if (!gate.Play(animation)) engine::LogWarning("[UIPrisonAnim] the gate has no {0}", animation);
        bars.Play(animation);
        if (gate.Track())
            StartRoutine(CloseAtTheEnd());
        else
            CloseDelay();
    }
    void Hide() override {
        gate.Stop();
        bars.Stop();
        spinePlayer->StopAll();
    }
    std::shared_ptr<UIPrisonAnimParam> Otherwise() override { return std::make_shared<UIPrisonAnimParam>(); }

private:
    void ShowPlayer(bool enters) {
        const bool shown = spinePlayer->SetPlayerData(
            param->Player, enters ? RoleSpineAnimation::Sad : RoleSpineAnimation::Idle);
        spinePlayer->Object().SetActive(shown);
        if (!shown) return;
        const int role = param->Player->roleId;
        const float scale = role == RoleId::CrazyOctopus   ? 0.76f
                            : role == RoleId::HackerRabbit ? 0.78f
                                                           : 0.8f;
        spinePlayer->GetTransform().SetLocalScale({scale, scale, 1});
        for (auto* fist : fists->GetAllInChildren<engine::Image>(true))
            SetSpriteSync(GameUtil::GetRoleKitPath("fist", role), fist);
        StartRoutine(enters ? HoldOn() : HopOut());
    }

    // He has hold of the bars once they stand still.
    Routine HoldOn() {
        co_await Seconds(0.8);
        spinePlayer->Play("arms_hold", true, 1, 1);
        fists->SetActive(true);
    }
    // On to the tongue, which lies there by then. Only outside there is room to jump for joy.
    Routine HopOut() {
        engine::Transform& figure = spinePlayer->GetTransform();
        const float ground = figure.AnchoredPosition().y;
        co_await Seconds(0.7);
        co_await Tween::MoveAnchoredY(figure, ground + 60, 0.14).SetEase(Ease::OutQuad).Done();
        co_await Tween::MoveAnchoredY(figure, ground - 80, 0.16).SetEase(Ease::InQuad).Done();
        spinePlayer->Play(RoleSpineAnimation::Happy2);
    }
    Routine CloseAtTheEnd() {
        co_await gate.Over();
        CloseSelf();
    }
    void CloseDelay() { CloseWithDelay(missingAnimCloseDelay); }

    PresentationFigure gate{*this}, bars{*this};
    engine::Ref<RoleSpinePlayer> spinePlayer;
    engine::Ref<engine::SceneObject> fists;
    std::string enterPrisonAnimName = "close", outPrisonAnimName = "open";
    float missingAnimCloseDelay = 2;
};
ZANTOR_CLASS(UIPrisonAnim, "UIPrisonAnim");

}  // namespace Zantor
