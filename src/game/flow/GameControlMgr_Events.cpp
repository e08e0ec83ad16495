// Which random event happens: by the weights of the game's phase, only what could have an effect now, and for
// each player every such event once before one comes back.
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/TreasureCardService.h"
#include "ui/panels/events/EventTargets.h"
#include "ui/panels/events/RandomEventType.h"

namespace Zantor {

using engine::LogWarning;

namespace {

using Player = GameControlMgr::Player;
using Plots = PlotMgr::Plots;

int WeightOf(const RandomEvent& event, int phase) {
    return std::max(0, phase == 0 ? event.weight : phase == 1 ? event.weight1 : event.weight2);
}

template <class Test>
bool AnyPlot(const Plots& plots, Test test) {
    return std::any_of(plots.begin(), plots.end(), [&](auto& plot) { return test(*plot); });
}

bool CanRefreshRandomCards(const Player& player) {
    if (RoleChargeUtil::GetCardsThatCanLeave(player).empty()) return false;
    const auto pool = GameUtil::GetCardPool(GetCardType::Event);
    return std::any_of(pool.begin(), pool.end(), [](auto* card) { return card->level > 0; });
}

}  // namespace

int GameControlMgr::GetWeightPhase() const {
    if (IsAfterTwoPlayersEliminated()) return 2;
    const int round = GameControlData()->curRound;
    auto config = ConfigMgr::Instance();
    if (round <= config->GetMisconfigIntValue("eventWeightRound1")) return 0;
    return round <= config->GetMisconfigIntValue("eventWeightRound2") ? 1 : 2;
}

const RandomEvent* GameControlMgr::GetRandomEvent() {
    const auto table = ConfigMgr::Instance()->mRandomEventList;
    if (!table || table->RandomEvents.empty()) {
        engine::LogError("事件配置为空");
        return nullptr;
    }
    const Player player = CurPlayerData();
    if (!player) return nullptr;
    const int phase = GetWeightPhase();
    Events events;
    for (auto& event : table->RandomEvents)
        if (GameControlData()->CanTriggerRandomEvent(&event) && WeightOf(event, phase) > 0)
            events.push_back(&event);
    events = FilterInvalidEvents(std::move(events));

    auto& met = player->occurredRandomEventIds;
    Events unseen = events;
    std::erase_if(unseen,
                  [&](auto* event) { return std::find(met.begin(), met.end(), event->id) != met.end(); });
    if (unseen.empty() && !events.empty()) {
        met.clear();  // all of them were there: the player's round of events begins again
        unseen = events;
    }
    if (unseen.empty()) {
        LogWarning("[RandomEvent] 当前没有可触发且权重大于零的事件。");
        return nullptr;
    }
    const RandomEvent* chosen = SelectEventByWeight(unseen);
    RecordRandomEventOccurrence(chosen);
    return chosen;
}

bool GameControlMgr::CanCurrentRoleCharge() const {
    return RoleChargeUtil::GetChargeLimit(CurPlayerData()) > 0;
}

GameControlMgr::Events GameControlMgr::FilterInvalidEvents(Events events) const {
    using enum RandomEventType;
    const Player player = CurPlayerData();
    const auto& players = playerMgr_->PlayerDatas();
    const auto& plots = plotMgr_->PlotDatas();
    const int role = player->roleId;
    const auto type = [](const RandomEvent& event) { return static_cast<RandomEventType>(event.id); };
    const auto remove = [&](bool impossible, std::initializer_list<RandomEventType> types) {
        if (!impossible) return;
        std::erase_if(events, [&](auto* event) {
            return std::find(types.begin(), types.end(), type(*event)) != types.end();
        });
    };
    const auto anyPlayer = [&](auto test) { return std::any_of(players.begin(), players.end(), test); };

    std::erase_if(events, [&](auto* event) {
        return type(*event) == AntiMoneyLaundering &&
               !anyPlayer([&](auto& other) { return other->cash > event->param; });
    });
    remove(player->invest == 0, {BankRebates});
    remove(player->FinanceService().GetNormalCardCount() == 0,
           {CardsToCash, LoseOneCard, GiveNearestCard, RefreshRandomCards});
    remove(!CanRefreshRandomCards(player), {RefreshRandomCards});
    remove(!AnyPlot(plots, [&](auto& plot) { return plot.owner == role; }),
           {PlotAppreciation, AllOwnPlotUp, OwnPlotStopRent, RecoverNearestPlot, TourismOffSeason,
            MiracleBuilding});
    remove(!AnyPlot(plots, [&](auto& plot) { return plot.owner == role && EventTargets::CanRise(plot); }),
           {AllOwnPlotUp, MiracleBuilding});
    remove(!AnyPlot(plots,
                    [&](auto& plot) {
                        return plot.owner > 0 && EventTargets::CanRise(plot) &&
                               playerMgr_->GetPlayerDataByRoleId(plot.owner);
                    }),
           {AllPlayersRandomPlotUp, StreetRevival, ConstructionBoom, EndgameDevelopment});
    remove(!CanCurrentRoleCharge(), {SkillCharge40Percent});
    remove(!anyPlayer([](auto& other) { return RoleChargeUtil::GetChargeLimit(other) > 0; }), {SkillSurge});
    remove(!AnyPlot(plots,
                    [](auto& plot) { return plot.owner > 0 && plot.CanUpOrDownType() && plot.level == 1; }),
           {EstateCensus});
    remove(!AnyPlot(plots, EventTargets::CanBearRoadblock), {HardToMove});
    remove(!AnyPlot(plots,
                    [&](auto& plot) {
                        return plot.id != player->curPos && EventTargets::IsSpecialDestination(plot);
                    }),
           {ForcedConsumption});
    remove(player->curMoveStep < 1, {TimeRewind});
    remove(GameControlData()->curRate == 0, {RateZero});

    remove(TreasureCardService::GetPublicTreasureCandidates().size() <= 1, {PublicTreasure});
    remove(!AnyPlot(plots, EventTargets::CanFall), {NearestPlotDown});
    const auto isCityHere = [&](auto& plot) { return EventTargets::IsCityOfStreet(plot, *player); };
    remove(!AnyPlot(plots, [&](auto& plot) { return isCityHere(plot) && plot.owner > 0; }), {TourismSeason});
    remove(!AnyPlot(plots, [&](auto& plot) { return isCityHere(plot) && plot.owner == 0; }), {GetPlot});
    remove(!CanTriggerSkyDeed(), {AllPlayersGetRandomPlot});
    remove(!HasAtLeastUnownedProperties(1), {CityCard});
    return events;
}

const RandomEvent* GameControlMgr::SelectEventByWeight(const Events& events) const {
    const int phase = GetWeightPhase();
    int total = 0;
    for (auto* event : events) total += WeightOf(*event, phase);
    int draw = engine::Random::Range(0, total);
    const RandomEvent* chosen = events.back();
    for (auto* event : events) {
        draw -= WeightOf(*event, phase);
        if (draw >= 0) continue;
        chosen = event;
        break;
    }
    if (LogRandomEventSelection)
        engine::LogInfo("选中事件: id={0}, 类型={1}, 强度={2}", chosen->id, chosen->beneficial,
                        chosen->degree);
    return chosen;
}

void GameControlMgr::RecordRandomEventOccurrence(const RandomEvent* event) {
    if (!event) return;
    if (const auto player = CurPlayerData()) player->RecordRandomEvent(event->id);
    GameControlData()->RecordNoRepeatEvent(event);
}

bool GameControlMgr::HasAtLeastUnownedProperties(int minimumCount) const {
    const auto& plots = plotMgr_->PlotDatas();
    return minimumCount < 1 ||
           std::count_if(
               plots.begin(), plots.end(), [](auto& plot) { return EventTargets::CanBeGivenAway(*plot); }) >=
               minimumCount;
}

}  // namespace Zantor
