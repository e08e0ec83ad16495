// One player collects a card from each of several others. All of them change hands, also when the panel is
// closed before they have flown. The hacker rabbit's light runs out to the farthest of them, and back.
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/GameConst.h"
#include "foundation/Localization.h"
#include "foundation/panels/PanelFrame.h"
#include "game/GameUtil.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedBoardEffectAdapter.h"
#include "led/engine/LedEffect.h"
#include "ui/panels/cards/CollectCardRules.h"
#include "ui/panels/cards/UICardTransferMotion.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

using engine::Routine;
using engine::Tween;

class UICollectCard : public PanelAbout<UICollectCardParam> {
public:
    void OnBack() override {}
    void Bind(engine::Binder& bind) override {
        bind("banner", banner);
        bind("title", title);
        bind("cardIcon", cardIcon);
        bind("cardFillRect", cardFillRect);
        bind("giveRoleSpines", giveRoleSpines);
        bind("getRoleIcon", getRoleIcon);
        bind("getRoleCardCount", getRoleCardCount);
    }

protected:
    void Show() override;
    void Hide() override { lights.Stop(true); }
    void Answer(UICollectCardParam& last) override {
        for (const auto& target : std::exchange(targets, {})) CollectCardRules::Take(target, last.GetRole);
        last.Complete();
    }

private:
    static constexpr int HackerRabbitRoleId = 4, CollectCardExpandSpeedMs = 70;
    static constexpr double CollectCardStartDelaySeconds = 0.35, CollectCardMoveToCenterSeconds = 0.5,
                            CollectCardCenterHoldSeconds = 0.35, CollectCardMoveToReceiverSeconds = 0.5,
                            CollectCardArriveHoldSeconds = 0.05, CollectCardFadeSeconds = 0.25,
                            CollectCardItemGapSeconds = 0.2, CollectCardCountSeconds = 0.5,
                            CollectCardEndSeconds = 0.6;

    static double EstimateCollectCardExpandSeconds(int squares) {
        return (std::max(squares, 1) * CollectCardExpandSpeedMs + 180) / 1000.0;
    }
    int HeldCards() const { return param->GetRole->FinanceService().GetCardCount(); }
    Routine Collect();
    Routine CollectOne(UICollectCardTarget target, RoleSpinePlayer& giver);
    Routine PlayLights(int farthest);
    double Expand(int from, int to);
    int FarthestGiverSquare() const;

    engine::Ref<engine::Image> banner;
    engine::Ref<engine::Text> title, getRoleCardCount;
    engine::Ref<engine::CanvasGroup> cardIcon;
    engine::Ref<engine::SceneObject> cardFillRect;
    std::vector<engine::Ref<RoleSpinePlayer>> giveRoleSpines;
    engine::Ref<RoleSpinePlayer> getRoleIcon;

    std::vector<UICollectCardTarget> targets;  // whose card has not changed hands yet
    LedEffects lights;
};
ZANTOR_CLASS(UICollectCard, "UICollectCard");

void UICollectCard::Show() {
    targets = param->targets;
    std::erase_if(targets, [](auto& target) {
        return !target.GiveRole || target.CardId < 1 || RoleChargeUtil::IsRoleSkillCard(target.CardId);
    });
    if (!param->GetRole || targets.empty()) return CloseSelf();
    SetSpriteSync(GameUtil::GetRoleKitPath("banner", param->GetRole->roleId), banner.Get());
    title->SetText(param->title.empty() ? Localization::GetText("UICollectCard.text01") : param->title);
    for (std::size_t i = 0; i < giveRoleSpines.size(); ++i) {
        giveRoleSpines[i]->Object().SetActive(i < targets.size());
        if (i < targets.size()) giveRoleSpines[i]->SetPlayerData(targets[i].GiveRole);
    }
    getRoleIcon->SetPlayerData(param->GetRole);
    getRoleCardCount->SetText(std::to_string(HeldCards()));
    StartRoutine(Collect());
}

