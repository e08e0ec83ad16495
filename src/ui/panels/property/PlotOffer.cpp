#include "ui/panels/property/PlotOffer.h"

#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "ui/widgets/BreathAnim.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

using engine::Routine;

namespace {

constexpr double LongestVoice = 6;
constexpr int PurchaseGuide = 4;  // the tutorial's step about the first square

}  // namespace

void PlotOffer::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("banner", banner);
    bind("titleText", titleText);
    bind("yesText", yesText);
    bind("noText", noText);
    bind("price", price);
    bind("costTxet", costTxet);
    bind("cash", cash);
    bind("roleSpine", roleSpine);
    bind("tag_noCash", tag_noCash);
    bind("tag_success", tag_success);
    bind("btn_empty", btn_empty);
    bind.Method("OnBuyBtnClick", [this] { OnBuyBtnClick(); });
    bind.Method("OnCancelBtnClick", [this] { OnCancelBtnClick(); });
}

void PlotOffer::Show() {
    result = {};
    buyTimes = 0;
    isBooked = false;
    botBuys.reset();
    if (!param->plotData) return CloseSelf();
    deal = BuyPlotRules::Offer(param->plotData);
    InitView();
    if (!deal.isEnough) StartRoutine(PlayNoCashAfterOpenAnimation());
}

void PlotOffer::InitView() {
    GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(deal.plot->id));
    titleText->SetText(Localization::GetText(TitleKey(), deal.plot->Config()->LocalizedName()));
    yesText->SetText(Localization::GetText(deal.isBuy ? "BoardButton.buy" : "BoardButton.upgrade"));
    noText->SetText(Localization::GetText(deal.isBuy ? "BoardButton.pass" : "BoardButton.keep"));
    ShowCost();
    cash->Show(deal.player ? deal.player->cash : 0);
    btn_empty->SetActive(deal.isEnough);
    if (deal.player) SetSpriteSync(GameUtil::GetRoleKitPath("banner", deal.player->roleId), banner.Get());
    roleSpine->SetPlayerData(deal.player, deal.isEnough ? RoleSpineAnimation::Idle : RoleSpineAnimation::Sad);
}

void PlotOffer::ShowCost() {
    costTxet->Show(deal.cost);
}

void PlotOffer::ShowLevel(int level, bool withNext) {
    for (int i = 0; i < static_cast<int>(levelStars.size()); ++i) {
        engine::Image& star = *levelStars[static_cast<std::size_t>(i)];
        const bool isNext = withNext && i == level;
        star.Object().SetActive(i < level || isNext);
        star.Object().Get<BreathAnim>()->SetEnabled(isNext);
        star.SetSprite(isNext ? nextStar : ownedStar);
        star.SetAlpha(1);
    }
}

void PlotOffer::PunchStar(int level) {
    ShowLevel(level, false);
    engine::Transform& star = levelStars.at(static_cast<std::size_t>(level - 1))->GetTransform();
    engine::Tween::KillOn(star);
    star.SetLocalScale({2.4f, 2.4f, 1});
    engine::Tween::Scale(star, 1, 0.5);
}

Routine PlotOffer::PlayNoCashAfterOpenAnimation() {
    co_await StateEnd(OpenAnimationState);
    tag_noCash->SetActive(true);
    PlayState(NoCashAnimationState);
    SoundMgr::Instance()->PlaySystemVoice(deal.isBuy ? SystemVoice::NoCanBuy : SystemVoice::NoCanUp);
    co_await engine::Seconds(2);
    CloseSelf();
}

void PlotOffer::OnBuyBtnClick() {
    ConfirmTutorial();
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    if (btn_empty->IsActiveInHierarchy() && buyTimes < 1) BuySuccess();
}

void PlotOffer::OnCancelBtnClick() {
    ConfirmTutorial();
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    if (btn_empty->IsActiveInHierarchy() && buyTimes == 0) CloseSelf();
}

// He decides once, and presses until a press has counted. Who can't pay has no button to press.
void PlotOffer::BotStep(const std::shared_ptr<PlayerData>& bot) {
    if (buyTimes > 0) return;  // it closes by itself
    if (!botBuys) {
        botBuys = BotStrategy::ShouldBuyPlot(bot, deal.plot, deal.cost);
        BotLog::Purchase(bot, engine::Format("{0}（地块{1}）", deal.isBuy ? "买地" : "升级", deal.plot->id),
                         deal.cost, *botBuys);
    }
    UIBoardButtonFeedback::ClickBot(this, *botBuys ? "OnBuyBtnClick" : "OnCancelBtnClick");
}

void PlotOffer::BuySuccess() {
    ++buyTimes;
    btn_empty->SetActive(false);
    price->SetActive(false);
    tag_success->SetActive(true);
    PlayState(SuccessAnimationState);
    roleSpine->Play(RoleSpineAnimation::Happy, true);
    SoundMgr::Instance()->PlayShortSound(deal.isBuy ? ShortSound::BuySuccess : ShortSound::UpgradeSuccess);
    cash->CountTo(deal.player->cash - deal.cost, CashSeconds);
    StartRoutine(Complete());
}

void PlotOffer::BuyOrUpgrade() {
    isBooked = true;
    result = BuyPlotRules::BuyOrUpgrade(deal);
}

Routine PlotOffer::SayThatItIsHis() {
    co_await VoiceEnd(LongestVoice, [player = deal.player](Action heard) {
        SoundMgr::Instance()->PlayRoleVoice(player, RoleVoiceEvent::LandBuy, heard, 1);
    });
}

Routine PlotOffer::WaitForGuide() {
    co_await engine::Until([player = deal.player] {
        return !GuideUtil::IsGameplayGuideEnabled(player) ||
               (GameControlMgr::Instance()->GameControlData()->curGuideId == 0 &&
                !GameUIMgr::Instance()->IsActive("UIGuide"));
    });
}

bool PlotOffer::TryShowGuide(int guideId) {
    return GuideUtil::IsGameplayGuideEnabled(deal.player) &&
           GuideUtil::TryShowGuide(guideId, WhileShown([this] { CloseSelf(); }));
}

Routine PlotOffer::ShowPurchaseGuideAndClose() {
    if (deal.isBuy && deal.plot->owner == deal.player->roleId) {
        co_await WaitForGuide();
        if (TryShowGuide(PurchaseGuide)) co_return;
    }
    CloseSelf();
}

// A yes counts, also when the panel was closed before the money had gone.
void PlotOffer::Answer(UIBuyPlotParam& last) {
    if (buyTimes > 0 && !std::exchange(isBooked, true)) result = BuyPlotRules::BuyOrUpgrade(deal);
    BuyPlotRules::ShowResult(std::exchange(result, {}), last.onClose);
}

}  // namespace Zantor
