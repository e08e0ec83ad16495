// Squares that change hands by force.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"

namespace Zantor {

int PlayerCardService::CalculateQiangMaiPrice(int totalExpense) {
    const std::int64_t expense = std::max(0, totalExpense);
    return static_cast<int>(std::min<std::int64_t>(500, (3 * expense + 1) / 2));
}

bool PlayerCardService::TryGetCurrentQiangMaiPrice(int& price) const {
    price = 0;
    auto& control = *GameControlMgr::Instance();
    const Plot plot = control.PlotMgr().GetPlotData(_player->curPos);
    if (!plot || !plot->CanUpOrDownType() || plot->owner <= 0 || plot->owner == _player->roleId) return false;
    const auto owner = control.PlayerMgr().GetPlayerDataByRoleId(plot->owner);
    if (!owner || std::find(owner->plots.begin(), owner->plots.end(), plot->id) == owner->plots.end())
        return false;
    price = CalculateQiangMaiPrice(control.PlotMgr().GetPlotTotalExpense(plot->id));
    return true;
}

bool PlayerCardService::CanZhengShouCurrentPlot(const Plot& plot) const {
    return IsOtherNormalOwnedPlot(plot) && plot->level == 0;
}
bool PlayerCardService::IsOtherNormalOwnedPlot(const Plot& plot) const {
    const PlotItem* config = plot ? plot->Config() : nullptr;
    return config && config->type == PlotType::City && plot->owner > 0 && plot->owner != _player->roleId;
}
int PlayerCardService::GetAirDropQiangMaiOwnedStreetPlotCount(const Plot& plot) const {
    return 0;
}
PlayerCardService::Plots PlayerCardService::GetAirDropQiangMaiCandidatePlots() const {
    return {};
}
PlayerCardService::Plots PlayerCardService::GetAirdropPlots() const {
    Plots ahead = GetSixPlots();
    ahead.resize(std::min<std::size_t>(3, ahead.size()));
    return ahead;
}

// Until they have their effects, these cards are used up for nothing.
void PlayerCardService::QiangMai() {
    UseCardDone();
}
void PlayerCardService::AirDropQiangMai() {
    UseCardDone();
}
void PlayerCardService::ZhengShou() {
    UseCardDone();
}

bool PlayerCardService::TryGetPlotAtIndex(const Plots& plots, int index, Plot& plot) {
    const auto i = static_cast<std::size_t>(index);
    plot = i < plots.size() ? plots[i] : nullptr;
    return plot != nullptr;
}
void PlayerCardService::ClearSelectPlotCandidateHighlight(const Plots& plots) {}
bool PlayerCardService::TryTransferOwnedPlot(const Plot& plot, int cost, int& oldOwner,
                                             Plots& streetCompletionPlots, bool requireCash) {
    return false;
}
void PlayerCardService::SetPendingAirDropQiangMai(const Plot& plot, int cost) {}
void PlayerCardService::ClearPendingAirDropQiangMaiIfDestinationMismatch(int plotId) {}
bool PlayerCardService::TryHandlePendingAirDropQiangMaiAfterRent(int plotId, Action onComplete) {
    return false;
}

}  // namespace Zantor
