// Events about squares. Who gets or loses one is settled here; levels change in the panel that shows it.
#include <algorithm>

#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "game/model/TreasureCardService.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/EventEffect.h"
#include "ui/panels/events/EventTargets.h"
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor {

using engine::LogInfo;
using engine::Random;

namespace {

constexpr int TourismRounds = 3, LandmarkLevel = 2, MiracleLevels = 2;

PlotMgr& Board() {
    return GameControlMgr::Instance()->PlotMgr();
}

// "3:level1,7:level0"
std::string Levels(const EventEffect::Plots& plots) {
    std::string text;
    for (auto& plot : plots)
        text += engine::Format("{0}{1}:level{2}", text.empty() ? "" : ",", plot->id, plot->level);
    return text;
}

}  // namespace

// --- Which squares, and who is near

EventEffect::Plots EventEffect::PlotsWhere(const std::function<bool(const PlotData&)>& test) const {
    Plots found;
    for (auto& plot : Board().PlotDatas())
        if (test(*plot)) found.push_back(plot);
    return found;
}

EventEffect::Plots EventEffect::UpgradablePlotsOf(const Player& owner) const {
    return PlotsWhere([&](auto& plot) { return plot.owner == owner->roleId && EventTargets::CanRise(plot); });
}

// Of two that are as near, the first in the order of the board.
EventEffect::Plot EventEffect::GetNearestPlot(const Plots& plots) const {
    const auto nearest = std::ranges::min_element(
        plots, {}, [this](auto& plot) { return Ring::ShortestDistance(plot->id, player->curPos); });
    return nearest == plots.end() ? nullptr : *nearest;
}

EventEffect::Player EventEffect::GetNearestPlayer() const {
    Players others = players;
    std::erase(others, player);
    const auto nearest = std::ranges::min_element(
        others, {}, [this](auto& other) { return Ring::ShortestDistance(other->curPos, player->curPos); });
    return nearest == others.end() ? nullptr : *nearest;
}

// --- Squares for nothing

EventEffect::Plots EventEffect::GivePlot(const Player& receiver, const Plot& plot, bool playLedEffect) {
    receiver->FinanceService().BuyPlot(plot->id);
    const Plots street = Board().BuyPlot(receiver->roleId, plot->id, false, playLedEffect);
    for (auto& each : street) engine::AddOnce(completedStreets, each);
    return street;
}

void EventEffect::GiveRandomCurrentStreetPlot() {
    const Plots free = PlotsWhere(
        [this](auto& plot) { return plot.owner == 0 && EventTargets::IsCityOfStreet(plot, *player); });
    if (free.empty()) return LogInfo("当前街区没有无主地块");
    const Plot plot = Random::AnyOf(free);
    LogInfo("{0} 获得随机地块 {1}", player->RoleConfig()->LocalizedName(), plot->Config()->LocalizedName());
    if (const Plots street = GivePlot(player, plot, true); !street.empty())
        completionLights.push_back(
            CoroutineCaller::Instance()->Call(LedSequenceRunner::PropertyStreetTerritory(
                player->roleId, LedSequenceRunner::GetPlotSquares(street))));
    ShowPlotResult(plot, UIPlotChangeType::Obtain, "text12");
}

EventEffect::Plot EventEffect::GiveRandomNoOwnerPlot(const Player& receiver) {
    const Plots free = PlotsWhere(EventTargets::CanBeGivenAway);
    if (free.empty()) {
        LogInfo("没有可获得的无主地块");
        return nullptr;
    }
    const Plot plot = Random::AnyOf(free);
    GivePlot(receiver, plot, false);
    LogInfo("{0} 获得随机无主地块 {1}", receiver->LogName(), plot->Config()->LocalizedName());
    return plot;
}

void EventEffect::AllPlayersGetRandomPlot() {
    for (auto& each : players)
        if (const Plot plot = GiveRandomNoOwnerPlot(each)) targetPlots.push_back(plot);
    ShowPlotResults(targetPlots, UIPlotChangeType::AllGetPlot, "text04");
}

void EventEffect::CityCard() {
    const Plot plot = GiveRandomNoOwnerPlot(player);
    if (!plot) return;
    targetPlots = {plot};
    ShowPlotResults(targetPlots, UIPlotChangeType::Up, "text06", std::max(0, LandmarkLevel - plot->level));
}

// --- Squares that rise

void EventEffect::AllOwnPlotUp() {
    Plots own = UpgradablePlotsOf(player);
    while (!own.empty() && targetPlots.size() < 2) {
        targetPlots.push_back(Random::AnyOf(own));
        std::erase(own, targetPlots.back());
    }
    ShowPlotResults(targetPlots, UIPlotChangeType::Up, "text01");
}

void EventEffect::MiracleBuilding() {
    Plots own = UpgradablePlotsOf(player);
    std::erase_if(own, [](auto& plot) { return plot->level + MiracleLevels > PlotData::MaxLevel; });
    if (!own.empty()) targetPlots = {Random::AnyOf(own)};
    LogInfo("[奇迹建筑] 候选={0}，选中={1}，连升2级", Levels(own),
            own.empty() ? "无" : std::to_string(targetPlots[0]->id));
    ShowPlotResults(targetPlots, UIPlotChangeType::Up, "text08", MiracleLevels);
}

void EventEffect::AllPlayersRandomPlotUp() {
    for (auto& each : players)
        if (const Plots own = UpgradablePlotsOf(each); !own.empty())
            targetPlots.push_back(Random::AnyOf(own));
    ShowPlotResults(targetPlots, UIPlotChangeType::Up, "text05");
}

void EventEffect::ConstructionBoom() {
    for (auto& each : players) {
        Plots own = UpgradablePlotsOf(each);
        if (own.empty()) continue;
        const int lowest = (*std::ranges::min_element(own, {}, &PlotData::level))->level;
        std::erase_if(own, [&](auto& plot) { return plot->level > lowest; });
        targetPlots.push_back(Random::AnyOf(own));
    }
    ShowPlotResults(targetPlots, UIPlotChangeType::Up, "text10", MiracleLevels);
}

void EventEffect::StreetRevival() {
    const auto canRevive = [](const PlotData& plot) {
        return plot.owner > 0 && EventTargets::CanRise(plot) && plot.Config()->type == PlotType::City &&
               plot.Config()->contry > 0;
    };
    const Plots all = PlotsWhere(canRevive);
    if (all.empty()) return;
    targetPlots = Board().GetCityStreetPlots(Random::AnyOf(all)->id);
    std::erase_if(targetPlots, [&](auto& plot) { return !canRevive(*plot); });
    ShowPlotResults(targetPlots, UIPlotChangeType::Up, "text07");
}

// Without a panel: the board alone shows it.
void EventEffect::PreparePlotUpgradesWithoutPanel(const Plots& plots) {
    targetPlots = plots;
    if (plots.empty()) return;
    results.push_back([plots](const Action& onClose) {
        Plots raised;
        for (auto& plot : plots) {
            if (plot->owner < 1 || !EventTargets::CanRise(*plot)) continue;
            ++plot->level;
            GameEventMgr::BroadcastNow(PlotInfoChange(plot->id));
            raised.push_back(plot);
        }
        if (!raised.empty()) {
            GameSaveMgr::TrySaveGameData();
            LedSequenceRunner::RefreshPropertyStates(raised);
        }
        onClose();
    });
}

// --- Other changes

void EventEffect::NearestPlotDown() {
    if (const Plot plot = GetNearestPlot(PlotsWhere(EventTargets::CanFall)))
        ShowPlotResult(plot, UIPlotChangeType::Down, "text13");
}

void EventEffect::RecoverNearestPlot() {
    const Plot plot = GetNearestPlot(PlotsWhere([this](auto& each) { return each.owner == player->roleId; }));
    if (!plot) return;
    std::erase(player->plots, plot->id);
    Board().RecoverPlot(plot->id);
    LogInfo("{0}被回收了", plot->Config()->LocalizedName());
    ShowPlotResult(plot, UIPlotChangeType::Recover, "text14");
}

void EventEffect::TourismSeason() {
    const Plots cities = PlotsWhere(
        [this](auto& plot) { return plot.owner > 0 && EventTargets::IsCityOfStreet(plot, *player); });
    for (auto& plot : cities) plot->tourismSeasonRound = TourismRounds;
    CoroutineCaller::Instance()->Call(LedSequenceRunner::TourismSeasonUse(cities));
}

void EventEffect::TourismOffSeason() {
    const Plots own = PlotsWhere([this](auto& plot) { return plot.owner == player->roleId; });
    for (auto& plot : own) plot->tourismOffSeasonRound = TourismRounds;
    CoroutineCaller::Instance()->Call(LedSequenceRunner::TourismOffSeasonUse(own));
}

void EventEffect::PublicTreasure() {
    targetPlots = TreasureCardService::PlacePublicTreasures();
    if (targetPlots.empty()) return;
    const auto param = NewPlotChange(targetPlots, UIPlotChangeType::Obtain, event.LocalizedDesc());
    param->isPositiveEvent = true;
    param->playLevelLedEffect = param->refreshLevelLedWhenEffectDisabled = false;
}

// --- What "UIPlotChange" shows of it

std::shared_ptr<UIPlotChangeParam> EventEffect::NewPlotChange(const Plots& plots, UIPlotChangeType type,
                                                              const std::string& tips) {
    auto param = std::make_shared<UIPlotChangeParam>();
    param->plots = plots;
    param->changeType = type;
    param->tips = tips;
    param->applyBuyOrUpgradeRoleProgress = false;
    results.push_back([param](Action onClose) {
        param->onClose = std::move(onClose);
        UIPanelMgr::ShowPlotsChangePanel(param);
    });
    return param;
}

void EventEffect::ShowPlotResult(const Plot& plot, UIPlotChangeType type, const char* tips) {
    NewPlotChange({plot}, type, Localization::GetText(std::string("UIEventGenerate.") + tips))
        ->isPositiveEvent = event.beneficial != RandomEventBenefit::Negative;
}

void EventEffect::ShowPlotResults(const Plots& plots, UIPlotChangeType type, const char* tips,
                                  std::optional<int> levels) {
    if (plots.empty()) return;
    using Id = RandomEventType;
    const auto is = [this](std::initializer_list<Id> types) {
        return std::ranges::find(types, Type()) != types.end();
    };
    const auto param =
        NewPlotChange(plots, type, Localization::GetText(std::string("UIEventGenerate.") + tips));
    param->isPositiveEvent = event.beneficial != RandomEventBenefit::Negative;
    param->showOwnerAvatar = param->playStreetUpgradeLedEffect = is({Id::StreetRevival});
    param->fastSequentialReveal = is({Id::AllPlayersGetRandomPlot, Id::AllPlayersRandomPlotUp});
    param->upgradeLevelsTogether = is({Id::MiracleBuilding, Id::ConstructionBoom});
    param->sequentialUpgradeReveal = !param->playStreetUpgradeLedEffect;
    param->hasLevelChangeOverride = levels.has_value();
    param->levelChangeOverride = levels.value_or(0);
}

void EventEffect::ShowStreetCompletionUpgrade() {
    const auto param = NewPlotChange(completedStreets, UIPlotChangeType::Up,
                                     Localization::GetText("UIEventGenerate.text15"));
    param->playLevelLedEffect = param->refreshLevelLedWhenEffectDisabled = false;
    param->playStreetCompletionLedEffect = true;
    param->streetCompletionLedCoroutines = completionLights;
}

}  // namespace Zantor
