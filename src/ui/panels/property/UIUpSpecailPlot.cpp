#include "ui/panels/property/UIUpSpecailPlot.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIUpSpecailPlot, "UIUpSpecailPlot");

void UIUpSpecailPlot::Bind(engine::Binder& bind) {
    SpecialPlotOffer::Bind(bind);
    bind("levelStars", levelStars);
    bind("ownedStar", ownedStar);
    bind("nextStar", nextStar);
}

void UIUpSpecailPlot::InitView() {
    SpecialPlotOffer::InitView();
    ShowLevel(deal.plot->level, true);
}

void UIUpSpecailPlot::BuySuccess() {
    PunchStar(deal.plot->level + 1);
    SpecialPlotOffer::BuySuccess();
    roleSpine->Play(RoleSpineAnimation::Happy);
}

engine::Routine UIUpSpecailPlot::Complete() {
    co_await engine::Seconds(CashSeconds);
    BuyOrUpgrade();
    co_await SayThatItIsHis();
    CloseSelf();
}

}  // namespace Zantor
