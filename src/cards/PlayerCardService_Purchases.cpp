// Squares that change hands by force.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIQiangMaiAnimParam.h"
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor {
namespace {

constexpr std::size_t AirDropQiangMaiCandidateCount = 3;

// The square changes hands, and only then its street, if it is whole now, shows whose it is.
engine::Routine ShowForcedPurchase(int square, int seller, int buyer, int level,
                                   LedSequenceRunner::Squares street) {
    co_await LedSequenceRunner::QiangMaiUseCard(square, seller, buyer, level);
    if (!street.empty()) co_await LedSequenceRunner::PropertyStreetTerritory(buyer, street);
}

}  // namespace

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

// --- One for all three: the square changes hands, and keeps its level.

bool PlayerCardService::TryTransferOwnedPlot(const Plot& plot, int cost, PlayerPtr& oldOwner,
                                             Plots& streetCompletionPlots) {
    oldOwner = nullptr;
    streetCompletionPlots.clear();
    if (!plot || plot->owner < 1 || plot->owner == _player->roleId || _player->cash < cost) return false;
    auto& control = *GameControlMgr::Instance();
    oldOwner = control.PlayerMgr().GetPlayerDataByRoleId(plot->owner);
    if (!oldOwner) return false;
    std::erase(oldOwner->plots, plot->id);
    _player->FinanceService().BuyPlot(plot->id);
    streetCompletionPlots = control.PlotMgr().BuyPlot(_player->roleId, plot->id, true);
    if (cost > 0) {
        _player->FinanceService().UpdateCash(-cost);
        oldOwner->FinanceService().UpdateCash(cost);
    }
    RoleChargeUtil::AddBuyOrUpgradeCharge(_player);
    GameSaveMgr::TrySaveGameData();
    return true;
}

// --- The square he stands on, for money.

void PlayerCardService::QiangMai() {
    const Plot plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(_player->curPos);
    int price = 0;
    PlayerPtr seller;
    Plots street;
    if (!TryGetCurrentQiangMaiPrice(price)) return UseCardDone();
    const int level = plot->level;
    if (!TryTransferOwnedPlot(plot, price, seller, street)) return UseCardDone();
    RoleChargeUtil::AddForcedPurchaseCharge(_player, seller);
    engine::LogInfo("[强买卡] {0}花费{1}，强买{2}的{3}，等级{4}", _player->LogName(), price,
                    seller->LogName(), plot->Config()->LocalizedName(), level);
    const auto lights = CoroutineCaller::Instance()->Call(
        ShowForcedPurchase(plot->id, seller->roleId, _player->roleId, level, GetPlotIds(street)));
    auto param = std::make_shared<UIQiangMaiAnimParam>();
    param->onClose = [this, street, lights] {
        ShowStreetCompletionUpgradePanel(street, [this] { UseCardDone(); }, lights);
    };
    GameUIMgr::Instance()->ShowPanel("UIQiangMaiAnim", param);
}

// --- The same for nothing, while there is no house on it.

void PlayerCardService::ZhengShou() {
    const Plot plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(_player->curPos);
    PlayerPtr owner;
    Plots street;
    if (!CanZhengShouCurrentPlot(plot) || !TryTransferOwnedPlot(plot, 0, owner, street)) return UseCardDone();
    ShowStreetCompletionUpgradePanel(street, [this] { UseCardDone(); });
}

// --- The piece goes to somebody's square, pays the rent, and then the square is his. Preferred are streets
// of which he owns the most.

PlayerCardService::Plots PlayerCardService::GetAirdropPlots() const {
    Plots ahead = GetSixPlots();
    ahead.resize(std::min<std::size_t>(3, ahead.size()));
    return ahead;
}

int PlayerCardService::GetAirDropQiangMaiOwnedStreetPlotCount(const Plot& plot) const {
    if (!plot) return 0;
    const Plots street = GameControlMgr::Instance()->PlotMgr().GetCityStreetPlots(plot->id);
    return static_cast<int>(std::count_if(street.begin(), street.end(),
                                          [this](auto& other) { return other->owner == _player->roleId; }));
}

PlayerCardService::Plots PlayerCardService::GetAirDropQiangMaiCandidatePlots() const {
    std::vector<std::tuple<int, int, int, Plot>> ranked;
    for (auto& plot : GameControlMgr::Instance()->PlotMgr().PlotDatas())
        if (IsOtherNormalOwnedPlot(plot))
            ranked.emplace_back(-GetAirDropQiangMaiOwnedStreetPlotCount(plot), plot->level, plot->id, plot);
    std::sort(ranked.begin(), ranked.end());
    ranked.resize(std::min(ranked.size(), AirDropQiangMaiCandidateCount));
    Plots plots;
    for (auto& candidate : ranked) plots.push_back(std::get<Plot>(candidate));
    return plots;
}

void PlayerCardService::AirDropQiangMai() {
    const Plots plots = GetAirDropQiangMaiCandidatePlots();
    if (plots.empty()) return UseCardDone();
    const auto param = MakeDestinationChoice(CardType::AirDropQiangMai, plots);
    param->currentPlotId = -1;  // the best first, not the nearest
    param->switchSelected = [plots](int index) {
        Plot plot;
        if (TryGetPlotAtIndex(plots, index, plot))
            LedSequenceRunner::SetSelectPlotCandidateState(GetPlotIds(plots), plot->id);
    };
    const auto confirmed = std::make_shared<bool>(false);
    param->onClose = [plots, confirmed] {
        if (!*confirmed) ClearSelectPlotCandidateHighlight(plots);
    };
    param->conformSelected = [this, plots, confirmed](int index) {
        Plot plot;
        if (!TryGetPlotAtIndex(plots, index, plot)) return UseCardDone();
        *confirmed = true;
        ClearSelectPlotCandidateHighlight(plots);
        _pendingAirDropQiangMaiPlotId = plot->id;
        MoveByCard(plot->id);
        StartMove();
    };
    GameUIMgr::Instance()->ShowPanel("UISelectPlot", param);
}

void PlayerCardService::ClearPendingAirDropQiangMaiIfDestinationMismatch(int plotId) {
    if (_pendingAirDropQiangMaiPlotId != plotId) _pendingAirDropQiangMaiPlotId = -1;
}

bool PlayerCardService::TryHandlePendingAirDropQiangMaiAfterRent(int plotId, Action onComplete) {
    const int pending = std::exchange(_pendingAirDropQiangMaiPlotId, -1);
    if (pending < 0 || pending != plotId) return false;
    PlayerPtr owner;
    Plots street;
    if (TryTransferOwnedPlot(GameControlMgr::Instance()->PlotMgr().GetPlotData(plotId), 0, owner, street)) {
        RoleChargeUtil::AddForcedPurchaseCharge(_player, owner);
        engine::LogInfo("[随心强买] 地块{0}过户：角色{1} → 角色{2}", plotId, owner->roleId, _player->roleId);
    }
    ShowStreetCompletionUpgradePanel(street, std::move(onComplete));
    return true;
}

// --- Lists of squares to choose from.

bool PlayerCardService::TryGetPlotAtIndex(const Plots& plots, int index, Plot& plot) {
    const auto i = static_cast<std::size_t>(index);
    plot = i < plots.size() ? plots[i] : nullptr;
    return plot != nullptr;
}

void PlayerCardService::ClearSelectPlotCandidateHighlight(const Plots& plots) {
    LedSequenceRunner::StopSelectPlotCandidateBlink(false);
    LedSequenceRunner::RefreshPlotAndPropertyStates(plots);
}

}  // namespace Zantor