Routine UICollectCard::Collect() {
    co_await engine::Seconds(CollectCardStartDelaySeconds);
    engine::RoutineHandle shine;
    if (param->GetRole->roleId == HackerRabbitRoleId) shine = StartRoutine(PlayLights(FarthestGiverSquare()));
    for (std::size_t i = 0; !targets.empty(); ++i) {
        const UICollectCardTarget target = targets.front();
        co_await CollectOne(target, *giveRoleSpines[std::min(i, giveRoleSpines.size() - 1)]);
    }
    co_await engine::Until([shine] { return !shine.IsRunning(); });
    co_await engine::Seconds(CollectCardEndSeconds);
    CloseSelf();
}

Routine UICollectCard::CollectOne(UICollectCardTarget target, RoleSpinePlayer& giver) {
    if (!CollectCardRules::CanTake(target)) {
        engine::LogWarning("Collect card skipped. giveRole={0}, getRole={1}, cardId={2}.",
                           target.GiveRole->roleId, param->GetRole->roleId, target.CardId);
        targets.erase(targets.begin());
        co_return;
    }
    engine::Transform& card = cardIcon->GetTransform();
    const auto base = UICardTransferMotion::Base::Of(card);
    const engine::Vector2 middle = card.AnchoredPosition();
    UICardTransferMotion::ShowCard(cardIcon->Object(), target.CardId);
    card.SetPosition(UICardTransferMotion::ChestOf(giver));
    cardIcon->Object().SetActive(true);
    cardFillRect->SetActive(false);
    getRoleIcon->Play(RoleSpineAnimation::Idle);
    giver.Play(RoleSpineAnimation::Sad);
    co_await UICardTransferMotion::ToCenter(card, middle, base, CollectCardMoveToCenterSeconds).Done();
    co_await engine::Seconds(CollectCardCenterHoldSeconds);
    co_await UICardTransferMotion::ToReceiver(card, UICardTransferMotion::ChestOf(*getRoleIcon), base,
                                              CollectCardMoveToReceiverSeconds)
        .Done();

    targets.erase(targets.begin());
    if (CollectCardRules::Take(target, param->GetRole)) {
        const int held = HeldCards();
        GameUtil::PlayTextNumAnim(getRoleCardCount, held - 1, held, CollectCardCountSeconds);
        getRoleIcon->Play(RoleSpineAnimation::Happy);
    } else {
        cardFillRect->SetActive(true);  // it slides down
    }
    co_await engine::Seconds(CollectCardArriveHoldSeconds);
    co_await Tween::Of<&engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha>(*cardIcon, 0.0f,
                                                                                    CollectCardFadeSeconds)
        .Done();
    cardIcon->Object().SetActive(false);
    cardIcon->SetAlpha(1);
    card.SetLocalScale(base.scale);
    card.SetAnchoredPosition(middle);
    co_await engine::Seconds(CollectCardItemGapSeconds);
}

// Out to the farthest of the givers, a pause, and back.
Routine UICollectCard::PlayLights(int farthest) {
    const int own = param->GetRole->curPos;
    co_await engine::Seconds(Expand(own, farthest));
    lights.Stop(true);
    co_await engine::Seconds(0.5);
    co_await engine::Seconds(Expand(farthest, own));
    lights.Stop(true);
}

// Both ways round the board, until they meet. Answers how long that takes.
double UICollectCard::Expand(int from, int to) {
    double longest = 0;
    for (const bool clockwise : {true, false}) {
        const int squares = clockwise ? LedAddressing::ClockwiseCountInclusive(from, to)
                                      : LedAddressing::CounterClockwiseCountInclusive(from, to);
        const LedEffect effect = LedBoardEffectAdapter::Instance().StartExpandPath(
            from, squares, GameConst::PlayerLEDRGBColors[HackerRabbitRoleId - 1], CollectCardExpandSpeedMs,
            clockwise);
        if (!effect) continue;
        lights.Add(effect);
        longest = std::max(longest, EstimateCollectCardExpandSeconds(squares));
    }
    return longest;
}

int UICollectCard::FarthestGiverSquare() const {
    const auto distance = [own = param->GetRole->curPos](const UICollectCardTarget& target) {
        const int square = target.GiveRole->curPos;
        return std::min(LedAddressing::ClockwiseCountInclusive(own, square),
                        LedAddressing::CounterClockwiseCountInclusive(own, square));
    };
    return std::ranges::max_element(targets, {}, distance)->GiveRole->curPos;
}

}  // namespace Zantor
