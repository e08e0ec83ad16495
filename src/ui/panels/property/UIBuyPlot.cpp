#include "ui/panels/property/UIBuyPlot.h"

#include <algorithm>

#include "engine/core/Lists.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlotMgr.h"
#include "ui/widgets/MoneyCounter.h"

namespace Zantor {

ZANTOR_CLASS(UIBuyPlot, "UIBuyPlot");

using engine::Routine;

namespace {

constexpr int StreetGuide = 6;  // the tutorial's step about the second square of a street

}  // namespace

void UIBuyPlot::Bind(engine::Binder& bind) {
    PlotOffer::Bind(bind);
    bind("cardPicture", cardPicture);
    bind("cardName", cardName);
    bind("cardStars", cardStars);
    bind("scaffold", scaffold);
    bind("levelsParents", levelsParents);
    bind("levelStars", levelStars);
    bind("ownedStar", ownedStar);
    bind("nextStar", nextStar);
}

void UIBuyPlot::InitView() {
    PlotOffer::InitView();
    GameUtil::ShowPlotArt(*cardPicture, GameUtil::GetPlotIocnPathById(deal.plot->id));
    cardName->SetText(deal.plot->Config()->LocalizedName());
    scaffold->SetActive(!deal.isBuy);
    cardStars->SetActive(deal.isBuy);
    levelsParents->SetActive(!deal.isBuy);
    if (deal.isBuy) return;
    price->GetTransform().SetAnchoredPosition(price->GetTransform().AnchoredPosition() +
                                              engine::Vector2(0, 44));
    ShowLevel(deal.plot->level, true);
}

void UIBuyPlot::ShowCost() {
    costTxet->Show(deal.cost < 2 ? deal.cost : std::max(1, deal.cost * 35 / 100));
    costTxet->CountTo(deal.cost, 0.425).SetUnscaled();
}

void UIBuyPlot::BuySuccess() {
    levelsParents->GetTransform().SetAnchoredPosition({0, -238});
    if (!deal.isBuy) PunchStar(deal.plot->level + 1);
    showStreetGuide = ShouldShowStreetPurchaseGuide();
    PlotOffer::BuySuccess();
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

Routine UIBuyPlot::Complete() {
    if (!showStreetGuide) co_await engine::Seconds(CashSeconds);
    BuyOrUpgrade();
    if (showStreetGuide && deal.plot->owner == deal.player->roleId) {
        co_await WaitForPassivePresentation();
        co_await WaitForGuide();
        if (TryShowGuide(StreetGuide)) co_return;
    }
    if (result.passiveRaisedIt)
        engine::LogInfo("[疯章鱼被动] 保留被动语音，跳过本次购地/升级角色语音");
    else
        co_await SayThatItIsHis();
    co_await WaitForPassivePresentation();
    co_await ShowPurchaseGuideAndClose();
}

void UIBuyPlot::BuyOrUpgrade() {
    PlotOffer::BuyOrUpgrade();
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

}  // namespace Zantor
