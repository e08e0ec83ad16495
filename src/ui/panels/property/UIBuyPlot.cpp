#include "ui/panels/property/UIBuyPlot.h"

#include <algorithm>

#include "engine/animation/Tween.h"
#include "engine/core/Lists.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlotMgr.h"
#include "ui/widgets/BreathAnim.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIBuyPlot, "UIBuyPlot");

using engine::Routine;

namespace {

constexpr float CashSeconds = 0.5f;
constexpr double LongestVoice = 6;
// The steps of the tutorial: the first square, and the second one of a street.
constexpr int PurchaseGuide = 4, StreetGuide = 6;

}  // namespace

void UIBuyPlot::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("cardPicture", cardPicture);
    bind("cardName", cardName);
    bind("cardStars", cardStars);
    bind("banner", banner);
    bind("titleText", titleText);
    bind("yesText", yesText);
    bind("noText", noText);
    bind("price", price);
    bind("costTxet", costTxet);
    bind("cash", cash);
    bind("roleSpine", roleSpine);
    bind("scaffold", scaffold);
    bind("tag_noCash", tag_noCash);
    bind("tag_success", tag_success);
    bind("btn_empty", btn_empty);
    bind("levelsParents", levelsParents);
    bind("levelStars", levelStars);
    bind("ownedStar", ownedStar);
    bind("nextStar", nextStar);
    bind.Method("OnBuyBtnClick", [this] { OnBuyBtnClick(); });
    bind.Method("OnCancelBtnClick", [this] { OnCancelBtnClick(); });
}

void UIBuyPlot::Show() {
    result = {};
    buyTimes = 0;
    isBooked = false;
    if (!param->plotData) return CloseSelf();
    deal = BuyPlotRules::Offer(param->plotData);
    InitView();
    if (!deal.isEnough) StartRoutine(PlayNoCashAfterOpenAnimation());
}

void UIBuyPlot::InitView() {
    const int square = deal.plot->id;
    GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(square));
    GameUtil::ShowPlotArt(*cardPicture, GameUtil::GetPlotIocnPathById(square));
    const std::string name = deal.plot->Config()->LocalizedName();
    cardName->SetText(name);
    titleText->SetText(Localization::GetText(deal.isBuy ? "UIBuyPlot.text01" : "UIBuyPlot.text02", name));
    yesText->SetText(Localization::GetText(deal.isBuy ? "BoardButton.buy" : "BoardButton.upgrade"));
    noText->SetText(Localization::GetText(deal.isBuy ? "BoardButton.pass" : "BoardButton.keep"));

    scaffold->SetActive(!deal.isBuy);
    cardStars->SetActive(deal.isBuy);
    levelsParents->SetActive(!deal.isBuy);
    if (!deal.isBuy) {
        price->GetTransform().SetAnchoredPosition(price->GetTransform().AnchoredPosition() +
                                                  engine::Vector2(0, 44));
        ShowLevel(deal.plot->level, true);
    }
    RevealCost();
    cash->Show(deal.player ? deal.player->cash : 0);
    btn_empty->SetActive(deal.isEnough);
    if (deal.player) SetSpriteSync(GameUtil::GetRoleKitPath("banner", deal.player->roleId), banner.Get());
    roleSpine->SetPlayerData(deal.player, deal.isEnough ? RoleSpineAnimation::Idle : RoleSpineAnimation::Sad);
}

// The stars that he has, and the one that he would get, which breathes.
void UIBuyPlot::ShowLevel(int level, bool withNext) {
    for (int i = 0; i < static_cast<int>(levelStars.size()); ++i) {
        engine::Image& star = *levelStars[static_cast<std::size_t>(i)];
        const bool isNext = withNext && i == level;
        star.Object().SetActive(i < level || isNext);
        star.Object().Get<BreathAnim>()->SetEnabled(isNext);
        star.SetSprite(isNext ? nextStar : ownedStar);
        star.SetAlpha(1);
    }
}

void UIBuyPlot::RevealCost() {
    costTxet->Show(deal.cost < 2 ? deal.cost : std::max(1, deal.cost * 35 / 100));
    costTxet->CountTo(deal.cost, 0.425).SetUnscaled();
}

Routine UIBuyPlot::PlayNoCashAfterOpenAnimation() {
    co_await StateEnd(OpenAnimationState);
    tag_noCash->SetActive(true);
    PlayState(NoCashAnimationState);
    SoundMgr::Instance()->PlaySystemVoice(deal.isBuy ? SystemVoice::NoCanBuy : SystemVoice::NoCanUp);
    co_await engine::Seconds(2);
    CloseSelf();
}

void UIBuyPlot::OnBuyBtnClick() {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
    if (btn_empty->IsActiveInHierarchy() && buyTimes < 1) BuySuccess();
}

