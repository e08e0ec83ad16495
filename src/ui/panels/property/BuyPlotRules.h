// What happens when the current player buys the square on which he stands, or raises it. The three panels
// that offer it show the same deal: "UIBuyPlot", "UIBuySpecialPlot" and "UIUpSpecailPlot".
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"

namespace Zantor {

struct PlotDeal {
    std::shared_ptr<PlotData> plot;
    std::shared_ptr<PlayerData> player;
    int cost = 0;
    bool isBuy = false;     // else it is his and rises by a level
    bool isEnough = false;  // he can pay
};

// What is still to be shown when the panel closes.
struct PlotDealResult {
    std::vector<std::shared_ptr<PlotData>> completedStreet;  // not empty: every square of it rises a level
    engine::RoutineHandle streetLight;
    SpecialPlotExtraRewardUtil::Result extraReward;
    bool passiveRaisedIt = false;  // the octopus added a level: its banner speaks instead of the buyer
};

namespace BuyPlotRules {

PlotDeal Offer(const std::shared_ptr<PlotData>& plot);
PlotDealResult BuyOrUpgrade(const PlotDeal& deal);
// The extra reward, then the completed street, then the callback.
void ShowResult(const PlotDealResult& result, std::function<void()> onClose);

}  // namespace BuyPlotRules
}  // namespace Zantor
