// The adventure card: chance takes the piece to a square that can still be bought. Every draw is logged with
// all that it was made from, so that somebody who always lands on the same square can be answered.
#include <map>

#include "cards/PlayerCardService.h"
#include "engine/core/Clock.h"
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/panels/cards/UICompassParam.h"

namespace Zantor {
namespace {

using engine::Format;
using engine::LogInfo;
using Plot = PlayerCardService::Plot;
using Plots = PlayerCardService::Plots;

// The preference needs more than this many free squares: five leave the order alone, six bring it
// in.
constexpr std::size_t PreferredEmptyPlotThreshold = 5;
constexpr int PreferredEmptyPlotMinId = 1, PreferredEmptyPlotMaxId = 27;
// Both limits belong to their ranges: round 10 is still early, and squares 27 and 35 are still in
// the area. Square 27 is also the last preferred one, so the two ranges overlap there.
constexpr int LastEarlyRound = 10, EarlyAreaFirst = 27, EarlyAreaLast = 35;

// Without control data the round is 0, which counts as early in every test against LastEarlyRound.
int CurRound() {
    const auto data = GameControlMgr::Instance()->GameControlData();
    return data ? data->curRound : 0;
}

bool IsEarlyArea(int square) {
    return square >= EarlyAreaFirst && square <= EarlyAreaLast;
}

// The plot and its config row must both exist, since neither is tested. The callers here ask only
// about squares that have already passed the owner and CanUpOrDownType tests.
bool IsNormalCity(const Plot& plot) {
    const PlotItem* config = plot->Config();
    return config->type == PlotType::City && config->contry != PlotMgr::SpecialStreetCountry;
}

template <class Test>
Plots Filtered(const Plots& plots, Test test) {
    // The copy keeps the order of the input, so an index into the result means the same square
    // each time the same list is filtered.
    Plots result;
    std::copy_if(plots.begin(), plots.end(), std::back_inserter(result), test);
    return result;
}

// The squares that can still be bought, but for the one under the piece.
Plots EligiblePlots(int curPos) {
    // The null test inside IsEmptyAcquirablePlot has to come first: a board slot may be null, and
    // plot->id is read right after it.
    return Filtered(GameControlMgr::Instance()->PlotMgr().PlotDatas(), [curPos](auto& plot) {
        return PlayerCardService::IsEmptyAcquirablePlot(plot) && plot->id != curPos;
    });
}

std::string NameOf(const Plot& plot) {
    return plot->Config() ? plot->Config()->LocalizedName() : "";
}

template <class List, class Text>
std::string Joined(const List& list, const char* separator, Text text) {
    std::string joined;
    // The separator stands before each entry but the first, so an empty list gives an empty text.
    // The callback gets the element and its index, which lets the log print positions.
    for (std::size_t i = 0; i < list.size(); ++i) joined += (i > 0 ? separator : "") + text(list[i], i);
    return joined;
}

const char* TrueOrFalse(bool value) {
    return value ? "True" : "False";
}

// One use in the log: all its lines carry its number.
std::string LineStart(const std::string& drawId) {
    // The time is read at each call, so two lines of one draw may differ in it. It is useId that
    // ties them together.
    return Format("[探险卡][随机] time={0:O}; useId={1}; ", engine::Clock::LocalNow(), drawId);
}

const std::string& AdventureDiagnosticSession() {
    // Made at the first call and kept until the process ends, so a new session value in the log
    // means that the program was started again.
    static const std::string session = engine::NewGuid();
    return session;
}
// Counts the draws of all players in this process, next to the count that belongs to this player's
// service.
int _adventureSessionUseCount = 0;

}  // namespace

// --- What chance may choose from.

bool PlayerCardService::IsEmptyAcquirablePlot(const Plot& plot) {
    // Zero and negative owners both mean that nobody owns the square. A null plot is simply not
    // acquirable, so whole board lists can be filtered with this.
    return plot && plot->owner <= 0 && plot->CanUpOrDownType();
}

bool PlayerCardService::IsPreferredEmptyPlot(const Plot& plot) {
    return plot && plot->id >= PreferredEmptyPlotMinId && plot->id <= PreferredEmptyPlotMaxId;
}

// Early on, the last side of the board is too dear to be sent to.
PlayerCardService::Plots PlayerCardService::GetEarlyRoundDestinationPool(const Plots& eligiblePlots) {
    // The list must be free of nulls. The filter never empties a list that had something in it: in
    // round 10 squares 5 and 30 become 5 alone, but 30 and 33 are both kept because nothing lies
    // outside the area. The teleport uses the same rule.
    if (CurRound() > LastEarlyRound) return eligiblePlots;
    const Plots outside = Filtered(eligiblePlots, [](auto& plot) { return !IsEarlyArea(plot->id); });
    return outside.empty() ? eligiblePlots : outside;
}

// Normal cities are preferred first, and the early rule then works on that choice alone. If 30 is
// the only normal city left and 8 is free but not one, round 3 still gives 30: the early rule
// finds nothing outside its area and does not go back to 8. LogAdventureDraw repeats these steps,
// so change both together.
PlayerCardService::Plots PlayerCardService::GetAdventureCandidatePlots() const {
    const Plots eligible = EligiblePlots(_player->curPos), normal = Filtered(eligible, IsNormalCity);
    return GetEarlyRoundDestinationPool(normal.empty() ? eligible : normal);
}

// An empty result means "no preference", not "no squares". With six or more free squares it gives
// those from 1 to 27, or all the free ones if none of them lies there.
PlayerCardService::Plots PlayerCardService::GetPreferredEmptyPlotPool(const Plots& plots) {
    const Plots empty = Filtered(plots, IsEmptyAcquirablePlot);
    if (empty.size() <= PreferredEmptyPlotThreshold) return {};
    const Plots preferred = Filtered(empty, IsPreferredEmptyPlot);
    return preferred.empty() ? empty : preferred;
}

// Works in place and drops nothing: the preferred squares go to the front. std::partition does not
// keep the order within the two groups, so call it on a list whose order is already random. The
// preferred list is a copy, so moving the entries does not disturb the test.
void PlayerCardService::ApplyManyEmptyPlotPriority(Plots& plots) {
    const Plots preferred = GetPreferredEmptyPlotPool(plots);
    std::partition(plots.begin(), plots.end(), [&](auto& plot) { return engine::Contains(preferred, plot); });
}

// --- The card.

void PlayerCardService::Adventure() {
    // The draw is made and logged here at once. The move waits for the compass to close, and the
    // same id then marks the line written at that point.
    const std::string drawId = engine::NewGuid();
    const Plots candidates = GetAdventureCandidatePlots();
    const int count = static_cast<int>(candidates.size());
    // The state has to be read before the draw. Together with the state after it and the candidate
    // count, it lets the draw be followed again from the log.
    const std::string before = engine::Random::State();
    // An empty pool draws nothing and gives -1, which the log and the exit below both take as "no
    // square".
    const int index = count > 0 ? engine::Random::Range(0, count) : -1;
    // The counters go up here, so a draw from an empty pool counts as a use too. The field
    // buildGuid is filled with the versionCode of the device settings.
    LogInfo(
        "{0}stage=rng; schema=2; session={1}; sessionUse={2}; playerUse={3}; appVersion={4}; "
        "buildGuid={5}; uptimeSeconds={6:F3}; round={7}; role={8}; from={9}; candidateCount={10}; "
        "randomIndex={11}; rngBefore={12}; rngAfter={13}",
        LineStart(drawId), AdventureDiagnosticSession(), ++_adventureSessionUseCount,
        ++_adventurePlayerUseCount, engine::Device::VersionName(), engine::Device::Settings().versionCode,
        engine::Clock::RealTime(), CurRound(), _player->roleId, _player->curPos, count, index, before,
        engine::Random::State());
    // This comes before the exit, so that an empty pool also leaves its full record.
    LogAdventureDraw(drawId, candidates, index);
    // The card ends without a move, and the player is not marked as having used a move card this
    // round.
    if (index < 0) return UseCardDone();

    const Plot& target = candidates[static_cast<std::size_t>(index)];
    auto param = std::make_shared<UICompassParam>();
    param->player = _player;
    param->targetSquare = target->id;
    // The compass points at all that is free, wherever chance could really go.
    param->candidateSquares =
        GetPlotIds(Filtered(GameControlMgr::Instance()->PlotMgr().PlotDatas(), IsEmptyAcquirablePlot));
    // The capture copies the plot handle, not the reference into the local list, so it is still
    // good when the panel closes. The destination is set before the line is logged, because
    // nextPos and curMoveStep are read from the player. StartMove comes last, as it hands the turn
    // on. The draw left out the current square, so the case without a step that MoveByCard covers
    // is not needed.
    param->onClose = [this, drawId, target] {
        MarkMoveCardUsedThisRound();
        _player->MovementService().SetAdventureDestination(target->id);
        LogInfo(
            "{0}stage=apply; round={1}; role={2}; from={3}; selected={4}; actualTarget={5}; "
            "targetOwnerNow={6}; moveSteps={7}",
            LineStart(drawId), CurRound(), _player->roleId, _player->curPos, target->id, _player->nextPos,
            target->owner, _player->curMoveStep);
        StartMove();
    };
    GameUIMgr::Instance()->ShowPanel("UICompass", param);
}

// --- The log.

void PlayerCardService::LogAdventureDraw(const std::string& drawId, const Plots& candidates,
                                         int randomIndex) const {
    const Plots& board = GameControlMgr::Instance()->PlotMgr().PlotDatas();
    // The stages are worked out again from the board, since the candidates alone do not tell why a
    // square was dropped. This must run before anything changes the owners or the piece's place,
    // or the reasons would not fit the draw.
    const Plots eligible = EligiblePlots(_player->curPos), normal = Filtered(eligible, IsNormalCity);
    const Plots& pool = normal.empty() ? eligible : normal;
    // Counted before the early rule is applied, so it can be larger than zero in late rounds as
    // well.
    const auto outside =
        std::count_if(pool.begin(), pool.end(), [](auto& plot) { return !IsEarlyArea(plot->id); });
    // True when the early rule took the squares outside its area, even if there were no others to
    // remove. With none outside, the pool stays whole and this is false.
    const bool earlyRestriction = outside > 0 && CurRound() <= LastEarlyRound;
    // Built once, so the three lines below share one time.
    const std::string start = LineStart(drawId) + Format("round={0}; role={1}; from={2}", CurRound(),
                                                         _player->roleId, _player->curPos);

    // specialFallback is also True when there was no eligible square at all, so read it together
    // with eligibleCount.
    LogInfo(
        "{0}; stage=pool; boardCount={1}; eligibleCount={2}; normalCount={3}; specialFallback={4}; "
        "earlyRestriction={5}; outside27to35Count={6}; candidateCount={7}; candidates=[{8}]",
        start, board.size(), eligible.size(), normal.size(), TrueOrFalse(normal.empty()),
        TrueOrFalse(earlyRestriction), outside, candidates.size(),
        Joined(candidates, ", ",
               [](auto& plot, std::size_t i) { return Format("{0}:{1}:{2}", i, plot->id, NameOf(plot)); }));

    // The first reason that fits wins, in the order of the filters. An owned square under the
    // piece is therefore reported as current_position, not as owned.
    const auto reason = [&](const Plot& plot) {
        if (engine::Contains(candidates, plot)) return "candidate";
        if (plot->id == _player->curPos) return "current_position";
        if (plot->owner > 0) return "owned";
        if (!plot->CanUpOrDownType()) return "not_acquirable";
        if (!normal.empty() && !IsNormalCity(plot)) return "normal_city_priority";
        return earlyRestriction && IsEarlyArea(plot->id) ? "early_round_area" : "not_in_final_pool";
    };
    // The slot is the index in the board list and is printed beside the id, so a null entry can
    // still be found. Without a config row, type and country are filled with Bank and 0.
    LogInfo("{0}; stage=board; plots=[{1}]", start, Joined(board, " | ", [&](auto& plot, std::size_t slot) {
                if (!plot) return Format("slot={0}:null", slot);
                const PlotItem* config = plot->Config();
                return Format("slot={0},id={1},name={2},owner={3},type={4},country={5},reason={6}", slot,
                              plot->id, NameOf(plot), plot->owner, config ? config->type : PlotType::Bank,
                              config ? config->contry : 0, reason(plot));
            }));

    // Counts how often an id stands in the pool, as a double entry would double its chance. Ids 4,
    // 9 and 4 give "4x2"; the map puts them in ascending order.
    std::map<int, int> times;
    for (auto& plot : candidates) ++times[plot->id];
    std::string duplicates;
    for (auto [id, count] : times)
        if (count > 1) duplicates += Format("{0}{1}x{2}", duplicates.empty() ? "" : ",", id, count);
    // The test with contains keeps the lookup from adding an entry for 26. The share is printed as
    // it is counted: one entry among twelve candidates gives "1/12".
    const int berlin = times.contains(26) ? times[26] : 0;
    const bool isDrawn = randomIndex >= 0;
    // With index -1 this stays null, and the tests of isDrawn below keep it from being read.
    const Plot selected = isDrawn ? candidates[static_cast<std::size_t>(randomIndex)] : nullptr;
    LogInfo(
        "{0}; stage=draw; randomIndex={1}; selected={2}; candidateCount={3}; duplicateIds=[{4}]; "
        "berlinEntries={5}; berlinProbability={6}; result={7}",
        start, randomIndex, isDrawn ? Format("{0}:{1}", selected->id, NameOf(selected)) : "none",
        candidates.size(), duplicates, berlin,
        isDrawn ? Format("{0}/{1}", berlin, candidates.size()) : "not_applicable",
        isDrawn ? "selected" : "empty_pool");
}

}  // namespace Zantor
