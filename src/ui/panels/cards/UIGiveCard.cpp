// A card passes from one player to another. It does so once, also when the panel is closed before it has
// flown.
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/panels/PanelFrame.h"
#include "game/GameUtil.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "ui/panels/cards/GiveCardRules.h"
#include "ui/panels/cards/UICardTransferMotion.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

using engine::Tween;

// Present runs the timeline and makes the gift midway; Answer makes it if the panel closes
// earlier. Both go through Give, whose flag keeps the card from passing twice.
class UIGiveCard : public PanelAbout<UIGiveCardParam> {
public:
    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("banner", banner);
        bind("title", title);
        bind("bubble", bubble);
        bind("endTips", endTips);
        bind("cardIcon", cardIcon);
        bind("giveRoleIcon", giveRoleIcon);
        bind("giveRoleCardCount", giveRoleCardCount);
        bind("getRoleIcon", getRoleIcon);
        bind("getRoleCardCount", getRoleCardCount);
    }

protected:
    void Show() override {
        hasGiven = false;
        // A gift that the rules refuse ends here, before the roles of the two players are read for
        // the banner and the icons.
        if (!GiveCardRules::CanGive(*param)) return CloseSelf();
        SetSpriteSync(GameUtil::GetRoleKitPath("banner", param->GetRole->roleId), banner.Get());
        title->SetText(param->title);
        endTips->SetText(param->endTips);
        UICardTransferMotion::ShowCard(cardIcon->Object(), param->cardId);
        giveRoleIcon->SetPlayerData(param->GiveRole);
        getRoleIcon->SetPlayerData(param->GetRole);
        giveRoleCardCount->SetText(std::to_string(CountOf(*param->GiveRole)));
        getRoleCardCount->SetText(std::to_string(CountOf(*param->GetRole)));
        StartRoutine(Present());
    }
    void Answer(UIGiveCardParam& last) override {
        // The gift comes before Complete, so OnClose sees the hands after it.
        Give(last);
        last.Complete();
    }

private:
    // Present waits for the entrance, a leg, a hold, a second leg and a second hold: nominally 1 +
    // 4 * 0.5 = 3 seconds, with the gift at 2.
    static constexpr double EntranceSeconds = 1, LegSeconds = 0.5, HoldSeconds = 0.5;

    static int CountOf(PlayerData& player) { return player.FinanceService().GetCardCount(); }
    void Give(const UIGiveCardParam& data) {
        // The flag is set before the rules run, so a second call finds it set even if it comes
        // while the first is still at work.
        if (!std::exchange(hasGiven, true)) GiveCardRules::Give(data);
    }

    engine::Routine Present() {
        co_await engine::Seconds(EntranceSeconds);
        engine::Transform& card = cardIcon->GetTransform();
        // The card's look and resting place are read before it is moved to the giver's chest. Read
        // afterwards, the middle would be the chest, and the first leg would lead nowhere.
        const auto base = UICardTransferMotion::Base::Of(card);
        const engine::Vector2 middle = card.AnchoredPosition();
        card.SetPosition(UICardTransferMotion::ChestOf(*giveRoleIcon));
        cardIcon->Object().SetActive(true);
        // The giver still holds the card in the model, so one is taken off for show: 3 reads as 2,
        // and 0 stays 0.
        giveRoleCardCount->SetText(std::to_string(std::max(CountOf(*param->GiveRole) - 1, 0)));
        co_await UICardTransferMotion::ToCenter(card, middle, base, LegSeconds).Done();
        co_await engine::Seconds(HoldSeconds);

        bubble->SetActive(!param->endTips.empty());
        getRoleIcon->Play(RoleSpineAnimation::Happy);
        giveRoleIcon->Play(RoleSpineAnimation::Sad);
        // The old count has to be read before Give changes it, as the text runs from the old
        // number to the new one, say from 4 to 5. If the gift changes nothing, both numbers are
        // the same.
        const int before = CountOf(*param->GetRole);
        Give(*param);
        GameUtil::PlayTextNumAnim(getRoleCardCount, before, CountOf(*param->GetRole), LegSeconds);
        auto leg = UICardTransferMotion::ToReceiver(card, UICardTransferMotion::ChestOf(*getRoleIcon), base,
                                                    LegSeconds);
        // The card fades in the last fifth of the leg: it starts at 0.4 seconds and takes 0.1, so
        // it is gone just as the leg of 0.5 ends.
        leg.Insert(0.8 * LegSeconds, Tween::Of<&engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha>(
                                         *cardIcon, 0.0f, 0.2 * LegSeconds));
        co_await leg.Done();
        cardIcon->Object().SetActive(false);
        co_await engine::Seconds(HoldSeconds);
        CloseSelf();
    }

    engine::Ref<engine::Image> banner;
    engine::Ref<engine::Text> title, endTips, giveRoleCardCount, getRoleCardCount;
    engine::Ref<engine::SceneObject> bubble;
    engine::Ref<engine::CanvasGroup> cardIcon;
    engine::Ref<RoleSpinePlayer> giveRoleIcon, getRoleIcon;
    bool hasGiven = false;
};
ZANTOR_CLASS(UIGiveCard, "UIGiveCard");

}  // namespace Zantor
