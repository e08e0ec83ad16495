#include "ui/panels/property/SpecialExpenseRules.h"

#include <algorithm>
#include <map>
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

Plots WithoutMissing(Plots plots) {
    std::erase(plots, nullptr);
    return plots;
}

Plots GetDisplayPlots(const UISpecialExpenseParam& param) {
    Plots plots = WithoutMissing(param.SpecialPlots);
    if (!plots.empty()) return plots;
    plots = GameControlMgr::Instance()->PlotMgr().PlotDatas();
    std::erase_if(plots,
                  [](auto& plot) { return !plot || !PlayerMovementService::IsSpecialStreetPlot(plot); });
    std::ranges::sort(plots, {}, [](auto& plot) { return plot->id; });
    return plots;
}

// What an owner gets is spread over his squares by their rents and rounded down; the last one on the way
// takes the rest.
using Charges = std::map<int, SpecialPlotExpenseEntry>;  // by square
void Spread(const SpecialExpenseReceiver& receiver, const Plots& displayPlots, Charges& charges) {
    Plots plots = WithoutMissing(receiver.Plots);
    std::ranges::sort(plots, {}, [&](auto& plot) { return std::ranges::find(displayPlots, plot); });
    const float rents = std::accumulate(plots.begin(), plots.end(), 0.0f, [](float sum, auto& plot) {
        return sum + static_cast<float>(RentOf(*plot));
    });
    int left = receiver.Count;
    for (auto& plot : plots) {
        int share = left;
        if (plot != plots.back()) {
            const float part = rents > 0 ? static_cast<float>(RentOf(*plot)) / rents : 0;
            share = std::clamp(static_cast<int>(part * static_cast<float>(receiver.Count)), 0, left);
        }
        left -= share;
        charges[plot->id] = {plot, receiver.GetRole, share, "",
                             PlayerMovementService::IsOwnerUnableToCollectRent(receiver.GetRole)};
    }
}

bool WasDue(const TollPayment& payment) {
    return payment.amount > 0 || payment.goBroke;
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
    const Plots plots = GetDisplayPlots(param);
    Charges charges;
    for (auto& receiver : param.Receivers)
        if (receiver.GetRole && receiver.Count > 0) Spread(receiver, plots, charges);

    Entries entries;
    for (auto& plot : plots) {
        SpecialPlotExpenseEntry entry = charges[plot->id];
        const bool isDue = entry.NeedCharge();
        if (!isDue) {
            entry.Plot = plot;
            entry.Owner = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(plot->owner);
            entry.OwnerUnableToCollectRent = PlayerMovementService::IsOwnerUnableToCollectRent(entry.Owner);
        }
        if (!isDue || entry.OwnerUnableToCollectRent)
            entry.NoChargeReason = GetNoChargeReason(plot, entry.Owner, param.GiveRole);
        else if (param.FreePassActive)
            entry.NoChargeReason = Localization::GetText("UISpecialExpense.extra01");
        if (!entry.NoChargeReason.empty()) entry.Amount = 0;
        entries.push_back(std::move(entry));
    }
    std::ranges::sort(entries, {}, [&](auto& entry) {
        return PlayerMovementService::GetClockwiseDistance(param.GiveRole->curPos, entry.Plot->id);
    });
    return entries;
}

int SpecialExpenseRules::GetTotalChargeAmount(const Entries& entries) {
    std::int64_t total = 0;
    for (auto& entry : entries) total += std::max(0, entry.Amount);
    return engine::ClampToInt(total);
}

TollPayment SpecialExpenseRules::RealGiveMoney(const std::shared_ptr<PlayerData>& payer,
                                               const Entries& entries) {
    const int total = GetTotalChargeAmount(entries);
    if (total == 0) return {payer};
    TollPayment payment = TollPayment::Take(payer, total);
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

void SpecialExpenseRules::TellOpener(const UISpecialExpenseParam& param, const TollPayment& payment) {
    if (!WasDue(payment)) return;
    if (param.OnPaySuccessWithAmount) param.OnPaySuccessWithAmount(payment.amount);
    if (param.OnPaySuccess) param.OnPaySuccess();
}

void SpecialExpenseRules::Close(const UISpecialExpenseParam& param, const TollPayment& payment) {
    payment.GoOn(param.OnClose, WasDue(payment) ? param.OnPaySuccessWithAmountAndContinue : nullptr,
                 param.OnGoBroke);
}

// --- Nothing in the game calls this.

SpecialExpenseRules::Entries SpecialExpenseRules::BuildExpenseEntries(const UISpecialExpenseParam& param) {
    Entries entries;
    for (auto& receiver : param.Receivers)
        for (auto& plot : WithoutMissing(receiver.Plots))
            entries.push_back({plot, receiver.GetRole, RentOf(*plot)});
    std::ranges::sort(entries, {}, [](auto& entry) { return entry.Plot->id; });
    return entries;
}

}  // namespace Zantor
