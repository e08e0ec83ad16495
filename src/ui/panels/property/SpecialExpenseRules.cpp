#include "ui/panels/property/SpecialExpenseRules.h"

#include <algorithm>
#include <numeric>

#include "engine/core/Rounding.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotMgr.h"

namespace Zantor {
namespace {

using Plots = std::vector<std::shared_ptr<PlotData>>;

int RentOf(const PlotData& plot) {
    return std::max(0, GameControlMgr::Instance()->PlotMgr().GetCityPlotPassExpense(plot.id, true));
}

void SortAheadOf(const PlayerData& payer, Plots& plots) {
    auto distance = [&](auto& plot) {
        return PlayerMovementService::GetClockwiseDistance(payer.curPos, plot->id);
    };
    std::sort(plots.begin(), plots.end(), [&](auto& a, auto& b) { return distance(a) < distance(b); });
}

Plots WithoutMissing(Plots plots) {
    std::erase(plots, nullptr);
    return plots;
}

// The last square takes what the others leave.
int ShareOf(const PlotData& plot, const PlayerData& payer,
            const std::vector<SpecialExpenseReceiver>& receivers) {
    for (auto& receiver : receivers) {
        if (!receiver.GetRole || receiver.Count <= 0) continue;
        Plots plots = WithoutMissing(receiver.Plots);
        SortAheadOf(payer, plots);
        const std::int64_t rents =
            std::accumulate(plots.begin(), plots.end(), std::int64_t{0},
                            [](auto sum, auto& other) { return sum + RentOf(*other); });
        int left = receiver.Count;
        for (auto& other : plots) {
            const int share = other == plots.back() ? left
                              : rents > 0
                                  ? static_cast<int>(std::int64_t{RentOf(*other)} * receiver.Count / rents)
                                  : 0;
            if (other.get() == &plot) return share;
            left -= share;
        }
    }
    return 0;
}

}  // namespace

std::string SpecialExpenseRules::GetNoChargeReason(const std::shared_ptr<PlotData>& plot,
                                                   const std::shared_ptr<PlayerData>& owner,
                                                   const std::shared_ptr<PlayerData>& payer) {
    if (!plot) return Localization::GetText("UISpecialExpense.extra02");
    if (!owner) return Localization::GetText("UISpecialExpense.extra03");
    if (owner == payer) return Localization::GetText("UISpecialExpense.extra04");
    if (owner->needStayPrisonRound > 0) return Localization::GetText("UISpecialExpense.extra09");
    if (owner->TotalRestRound(false) > 0) return Localization::GetText("UISpecialExpense.extra10");
    if (owner->chaFengRound >= 1) return Localization::GetText("UISpecialExpense.extra05");
    if (owner->ownPlotStopRentRound >= 1) return Localization::GetText("UISpecialExpense.extra06");
    if (plot->xieYeRound >= 1) return Localization::GetText("UISpecialExpense.extra07");
    return Localization::GetText(RentOf(*plot) > 0 ? "UISpecialExpense.extra02" : "UISpecialExpense.extra08");
}

SpecialExpenseRules::Entries SpecialExpenseRules::BuildSpecialPlotEntries(
    const UISpecialExpenseParam& param) {
    auto& control = *GameControlMgr::Instance();
    Plots plots = WithoutMissing(param.SpecialPlots);
    if (plots.empty()) {
        plots = control.PlotMgr().PlotDatas();
        std::erase_if(plots, [](auto& plot) { return !PlayerMovementService::IsSpecialStreetPlot(plot); });
    }
    SortAheadOf(*param.GiveRole, plots);

    Entries entries;
    for (auto& plot : plots) {
        SpecialPlotExpenseEntry& entry = entries.emplace_back();
        entry.Plot = plot;
        entry.Owner = control.PlayerMgr().GetPlayerDataByRoleId(plot->owner);
        entry.OwnerUnableToCollectRent = PlayerMovementService::IsOwnerUnableToCollectRent(entry.Owner);
        const int share = ShareOf(*plot, *param.GiveRole, param.Receivers);
        if (share > 0 && !entry.OwnerUnableToCollectRent && !param.FreePassActive)
            entry.Amount = share;
        else if (share > 0 && !entry.OwnerUnableToCollectRent)
            entry.NoChargeReason = Localization::GetText("UISpecialExpense.extra01");
        else
            entry.NoChargeReason = GetNoChargeReason(plot, entry.Owner, param.GiveRole);
    }
    return entries;
}

int SpecialExpenseRules::GetTotalChargeAmount(const Entries& entries) {
    std::int64_t total = 0;
    for (auto& entry : entries) total += std::max(0, entry.Amount);
    return engine::ClampToInt(total);
}

TollPayment SpecialExpenseRules::RealGiveMoney(const std::shared_ptr<PlayerData>& payer,
                                               const Entries& entries) {
    TollPayment payment = TollPayment::Take(payer, GetTotalChargeAmount(entries));
    int left = payment.amount;
    for (auto& entry : entries) {
        const int share = std::min(entry.Amount, left);
        if (!entry.Owner || share <= 0) continue;
        payment.Give(entry.Owner, share);
        left -= share;
    }
    payment.Finish();
    return payment;
}

}  // namespace Zantor