void UIBuyPlot::OnCancelBtnClick() {
    SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
    if (btn_empty->IsActiveInHierarchy() && buyTimes == 0) CloseSelf();
}

void UIBuyPlot::BuySuccess() {
    ++buyTimes;
    btn_empty->SetActive(false);
    price->SetActive(false);
    tag_success->SetActive(true);
    levelsParents->GetTransform().SetAnchoredPosition({0, -238});
    PlayState(SuccessAnimationState);
    roleSpine->Play(RoleSpineAnimation::Happy, true);
    SoundMgr::Instance()->PlayShortSound(deal.isBuy ? ShortSound::BuySuccess : ShortSound::UpgradeSuccess);
    if (!deal.isBuy) PunchStar(deal.plot->level + 1);
    cash->CountTo(deal.player->cash - deal.cost, CashSeconds);
    StartRoutine(CompletePurchase(ShouldShowStreetPurchaseGuide()));
}

// The last star of this level lands.
void UIBuyPlot::PunchStar(int level) {
    ShowLevel(level, false);
    engine::Transform& star = levelStars.at(static_cast<std::size_t>(level - 1))->GetTransform();
    engine::Tween::KillOn(star);
    star.SetLocalScale({2.4f, 2.4f, 1});
    engine::Tween::Scale(star, 1, 0.5);
}

// Whether he gets a second square of this street, and has not been told yet what that is good for.
bool UIBuyPlot::ShouldShowStreetPurchaseGuide() const {
    auto& control = *GameControlMgr::Instance();
    const PlotItem* config = deal.plot->Config();
    if (!deal.isBuy || config->type != PlotType::City || config->contry == 99 ||
        !GuideUtil::IsGameplayGuideEnabled(deal.player) ||
        !ConfigMgr::Instance()->GetGuideItem(StreetGuide) ||
        engine::Contains(control.GameControlData()->completedGuides, StreetGuide))
        return false;
    return std::ranges::any_of(control.PlotMgr().GetCityStreetPlots(deal.plot->id), [this](auto& other) {
        return other != deal.plot && other->Config()->type == PlotType::City &&
               other->owner == deal.player->roleId;
    });
}

Routine UIBuyPlot::CompletePurchase(bool showStreetGuide) {
    if (!showStreetGuide) co_await engine::Seconds(CashSeconds);
    BuyOrUpgrade();
    co_await WaitForPassivePresentation();
    const bool isHis = deal.plot->owner == deal.player->roleId;
    if (showStreetGuide && isHis) {
        co_await WaitForGuide();
        if (TryShowGuide(StreetGuide)) co_return;
    }
    if (result.passiveRaisedIt)
        engine::LogInfo("[疯章鱼被动] 保留被动语音，跳过本次购地/升级角色语音");
    else
        co_await VoiceEnd(LongestVoice, [player = deal.player](Action heard) {
            SoundMgr::Instance()->PlayRoleVoice(player, RoleVoiceEvent::LandBuy, heard, 1);
        });
    if (deal.isBuy && isHis) {
        co_await WaitForGuide();
        if (TryShowGuide(PurchaseGuide)) co_return;
    }
    CloseSelf();
}

void UIBuyPlot::BuyOrUpgrade() {
    isBooked = true;
    result = BuyPlotRules::BuyOrUpgrade(deal);
    if (!result.passiveRaisedIt) return;
    levelsParents->SetActive(true);
    PunchStar(deal.plot->level);
}

Routine UIBuyPlot::WaitForPassivePresentation() {
    if (!result.passiveRaisedIt) co_return;
    co_await deal.player->crazyOctopusPassivePresentation;
    co_await StateEnd(SuccessAnimationState);
    co_await engine::Until([] { return !GameUIMgr::Instance()->IsActive("UIPassiveActive"); });
}

// One step of the tutorial at a time.
Routine UIBuyPlot::WaitForGuide() {
    co_await engine::Until([player = deal.player] {
        return !GuideUtil::IsGameplayGuideEnabled(player) ||
               (GameControlMgr::Instance()->GameControlData()->curGuideId == 0 &&
                !GameUIMgr::Instance()->IsActive("UIGuide"));
    });
}

bool UIBuyPlot::TryShowGuide(int guideId) {
    return GuideUtil::IsGameplayGuideEnabled(deal.player) &&
           GuideUtil::TryShowGuide(guideId, WhileShown([this] { CloseSelf(); }));
}

// A yes counts, also when the panel was closed before the money had gone.
void UIBuyPlot::Answer(UIBuyPlotParam& last) {
    if (buyTimes > 0 && !std::exchange(isBooked, true)) result = BuyPlotRules::BuyOrUpgrade(deal);
    BuyPlotRules::ShowResult(std::exchange(result, {}), last.onClose);
}

}  // namespace Zantor
