#include "game/model/PlotMgr.h"

#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/save/GameSave.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerMgr.h"
#include "game/model/RolePassiveUtil.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {
namespace {

constexpr int StreetPlotCount = 3, SpecialStreetPlotCount = 4;
constexpr float Appreciation = 1.3f;

int RentAtLevel(const PlotItem& config, int level) {
    switch (level) {
        case 0:
            return config.passExpens;
        case 1:
            return config.passExpens1;
        case 2:
            return config.passExpens2;
        case 3:
            return config.passExpens3;
        case 4:
            return config.passExpens4;
        default:
            return 0;
    }
}

int CostOfLevel(const PlotItem& config, int level) {
    switch (level) {
        case 1:
            return config.upCost1;
        case 2:
            return config.upCost2;
        case 3:
            return config.upCost3;
        case 4:
            return config.upCost4;
        default:
            return 0;
    }
}

// Whether this countdown ended now.
bool CountDown(int& rounds) {
    if (rounds <= 0) return false;
    --rounds;
    return rounds == 0;
}

void ShowBuyOrUpgrade(const PlotData& plot) {
    CoroutineCaller::Instance()->Call(
        LedSequenceRunner::PropertyBuyOrUpgrade(plot.id, plot.owner, plot.level, false));
}

}  // namespace

const PlotMgr::Plots& PlotMgr::PlotDatas() const {
    static const Plots none;
    auto save = _gameControlMgr.GameSave();
    return save ? save->plotDatas : none;
}

std::shared_ptr<PlotData> PlotMgr::GetPlotData(int pos) const {
    for (auto& plot : PlotDatas())
        if (plot->id == pos) return plot;
    return nullptr;
}

int PlotMgr::GetPlotLevel(int pos) const {
    auto plot = GetPlotData(pos);
    return plot ? plot->level : 0;
}

int PlotMgr::GetPlotOwner(int pos) const {
    auto plot = GetPlotData(pos);
    return plot ? plot->owner : 0;
}

bool PlotMgr::IsStreetPlot(const std::shared_ptr<PlotData>& plot) {
    const PlotItem* config = plot ? plot->Config() : nullptr;
    if (!config) return false;
    return config->contry == SpecialStreetCountry ? plot->CanUpOrDownType() : config->type == PlotType::City;
}

int PlotMgr::GetExpectedStreetPlotCount(const std::shared_ptr<PlotData>& plot) {
    const PlotItem* config = plot ? plot->Config() : nullptr;
    return config && config->contry == SpecialStreetCountry ? SpecialStreetPlotCount : StreetPlotCount;
}

PlotMgr::Plots PlotMgr::GetCityStreetPlots(int pos) const {
    Plots street;
    auto plot = GetPlotData(pos);
    if (!IsStreetPlot(plot)) return street;
    const int country = plot->Config()->contry;
    for (auto& other : PlotDatas())
        if (IsStreetPlot(other) && other->Config()->contry == country) street.push_back(other);
    return street;
}

bool PlotMgr::IsCityStreetAllOwner(int pos, int roleId, Plots* street) const {
    const Plots plots = GetCityStreetPlots(pos);
    if (street) *street = plots;
    return roleId > 0 && static_cast<int>(plots.size()) == GetExpectedStreetPlotCount(GetPlotData(pos)) &&
           std::all_of(plots.begin(), plots.end(), [&](auto& plot) { return plot->owner == roleId; });
}

int PlotMgr::GetBuyPrice(int pos) const {
    auto plot = GetPlotData(pos);
    const PlotItem* config = plot ? plot->Config() : nullptr;
    if (!config) return 0;
    return _gameControlMgr.GameControlData()->housePriceBubbleRound >= 1 ? config->buyPrice / 2
                                                                         : config->buyPrice;
}

int PlotMgr::GetUpgradeCost(int pos) const {
    auto plot = GetPlotData(pos);
    return plot ? GetUpgradeCostByLevel(pos, plot->level + 1) : 0;
}

int PlotMgr::GetUpgradeCostByLevel(int pos, int level) const {
    auto plot = GetPlotData(pos);
    const PlotItem* config = plot ? plot->Config() : nullptr;
    return config ? CostOfLevel(*config, level) : 0;
}

int PlotMgr::GetCityPlotPassExpense(int pos, bool isZhangJia) const {
    auto plot = GetPlotData(pos);
    return plot ? GetRent(*plot, plot->level, plot->owner) : 0;
}

// The order of the factors is part of the rule: each step rounds by itself.
int PlotMgr::GetRent(const PlotData& plot, int level, int ownerRoleId) const {
    const PlotItem* config = plot.Config();
    if (!config) return 0;
    std::int64_t rent = RentAtLevel(*config, level);
    rent = engine::ClampToInt(rent * _gameControlMgr.GameControlData()->priceIndex / 100);
    if (plot.tourismSeasonRound >= 1 || plot.streetDoubleRound >= 1) rent = engine::ClampToInt(rent * 2);
    if (ownerRoleId >= 1) {
        auto owner = _gameControlMgr.PlayerMgr().GetPlayerDataByRoleId(ownerRoleId);
        if (owner && owner->plotAppreciationRound >= 1)
            rent = static_cast<std::int64_t>(std::ceil(static_cast<float>(rent) * Appreciation));
    }
    if (plot.tourismOffSeasonRound >= 1) rent /= 2;
    return engine::ClampToInt(rent);
}

