// The board as it stands, its streets, the players, and how far a piece gets.
#include <algorithm>
#include <limits>

#include "bots/BotModel.h"
#include "engine/core/Clock.h"
#include "engine/core/Lists.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/Singleton.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"

namespace Zantor {
namespace {

// Wrapping comes before the cast, since a negative square would turn into a huge index.
std::size_t Index(int square) {
    return static_cast<std::size_t>(BotModel::Norm(square));
}

}  // namespace

// --- The snapshot

BotModel::Snapshot::Snapshot() : frame(engine::Clock::Frame()) {
    for (auto& plot : Game().PlotMgr().PlotDatas()) {
        // Empty entries and ids off the board are skipped; the lines below keep the first plot
        // when an id occurs twice.
        if (!plot || plot->id < 0 || plot->id >= Count) continue;
        const auto i = static_cast<std::size_t>(plot->id);
        if (plots[i]) continue;
        plots[i] = plot;
        configs[i] = plot->Config();
        isStreet[i] = PlotMgr::IsStreetPlot(plot);
        // Owner and level are copied, while plots shares the live object. After a change in the
        // same frame, Plot may therefore already show what Current does not.
        board.owner[i] = plot->owner;
        board.level[i] = plot->level;
    }
    // A second pass in square order keeps each street's squares ascending, whatever order the
    // plots came in.
    for (int square = 0; square < Count; ++square) {
        const auto i = static_cast<std::size_t>(square);
        if (!isStreet[i]) continue;
        const int country = configs[i]->contry;
        streets[country].push_back(square);
        if (country != PlotMgr::SpecialStreetCountry) engine::AddOnce(normalCountries, country);
    }
}

BotModel::Snapshot& BotModel::Now() {
    using Shared = Singleton<Snapshot>;
    // The first call in a new frame throws away the old snapshot, and the next line builds a fresh
    // one.
    if (Shared::Instance().frame != engine::Clock::Frame()) Shared::DestroyInstance();
    return Shared::Instance();
}

void BotModel::Invalidate() {
    // The values cached in the snapshot, such as safety and traffic, go with it; the next access
    // builds all anew.
    Singleton<Snapshot>::DestroyInstance();
}

const BotModel::Board& BotModel::Current() {
    return Now().board;
}

GameControlMgr& BotModel::Game() {
    return *GameControlMgr::Instance();
}

// --- Squares and streets

const std::shared_ptr<PlotData>& BotModel::Plot(int square) {
    return Now().plots[Index(square)];
}
const PlotItem* BotModel::Config(int square) {
    return Now().configs[Index(square)];
}
bool BotModel::IsStreet(int square) {
    return Now().isStreet[Index(square)];
}
int BotModel::Country(int square) {
    const PlotItem* config = Config(square);
    // A square without a config gives 0, which CompletesStreet treats as no street.
    return config ? config->contry : 0;
}
bool BotModel::IsSpecial(int square) {
    return IsStreet(square) && Country(square) == PlotMgr::SpecialStreetCountry;
}

const BotModel::Squares& BotModel::StreetOf(int country) {
    // Callers get a reference, so the empty answer has to outlive the call.
    static const Squares none;
    const auto& streets = Now().streets;
    const auto street = streets.find(country);
    return street == streets.end() ? none : street->second;
}

const BotModel::Squares& BotModel::NormalCountries() {
    return Now().normalCountries;
}

// The squares of the street come from the snapshot but the owners from the given board, so a board
// that a bot has altered works too.
int BotModel::OwnedInStreet(const Board& board, int country, int roleId) {
    const Squares& street = StreetOf(country);
    return static_cast<int>(std::count_if(street.begin(), street.end(),
                                          [&](int square) { return board.owner[Index(square)] == roleId; }));
}

bool BotModel::CompletesStreet(const Board& board, int square, int roleId) {
    const int country = Country(square);
    if (country == 0 || country == PlotMgr::SpecialStreetCountry) return false;
    const Squares& street = StreetOf(country);
    // A street with fewer squares than expected can't be completed, even if he owns all that are
    // there.
    return static_cast<int>(street.size()) >= PlotMgr::GetExpectedStreetPlotCount(Plot(square)) &&
           std::all_of(street.begin(), street.end(), [&](int other) {
               // The square itself counts as his already, so this can be asked before he takes it.
               return other == Norm(square) || board.owner[Index(other)] == roleId;
           });
}

// Changes only the board passed in. On completion the taken square rises along with the others,
// each by one level and no higher than MaxLevel. Taking a square again in a street that is already
// full would raise it once more.
void BotModel::Take(Board& board, int square, int roleId) {
    const bool completes = CompletesStreet(board, square, roleId);
    board.owner[Index(square)] = roleId;
    if (!completes) return;
    for (const int other : StreetOf(Country(square))) {
        int& level = board.level[Index(other)];
        level = std::min(level + 1, PlotData::MaxLevel);
    }
}

// --- Ways

bool BotModel::Blocks(const Player& mover, int square) {
    const auto& plot = Plot(square);
    // A missing plot has no obstacle of its own, but the pet barrier is still asked, and that
    // answer may depend on who moves.
    return (plot && (plot->isHasLuZhang || plot->isHasBanDao || plot->isHasZhaYaoBao)) ||
           PetBarrierService::GetBlockingOwner(mover, Norm(square));
}

// A block four steps ahead gives {4}: Walk(6) is 4, and Reaches(5) is false. The starting square
// is tested last, after a full round. ignoredBlock is compared as it is, so it must already be a
// square on the board; -1 matches none.
BotModel::Way BotModel::WayFrom(const Player& mover, int from, bool clockwise, int ignoredBlock) {
    for (int steps = 1; steps <= Count; ++steps) {
        const int square = StepFrom(from, steps, clockwise);
        if (square != ignoredBlock && Blocks(mover, square)) return {steps};
    }
    return {std::numeric_limits<int>::max()};
}

// --- Players

bool BotModel::Clockwise(const Player& player) {
    return player->FanZhuanRound < 1;
}
bool BotModel::IsResting(const Player& player) {
    return player->TotalRestRound(true) > 0;
}
bool BotModel::HasShield(const Player& player) {
    return player && player->BaoHuZhaoRound > 0;
}

int BotModel::HandCount(const Player& player) {
    return player->FinanceService().GetNormalCardCount();
}

int BotModel::FreeSlots(const Player& player) {
    // A limit of 0 or less in the config still counts as one slot.
    const int limit = std::max(1, ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount"));
    // A hand above the limit has no free slots rather than a negative number: limit 5 and 6 cards
    // give 0.
    return std::max(0, limit - HandCount(player));
}

int BotModel::RetainedCount(const Player& player, int cardId) {
    // The comparison counts as 1 for the card that a living Planning has spent: of two copies one
    // is left, and of none still 0.
    return std::max(0, player->FinanceService().GetCardCount(cardId) - (cardId == PlanningConsumedCard));
}

BotModel::Players BotModel::Others(const Player& me) {
    // A copy of the list, so that the erasing below leaves the game's own list alone; the players
    // in it are shared.
    Players others = Game().PlayerMgr().PlayerDatas();
    std::erase_if(others, [&](auto& player) { return !player || player == me || player->roleId < 1; });
    return others;
}

BotModel::Player BotModel::ByRole(int roleId) {
    // Owner 0, as on a square without a plot, thus gives no player.
    return roleId < 1 ? nullptr : Game().PlayerMgr().GetPlayerDataByRoleId(roleId);
}

}  // namespace Zantor
