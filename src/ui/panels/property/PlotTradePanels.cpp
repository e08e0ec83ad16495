#include "ui/panels/property/PlotTradePanels.h"

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/property/QiangMaiPlotRules.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/PlotTrade.h"

namespace Zantor {

ZANTOR_CLASS(UIQiangMaiPlot, "UIQiangMaiPlot");
ZANTOR_CLASS(UITransforPlot, "UITransforPlot");

using engine::Routine;
using engine::Seconds;
using engine::Tween;

namespace {

std::function<void(Action)> SaidBy(const std::shared_ptr<PlayerData>& buyer) {
    return [buyer](Action heard) {
        SoundMgr::Instance()->PlayRequiredRoleVoice(buyer, RoleVoiceEvent::LandBuy, std::move(heard));
    };
}

}  // namespace

void UIQiangMaiPlot::Bind(engine::Binder& bind) {
    bind("trade", trade);
}

void UIQiangMaiPlot::Show() {
    isPaid = false;
    if (!param->plotData) return CloseSelf();
    trade->Show(
        param->buyPlayer, param->sellPlayer, *param->plotData, param->cost,
        param->titleFormat.empty() ? Localization::GetText("UIQiangMaiPlot.text01") : param->titleFormat);
    StartRoutine(Buy());
}

Routine UIQiangMaiPlot::Buy() {
    if (param->payCostInPanel && param->cost > 0) co_await MoveCash();
    trade->ShowSuccess("");
    co_await VoiceEnd(VoiceFallbackSeconds, SaidBy(param->buyPlayer));
    CloseSelf();
}

// From the buyer's purse to the price tag, and from there to the seller.
Routine UIQiangMaiPlot::MoveCash() {
    co_await Seconds(StartDelaySeconds);
    const int pay = QiangMaiPlotRules::GetPayment(*param);
    MoneyCounter &purse = *trade->buyer->cash, &till = *trade->seller->cash;
    engine::Transform& cash = trade->cash->GetTransform();
    const engine::Vector3 place = cash.Position();
    trade->cash->Object().SetActive(true);
    cash.SetPosition(purse.GetTransform().Position());
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    purse.CountTo(purse.Shown() - pay, CashMoveSeconds);
    co_await Tween::Move(cash, place, CashMoveSeconds).Done();

    isPaid = true;
    QiangMaiPlotRules::Pay(*param);
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    till.CountTo(till.Shown() + pay, CashMoveSeconds);
    engine::Fade(*trade->cash, 0, CashMoveSeconds).SetEase(engine::Ease::InCubic);
    co_await Tween::Move(cash, till.GetTransform().Position(), CashMoveSeconds).Done();
    trade->cash->Object().SetActive(false);
    co_await Seconds(0.4);
}

void UIQiangMaiPlot::Answer(UIQiangMaiPlotParam& last) {
    if (!std::exchange(isPaid, true)) QiangMaiPlotRules::Pay(last);
    last.Complete();
}

void UITransforPlot::Bind(engine::Binder& bind) {
    bind("trade", trade);
}

void UITransforPlot::Show() {
    if (!param->plotData) return CloseSelf();
    trade->Show(param->leftPlayer, param->rightPlayer, *param->plotData, param->cost, param->titleFormat);
    trade->ShowSuccess(param->successText);
    StartRoutine(Tell());
}

Routine UITransforPlot::Tell() {
    co_await VoiceEnd(UIQiangMaiPlot::VoiceFallbackSeconds, SaidBy(param->leftPlayer));
    CloseSelf();
}

}  // namespace Zantor