int PlotMgr::GetPlotTotalExpense(int pos) const {
    auto plot = GetPlotData(pos);
    const PlotItem* config = plot ? plot->Config() : nullptr;
    if (!config) return 0;
    std::int64_t total = config->buyPrice;
    for (int level = 1; level <= plot->level; ++level) total += CostOfLevel(*config, level);
    return engine::ClampToInt(total);
}

void PlotMgr::ResetPlotData() {
    auto save = _gameControlMgr.GameSave();
    if (!save) return;
    save->plotDatas.clear();
    if (auto table = ConfigMgr::Instance()->mPlotItemList)
        for (auto& row : table->PlotItems) save->plotDatas.push_back(std::make_shared<PlotData>(row.id));
}

PlotMgr::Plots PlotMgr::BuyPlot(int roleId, int pos, bool applyRoleProgress, bool playLedEffect) {
    auto plot = GetPlotData(pos);
    if (!plot) return {};
    const bool wasWhole = IsCityStreetAllOwner(pos, roleId);
    const int previousOwner = std::exchange(plot->owner, roleId);
    plot->isRecovered = false;
    Plots street;
    const bool completes = !wasWhole && IsCityStreetAllOwner(pos, roleId, &street);

    if (playLedEffect && !completes) {
        if (previousOwner >= 1 && previousOwner != roleId)
            LedSequenceRunner::RefreshPropertyState(plot);
        else
            ShowBuyOrUpgrade(*plot);
    }
    ApplyBuyOrUpgradeRoleProgress(plot, applyRoleProgress);
    GameEventMgr::BroadcastNow(PlotInfoChange(pos));
    return completes ? street : Plots();
}

void PlotMgr::UpgradePlot(int pos, bool applyRoleProgress) {
    auto plot = GetPlotData(pos);
    if (!plot) return;
    ++plot->level;
    ShowBuyOrUpgrade(*plot);
    ApplyBuyOrUpgradeRoleProgress(plot, applyRoleProgress);
}

void PlotMgr::RecoverPlot(int pos) {
    auto plot = GetPlotData(pos);
    if (!plot) return;
    if (std::exchange(plot->owner, 0) >= 1) plot->isRecovered = true;
    LedSequenceRunner::RefreshPropertyState(plot);
    GameEventMgr::BroadcastNow(PlotInfoChange(pos));
}

void PlotMgr::ApplyBuyOrUpgradeRoleProgress(const std::shared_ptr<PlotData>& plot, bool applyRoleProgress) {
    if (plot && applyRoleProgress && plot->owner >= 1)
        ApplyBuyOrUpgradeRoleProgress(_gameControlMgr.PlayerMgr().GetPlayerDataByRoleId(plot->owner), plot);
}

void PlotMgr::ApplyBuyOrUpgradeRoleProgress(const std::shared_ptr<PlayerData>& player,
                                            const std::shared_ptr<PlotData>& plot) {
    RolePassiveUtil::TryTriggerCrazyOctopusPassive(player, plot, true, true);
}

void PlotMgr::PassRound() {
    const Plots plots = PlotDatas();  // listeners may change the game
    for (auto& plot : plots) {
        bool ended = false;
        for (int* rounds : {&plot->tourismSeasonRound, &plot->tourismOffSeasonRound, &plot->streetDoubleRound,
                            &plot->xieYeRound, &plot->teamMineRound})
            ended |= CountDown(*rounds);
        if (CountDown(plot->teamFogRound)) {
            plot->teamGuidedFogTargetRoleId = 0;
            ended = true;
        }
        if (!ended) continue;
        LedSequenceRunner::RefreshPlotRoundEffect(plot);
        GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
    }
}

void PlotMgr::RebuildPlayerPlotReferences(const Players& players) {
    for (auto& player : players) {
        if (!player) continue;
        player->plots.clear();
        if (player->roleId < 1) continue;
        for (auto& plot : PlotDatas())
            if (plot->owner == player->roleId) player->plots.push_back(plot->id);
    }
}

std::shared_ptr<PlotData> PlotMgr::MovePlayer(PlayerData& player, int square) {
    if (auto plot = GetPlotData(player.curPos)) plot->LeavePlot(player.roleId);
    player.curPos = square;
    auto plot = GetPlotData(square);
    if (plot) plot->EnterPlot(player.roleId);
    return plot;
}

void PlotMgr::RebuildPlayerRolesOnPlots(const Players& players) {
    for (auto& plot : PlotDatas()) plot->playerRoles.clear();
    for (auto& player : players) {
        if (!player || player->roleId <= 0) continue;
        if (auto plot = GetPlotData(player->curPos)) plot->EnterPlot(player->roleId);
    }
}

void PlotMgr::RecoverPlotLed() {
    LedSequenceRunner::RefreshPlotAndPropertyStates(PlotDatas());
}

}  // namespace Zantor
