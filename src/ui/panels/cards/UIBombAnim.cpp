// A bomb passes to a player, from another one or out of the ground, and stays with him.
#include "engine/animation/Skeleton.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/cards/PresentationFigure.h"
#include "ui/panels/cards/UIBombAnimParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

class UIBombAnim : public PanelAbout<UIBombAnimParam> {
public:
    // The bomb's way is a state of the panel's animator.
    static constexpr const char* TimingBombAnimationState = "UIBombAnim";
    static constexpr const char* ThrowBombAnimationState = "UIBombAnim1";
    static constexpr double StartDelay = 1;
    // From the start of the transfer.
    static constexpr double GivePlayerReactionDelay = 0.5, TargetPlayerReactionDelay = 1.3,
                            CloseDelayAfterTransferStart = 3;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("bombAnim", bombAnim.spine);
        bind("transfer", transfer);
        bind("givePlayer", givePlayer);
        bind("getPlayer", getPlayer);
        bind("givePlayerSpine", givePlayerSpine);
        bind("getPlayerSpine", getPlayerSpine);
    }

protected:
    std::shared_ptr<UIBombAnimParam> Otherwise() override { return std::make_shared<UIBombAnimParam>(); }
    void Show() override {
        givePlayer->SetActive(param->givePlayer != nullptr);
        getPlayer->SetActive(param->getPlayer != nullptr);
        if (param->givePlayer) givePlayerSpine->SetPlayerData(param->givePlayer);
        if (param->getPlayer) getPlayerSpine->SetPlayerData(param->getPlayer);
        transfer->SetActive(false);
        StartRoutine(Transfer());
    }
    void Hide() override { bombAnim.Stop(); }

private:
    engine::Routine Transfer() {
        co_await engine::Seconds(StartDelay);
        const bool ticks = param->cardType == CardType::DingShiZhaDan;
        transfer->SetActive(true);
        PlayBombAnim(ticks ? "timing_idle" : "bomb_appear");
        SoundMgr::Instance()->PlayShortSound("Assets/Sounds/cards/dingshizhadan3.mp3");
        PlayState(ticks ? TimingBombAnimationState : ThrowBombAnimationState);

        co_await engine::Seconds(GivePlayerReactionDelay);
        if (param->givePlayer) givePlayerSpine->Play(RoleSpineAnimation::Happy2, true);

        co_await engine::Seconds(TargetPlayerReactionDelay - GivePlayerReactionDelay);
        if (param->cardType == CardType::TouZhiZhaDan) {
            PlayBombAnim("explode");
            SoundMgr::Instance()->PlayShortSound("Assets/Sounds/cards/daodan3.mp3");
        }
        if (param->getPlayer) getPlayerSpine->Play(RoleSpineAnimation::Sad, true);

        co_await engine::Seconds(CloseDelayAfterTransferStart - TargetPlayerReactionDelay);
        CloseSelf();
    }
    // Its shadow stays on the ground, and doesn't fly with it.
    void PlayBombAnim(const std::string& name) {
        if (bombAnim.Play(name)) bombAnim.spine->Figure()->SetColor(name + "_shadow", {1, 1, 1, 0});
    }

    PresentationFigure bombAnim{*this};
    engine::Ref<engine::SceneObject> transfer;               // the bomb with all that belongs to it
    engine::Ref<engine::SceneObject> givePlayer, getPlayer;  // with theirs
    engine::Ref<RoleSpinePlayer> givePlayerSpine, getPlayerSpine;
};
ZANTOR_CLASS(UIBombAnim, "UIBombAnim");

}  // namespace Zantor
