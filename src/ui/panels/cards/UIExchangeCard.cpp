// Two players swap a card each. The panel makes the swap, once, also when it is closed before the cards have
// flown.
#include "engine/animation/Tween.h"
#include "engine/core/Log.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "foundation/panels/PanelFrame.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/panels/cards/UICardTransferMotion.h"
#include "ui/panels/cards/UIExchangeCardParam.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

// Show checks the data and fills the panel, and Exchange runs the timeline. Both Exchange and
// Answer end in ExchangeCards, where hasExchanged lets only the first of them through.
class UIExchangeCard : public PanelAbout<UIExchangeCardParam> {
public:
    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("title", title);
        bind("endTips", endTips);
        bind("cardIcon", cardIcon);
        bind("cardIcon2", cardIcon2);
        bind("giveRoleIcon", giveRoleIcon);
        bind("giveRoleCardCount", giveRoleCardCount);
        bind("getRoleIcon", getRoleIcon);
        bind("getRoleCardCount", getRoleCardCount);
    }

protected:
    void Show() override {
        // The flag belongs to one showing, so it is cleared before anything can close the panel
        // again.
        hasExchanged = false;
        const auto& data = *param;
        const bool isValid = data.player1 && data.player2 && data.cardId1 > 0 && data.cardId2 > 0;
        if (!isValid || RoleChargeUtil::IsRoleSkillCard(data.cardId1) ||
            RoleChargeUtil::IsRoleSkillCard(data.cardId2))
            return CloseSelf();

        title->SetText(data.title.empty() ? Localization::GetText("UIExchangeCard.text01") : data.title);
        endTips->SetText(data.endTips.empty() ? Localization::GetText("UIExchangeCard.text02")
                                              : data.endTips);
        UICardTransferMotion::ShowCard(*cardIcon, data.cardId1);
        UICardTransferMotion::ShowCard(*cardIcon2, data.cardId2);
        giveRoleIcon->SetPlayerData(data.player1);
        getRoleIcon->SetPlayerData(data.player2);
        ShowCounts(0);
        StartRoutine(Exchange());
    }
    void Answer(UIExchangeCardParam& last) override {
        // The swap comes before Complete, so that OnClose finds the hands as they will stay. If
        // the routine has swapped already, this call does nothing.
        ExchangeCards(last);
        last.Complete();
    }

private:
    // Shows the hands less the cards that are in the air, while the model still holds them. A hand
    // of 3 reads 3 at first and 2 once its card flies; the lower bound keeps an empty hand at 0
    // instead of -1.
    void ShowCounts(int given) {
        auto count = [given](PlayerData& player) {
            return std::to_string(std::max(player.FinanceService().GetCardCount() - given, 0));
        };
        giveRoleCardCount->SetText(count(*param->player1));
        getRoleCardCount->SetText(count(*param->player2));
    }
    static engine::Tween Fly(engine::SceneObject& card, const RoleSpinePlayer& to) {
        card.SetActive(true);
        return engine::Tween::Move(card.GetTransform(), UICardTransferMotion::ChestOf(to), 0.5);
    }

    engine::Routine Exchange() {
        // The cards start after 1 second and fly for 0.5. The swap follows at 1.6, when they have
        // landed, and the panel closes at 3.
        co_await engine::Seconds(1);
        Fly(*cardIcon, *getRoleIcon);
        Fly(*cardIcon2, *giveRoleIcon);
        ShowCounts(1);
        giveRoleIcon->Play(RoleSpineAnimation::Happy);
        getRoleIcon->Play(RoleSpineAnimation::Happy);
        co_await engine::Seconds(0.6);
        cardIcon->SetActive(false);
        cardIcon2->SetActive(false);
        ExchangeCards(*param);
        co_await engine::Seconds(1.4);
        CloseSelf();
    }

    // Who gives a card has it still, and may part with it; who takes it may own it.
    void ExchangeCards(const UIExchangeCardParam& data) {
        // The flag is set before any check, so a swap that is refused here isn't tried again when
        // the panel closes. The players are tested anew because Answer can come here after Show
        // has turned the data down.
        if (std::exchange(hasExchanged, true) || !data.player1 || !data.player2) return;
        auto canGive = [](const std::shared_ptr<PlayerData>& giver, int card,
                          const std::shared_ptr<PlayerData>& taker) {
            return giver->FinanceService().HasCard(card) && RoleChargeUtil::CanCardLeavePlayer(giver, card) &&
                   RoleChargeUtil::CanPlayerOwnRoleSkillCard(taker, card);
        };
        // Both directions are judged before either hand is touched. One refusal leaves both hands
        // as they were, and nobody gives a card without getting one.
        if (!canGive(data.player1, data.cardId1, data.player2) ||
            !canGive(data.player2, data.cardId2, data.player1)) {
            engine::LogWarning(
                "Exchange skipped because protected card is involved. role1={0}, card1={1}, role2={2}, "
                "card2={3}.",
                data.player1->roleId, data.cardId1, data.player2->roleId, data.cardId2);
            return;
        }
        // Both cards are taken before either is given, so neither hand grows past its old size on
        // the way: 5 cards become 4 and then 5 again.
        data.player1->FinanceService().UpdateCard(data.cardId1, -1, false);
        data.player2->FinanceService().UpdateCard(data.cardId2, -1, false);
        data.player1->FinanceService().UpdateCard(data.cardId2, 1, true);
        data.player2->FinanceService().UpdateCard(data.cardId1, 1, true);
    }

    engine::Ref<engine::Text> title, endTips, giveRoleCardCount, getRoleCardCount;
    engine::Ref<engine::SceneObject> cardIcon, cardIcon2;
    engine::Ref<RoleSpinePlayer> giveRoleIcon, getRoleIcon;
    bool hasExchanged = false;
};
ZANTOR_CLASS(UIExchangeCard, "UIExchangeCard");

}  // namespace Zantor
