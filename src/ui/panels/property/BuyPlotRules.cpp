/*
 * Prices a square for the current player, carries out the purchase or upgrade, and later shows
 * what came of it. Offer fixes the cost and the kind of deal, and BuyOrUpgrade relies on both
 * without working them out again, so a deal must not outlive a change of the square's owner or
 * level. Whatever still has to be seen is gathered in the result, which ShowResult plays as a
 * chain of callbacks.
 */
#include "ui/panels/property/BuyPlotRules.h"

#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {
namespace {

// The square changes hands in PlotMgr first, and its answer tells whether a street is now
// complete. If not, the light handle keeps its default value.
void Buy(const PlotDeal& deal, PlotDealResult& result) {
    const int plotId = deal.plot->id;
    result.completedStreet = GameControlMgr::Instance()->PlotMgr().BuyPlot(deal.player->roleId, plotId, true);
    deal.player->FinanceService().BuyPlot(plotId);
    if (result.completedStreet.empty()) return;
    std::vector<int> squares;
    for (auto& plot : result.completedStreet) squares.push_back(plot->id);
    // Handed over at the moment of purchase. The handle travels in the result until
    // ShowCompletedStreet passes it to the panel.
    result.streetLight = CoroutineCaller::Instance()->Call(
        LedSequenceRunner::PropertyStreetTerritory(deal.player->roleId, squares));
}

// Without a completed street the callback is called at once, or the chain begun by ShowResult
// would stop here.
void ShowCompletedStreet(const PlotDealResult& result, std::function<void()> onClose) {
    if (result.completedStreet.empty()) {
        if (onClose) onClose();
        return;
    }
    auto param = std::make_shared<UIPlotChangeParam>();
    param->tips = Localization::GetText(result.extraReward ? "UIBuySpecialPlot.text03" : "UIBuyPlot.text03");
    param->plots = result.completedStreet;
    param->refreshLevelLedWhenEffectDisabled = false;
    param->playLevelLedEffect = false;
    param->playStreetCompletionLedEffect = true;
    param->streetCompletionLedCoroutines = {result.streetLight};
    param->onClose = std::move(onClose);
    UIPanelMgr::ShowPlotsChangePanel(param);
}

}  // namespace

PlotDeal BuyPlotRules::Offer(const std::shared_ptr<PlotData>& plot) {
    auto& control = *GameControlMgr::Instance();
    PlotDeal deal{plot, control.CurPlayerData()};
    // Owner 0 is a free square. A square with another owner value gets the upgrade price.
    deal.isBuy = plot->owner == 0;
    deal.cost =
        deal.isBuy ? control.PlotMgr().GetBuyPrice(plot->id) : control.PlotMgr().GetUpgradeCost(plot->id);
    // Cash equal to the cost is enough; investment doesn't count. Without a current player it
    // stays false.
    deal.isEnough = deal.player && deal.player->cash >= deal.cost;
    return deal;
}

// Takes the money without looking at isEnough, so the caller has to check that first. Without a
// player nothing is charged and the result is empty.
PlotDealResult BuyPlotRules::BuyOrUpgrade(const PlotDeal& deal) {
    PlotDealResult result;
    if (!deal.player) return result;
    const bool special = PlayerMovementService::IsSpecialStreetPlot(deal.plot);
    // Must be read before the square is bought or raised: a difference afterwards is the sign that
    // the passive acted in between.
    const int passives = deal.player->crazyOctopusPassiveVersion;
    deal.player->FinanceService().SubCash(deal.cost);

    const RoleItem* role = deal.player->RoleConfig();
    const PlotItem* config = deal.plot->Config();
    const std::string who = role ? role->LocalizedName() : "", what = config ? config->LocalizedName() : "";
    if (deal.isBuy) {
        engine::LogInfo("{0} 花了{1}购买了{2}", who, deal.cost, what);
        Buy(deal, result);
    } else {
        // Logged before UpgradePlot, while the level is still the old one: a square at level 2 is
        // reported as going to 3.
        engine::LogInfo(
            special ? "{0} spent {1} to upgrade {2} to level {3}" : "{0} 花了{1}把{2}升级到了{3}级", who,
            deal.cost, what, deal.plot->level + 1);
        GameControlMgr::Instance()->PlotMgr().UpgradePlot(deal.plot->id, true);
    }
    result.passiveRaisedIt = deal.player->crazyOctopusPassiveVersion != passives;

    // A special square brings its extra reward in place of the ordinary charge. For the charge the
    // owner is read after the deal, since a free square had owner 0 until then.
    if (special)
        result.extraReward = SpecialPlotExtraRewardUtil::ApplyExtraEffect(
            deal.player, deal.plot->id, deal.isBuy ? "UIBuySpecialPlot" : "UIUpSpecailPlot");
    else if (deal.plot->owner == deal.player->roleId)
        RoleChargeUtil::AddBuyOrUpgradeCharge(deal.player);
    return result;
}

void BuyPlotRules::ShowResult(const PlotDealResult& result, std::function<void()> onClose) {
    // The result is captured by value, because the closure may run after the caller's copy has
    // gone.
    SpecialPlotExtraRewardUtil::ShowResultPanels(result.extraReward,
                                                 [result, onClose] { ShowCompletedStreet(result, onClose); });
}

}  // namespace Zantor
