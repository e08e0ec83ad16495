// What the dice may bring, and what it is worth to stop on a square.
#include <algorithm>
#include <cmath>

#include "bots/BotModel.h"
#include "bots/BotStrategySettings.h"
#include "engine/core/Lists.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"

namespace Zantor {
namespace {

using Squares = BotModel::Squares;
using Way = BotModel::Way;

// Six by six ordered throws, each equally likely. Sums made in several ways, such as 7, thus get
// their proper weight.
constexpr int DiceOutcomes = 36;

// Falls back to 7 when the card is not configured or its parameter is below 1.
int SprintSteps() {
    const CardItem* card = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::Sprint));
    return card && card->param >= 1 ? card->param : 7;
}

// Drops moves of less than one step as well as repeats, so a list filled through it can stay
// empty.
void AddDistinct(Squares& steps, int value) {
    if (value >= 1) engine::AddOnce(steps, value);
}

// The moves among which a throw of a and b lets the player choose. The frog's passive shifts only a plain
// one.
bool StepOptions(int a, int b, BotModel::DiceMode mode, int sprintAdd, const Way& way, Squares& steps) {
    using Mode = BotModel::DiceMode;
    // The result tells whether the frog's passive may shift this throw. That is only so when one
    // move is on offer and nothing stops the player within the steps tested.
    const int sum = a + b;
    // The caller passes the same list for every throw, so the old moves must go first.
    steps.clear();
    switch (mode) {
        case Mode::Inertia:
            for (const int walk : {sum, sum + 1, sum + 2}) {
                AddDistinct(steps, way.Walk(walk));
                // If the way is already stopped within the plain sum, further steps cannot be
                // chosen, and the first move remains alone.
                if (way.Stops(sum)) break;
            }
            return false;
        case Mode::Choose:
            // A throw of 2 and 2 offers 2 and 4, since the repeated 2 is dropped.
            for (const int walk : {a, b, sum}) AddDistinct(steps, way.Walk(walk));
            return false;
        case Mode::Double:
            // The doubling applies only if the plain sum is not stopped: 5 becomes 10 on a clear
            // way, otherwise the walk ends as it would for 5.
            steps.push_back(way.Walk(way.Stops(sum) ? sum : 2 * sum));
            return !way.Stops(sum);
        case Mode::Sprint:
            steps.push_back(way.Walk(sum + sprintAdd));
            return !way.Stops(sum + sprintAdd);
        default:
            steps.push_back(way.Walk(sum));
            return !way.Stops(sum);
    }
}

// One obstacle, trap or team effect on the square is enough to make it unusable for the duck's
// passive.
bool IsFreeForDuck(const PlotData& plot) {
    return !plot.isHasDilei && !plot.isHasLuZhang && !plot.isHasBanDao && !plot.isHasZhaDanMaiRu &&
           !plot.isHasZhaYaoBao && plot.bombDuckDileiOwnerRoleId < 1 && plot.teamMineRound <= 0 &&
           plot.teamFogRound <= 0 && plot.teamGuidedBombTargetRoleId < 1 &&
           plot.teamGuidedFogTargetRoleId < 1 && !plot.isHasTeamDrunkFogBomb;
}

}  // namespace

// --- Dice

BotModel::DiceMode BotModel::CurrentMode(const Player& player) {
    // The order decides when several effects run together: inertia goes before choice, choice
    // before doubling, and an added sprint comes last.
    if (player->GuanXingRound > 0) return DiceMode::Inertia;
    if (player->ChooseDistinationRound > 0) return DiceMode::Choose;
    if (player->DoubleStepRound > 0) return DiceMode::Double;
    return player->nextDiceAddStep > 0 ? DiceMode::Sprint : DiceMode::Normal;
}

// Chance per square of stopping there with a plain throw. Active dice modes and cards are left
// out, and the result is kept per role in the current state.
const BotModel::PerSquare& BotModel::LandingDistribution(const Player& player) {
    auto& known = Now().landing;
    if (const auto landing = known.find(player->roleId); landing != known.end()) return landing->second;

    PerSquare landing{};
    const bool clockwise = Clockwise(player);
    const Way way = WayFrom(player, player->curPos, clockwise);
    for (int a = 1; a <= 6; ++a)
        for (int b = 1; b <= 6; ++b)
            landing[static_cast<std::size_t>(StepFrom(player->curPos, way.Walk(a + b), clockwise))] +=
                1.0f / DiceOutcomes;
    return known[player->roleId] = landing;
}

// That nobody else buys the square first.
float BotModel::UnclaimedProbability(const Player& me, int square) {
    // Multiplies the chances that each rival misses the square, as if they moved independently.
    // Two rivals with 0.1 and 0.2 leave 0.9 * 0.8 = 0.72. Those who rest or cannot pay the price
    // do not count.
    const int price = Game().PlotMgr().GetBuyPrice(Norm(square));
    float chance = 1;
    for (auto& other : Others(me))
        if (!IsResting(other) && other->cash >= price)
            chance *= 1 - LandingDistribution(other)[static_cast<std::size_t>(Norm(square))];
    return chance;
}

// With the best of the move cards that the player keeps.
float BotModel::NextTurnHitChance(const Player& player, int from, int target, bool clockwise) {
    const int distance = ForwardDistance(from, target, clockwise);
    // The square he stands on, at distance 0, is no target.
    if (distance < 1) return 0;
    const auto keeps = [&](CardType card) { return RetainedCount(player, static_cast<int>(card)) > 0; };
    // Asked before the way is examined, so within three squares this card counts as certain even
    // if the way is stopped.
    if (distance <= 3 && keeps(CardType::DaChe)) return 1;
    const Way way = WayFrom(player, from, clockwise);
    // Past this point the target is known to be reachable, so the throws below need only match the
    // distance, apart from cards that act differently when stopped.
    if (!way.Reaches(distance)) return 0;
    if (distance == 1 && keeps(CardType::WuGui)) return 1;
    if (distance == 3 && keeps(CardType::Banana)) return 1;

    const bool inertia = keeps(CardType::GuanXing), choice = keeps(CardType::SuiXin);
    const bool twice = keeps(CardType::StepDouble), sprint = keeps(CardType::Sprint);
    const int sprintSteps = SprintSteps();
    // One counter for each way to move: plain, inertia, choice, doubling and sprint. The best one
    // is taken, not their sum, since they are alternatives for the same turn.
    std::array<int, 5> hits{};
    for (int a = 1; a <= 6; ++a)
        for (int b = 1; b <= 6; ++b) {
            const int sum = a + b;
            const bool stops = way.Stops(sum), plain = way.Walk(sum) == distance;
            hits[0] += plain;
            // On a clear way a distance of 7 is hit by the sums 5, 6 and 7, which is 4 + 5 + 6 =
            // 15 throws instead of 6.
            hits[1] += inertia && (plain || (!stops && distance > sum && distance <= sum + 2));
            hits[2] += choice && (plain || distance == a || distance == b);
            // A stop within the sum cancels the doubling, as in StepOptions, so then the plain
            // walk has to match.
            hits[3] += twice && (stops ? plain : distance == 2 * sum);
            hits[4] += sprint && distance == sum + sprintSteps;
        }
    return static_cast<float>(*std::max_element(hits.begin(), hits.end())) / DiceOutcomes;
}

// Averages the best choice of each throw over all 36. The roll can replace the player's own mode
// and direction and can leave out a block, which allows comparing a card or a removal with doing
// nothing.
float BotModel::DiceExpectation(const Player& player, const Roll& roll) {
    const DiceMode mode = roll.mode.value_or(CurrentMode(player));
    // Steps already granted for the next throw go before the configured value of the card.
    const int sprintAdd = player->nextDiceAddStep > 0 ? player->nextDiceAddStep : SprintSteps();
    const bool clockwise = roll.clockwise.value_or(Clockwise(player));
    const Way way = WayFrom(player, player->curPos, clockwise, roll.ignoredBlock);

    std::map<int, float> values;  // by steps: many throws lead to the same square
    const auto bestOf = [&](const Squares& options) {
        // Starting at minus infinity lets the least bad move win when all values are negative.
        // Starting at 0 would hide the danger. Only an empty list is worth 0.
        float best = options.empty() ? 0 : -std::numeric_limits<float>::infinity();
        for (const int steps : options) {
            auto [value, isNew] = values.try_emplace(steps, 0.0f);
            // The value is worked out only when the step count is new. Landings are costly to
            // judge, above all with the look ahead of Route.
            if (isNew) {
                const Landing landing = Land(player->curPos, steps, clockwise);
                value->second = roll.route ? Route(player, landing) : Immediate(player, landing);
            }
            best = std::max(best, value->second);
        }
        return best;
    };

    // For other roles the chance is 0, which skips the shifting below.
    const float chance = player->roleId == RoleId::JumpFrog ? PassiveChance(player) : 0;
    float sum = 0;
    Squares options, shifted;
    for (int a = 1; a <= 6; ++a)
        for (int b = 1; b <= 6; ++b) {
            const bool canShift = StepOptions(a, b, mode, sprintAdd, way, options);
            float value = bestOf(options);
            // The list holds exactly one move whenever shifting is allowed, so its front is the
            // base. From 7 the frog picks the best of 6, 7 and 8 when the passive triggers and
            // keeps the plain value otherwise.
            if (chance > 0 && canShift) {  // by one square, either way
                shifted.clear();
                for (const int shift : {-1, 0, 1}) AddDistinct(shifted, way.Walk(options.front() + shift));
                value = chance * bestOf(shifted) + (1 - chance) * value;
            }
            sum += value;
        }
    return sum / DiceOutcomes;
}

// --- Stops

float BotModel::Immediate(const Player& player, const Landing& landing, const Board& board, Cash cash) {
    // Adds up what the stop itself brings: costs first, then what can be done on the square, then
    // extras and the role's gains. Route builds on this value.
    const auto& settings = BotStrategySettings::Current();
    const int square = Norm(landing.square), role = player->roleId;
    const auto i = static_cast<std::size_t>(square);
    const PlotItem* config = Config(square);
    // A square that is not configured is rated like a ruinous one, so it is not chosen over a real
    // one.
    if (!config) return -settings.bankruptLandingPenalty;
    const PlotData& plot = *Plot(square);
    PlotMgr& plots = Game().PlotMgr();

    const float has = cash.value_or(static_cast<float>(player->cash));
    const int rentToPay = RentToPay(player, board, square);
    const float rent = static_cast<float>(rentToPay);
    const Fee fee = DuckFee(player, square);
    const float treasure = static_cast<float>(PublicTreasureCash(square));
    // Later gains and purchases are judged with the cash that is left after rent and the average
    // fee, not with what he has now.
    const float after = has - rent - fee.average;
    float value = -LossValue(player, fee.average + rent, has);
    // Solvency is tested with the highest fee, though the loss above uses the average. Treasure
    // found on the square helps to pay.
    if (has + treasure < rent + fee.max) value -= settings.bankruptLandingPenalty;

    // Cards that do not fit into the hand are worth nothing, so the free slots limit the count.
    const auto rewardCards = [&](int count) {
        return settings.rewardCardValue * static_cast<float>(std::min(FreeSlots(player), count));
    };
    // The octopus charges by building, and may raise at once what it has built.
    const auto octopus = [&](int levels, float weight) {
        if (role != RoleId::CrazyOctopus) return 0.0f;
        // The passive does not count on the special street. Elsewhere its chance is multiplied by
        // the gain of the extra levels and by the given weight.
        const float passive =
            IsSpecial(square) ? 0 : PassiveChance(player) * BaseUpgradeGain(board, square, levels) * weight;
        return ChargeValue(player, 1) + passive;
    };

    if (!IsStreet(square)) {
        switch (config->type) {
            case PlotType::RandomEvent:
                // Random events count as good for the first twelve rounds and as a small harm from
                // the thirteenth on.
                value += Game().GameControlData()->curRound < 13 ? 40 : -20;
                break;
            case PlotType::Prison:
                value -= settings.unluckyHousePenalty * (HasShield(player) ? 0.5f : 1);
                break;
            case PlotType::Lottery:
                value += GainValue(player, settings.luckyWheelCash, after);
                break;
            case PlotType::CardShop:
                if (HandCount(player) < 3) value += 40;
                break;
            default:
                break;
        }
    } else if (board.owner[i] < 1) {
        // The square counts as a purchase only if the reserve remains after costs and with the
        // treasure. Otherwise it adds nothing here.
        if (CanAfford(player, plots.GetBuyPrice(square), BuyReserveRatio(board, square, role),
                      after + treasure)) {
            // With two squares owned on the street and level 1 this is 200 + 80 + 170 = 450.
            value += static_cast<float>(100 * OwnedInStreet(board, Country(square), role) +
                                        80 * board.level[i] + 170);
            if (CompletesStreet(board, square, role)) value += 1100;
            value += SpecialPlotBonus(player, board, square, false) + octopus(1, 1);
        }
    } else if (board.owner[i] == role) {
        // A finished building still brings a card. Raising needs the full safety line to remain, a
        // stricter test than for buying. Without enough money the stop keeps a small fixed value
        // for being rent-free.
        if (board.level[i] >= PlotData::MaxLevel)
            value += 40 + rewardCards(1);
        else if (CanAfford(player, plots.GetUpgradeCost(square), 1, after + treasure))
            value += BaseUpgradeGain(board, square, 1) + SpecialPlotBonus(player, board, square, false) +
                     octopus(2, 0.5f);
        else
            value += 40;
    }

    if (treasure > 0) value += GainValue(player, treasure, after) + rewardCards(2);
    if (engine::Contains(player->treasureSquares, square)) value += settings.treasureLandingScore;
    // Each of the two hazards costs two rounds of rest, so a square with both costs four. A shield
    // wards off both.
    if (!HasShield(player))
        value -= 2 * settings.restRoundPenalty * static_cast<float>(plot.isHasDilei + plot.isHasZhaYaoBao);
    if (landing.passedStart) value += rewardCards(2);
    if (role == RoleId::JumpFrog) value += ChargeValue(player, landing.forwardSteps);
    if (role == RoleId::BombDuck) {
        // The duck gains a point of charge only where rent is really due.
        if (rentToPay >= 1) value += ChargeValue(player, 1);
        if (IsFreeForDuck(plot)) value += PassiveChance(player) * 45;
    }
    return value;
}

// Looks one turn further: at what the square makes possible on its street.
float BotModel::Route(const Player& player, const Landing& landing, const Board& board) {
    const int square = Norm(landing.square), role = player->roleId;
    float value = Immediate(player, landing, board);
    // Only street squares have a future to look at. Elsewhere the immediate value is all.
    if (!IsStreet(square)) return value;
    const float rent = static_cast<float>(RentToPay(player, board, square)),
                maxFee = DuckFee(player, square).max;
    const float treasure = static_cast<float>(PublicTreasureCash(square));
    const float cash = static_cast<float>(player->cash) - rent;
    // The next turn is planned on the worst case, with the highest duck fee taken off.
    value += NextTurnStreetChance(player, square, board, cash + treasure - maxFee);

    const int owner = board.owner[static_cast<std::size_t>(square)], country = Country(square);
    if (owner < 1) {
        const int owned = OwnedInStreet(board, country, role);
        // The first square of a street gets no extra here, and a completed street already got its
        // bonus in Immediate. What remains is a street that grows but stays unfinished.
        if (owned < 1 || CompletesStreet(board, square, role) ||
            !CanAfford(player, Game().PlotMgr().GetBuyPrice(square), BuyReserveRatio(board, square, role),
                       cash + treasure))
            return value;
        Board bought = board;
        Take(bought, square, role);
        float rents = static_cast<float>(Rent(bought, square));
        if (!IsSpecial(square)) {
            int held = 0;
            for (const int other : StreetOf(country))
                if (board.owner[static_cast<std::size_t>(other)] == role) held += Rent(board, other);
            // The rent of the squares held is spread over all he would own. With one square held
            // at 80 and a new one at 100 this gives 100 + 80 / 2 = 140.
            rents += static_cast<float>(held) / static_cast<float>(owned + 1);
        }
        // Immediate already gave 100 for each square owned, so that is taken off again. The 140
        // above becomes 560 - 100 = 460.
        value += std::max(4 * rents - 100 * static_cast<float>(owned), 0.0f);
    } else if (owner != role && player->FinanceService().HasCard(static_cast<int>(CardType::QiangMai))) {
        // The card may be played or kept, so only a bit more than half counts. A forced purchase
        // that is impossible comes back as minus infinity and must be raised to 0, or it would
        // ruin the sum.
        value += 0.55f * std::max(ForceBuyScore(player, board, square, cash - maxFee), 0.0f);
    }
    return value;
}

// Values a square reached without dice. The distance is taken clockwise, and beyond half the board
// no forward steps are credited, so the frog gets no charge. Passing the start is not counted.
float BotModel::DirectRoute(const Player& player, int square) {
    const int distance = ForwardDistance(player->curPos, square, true);
    return Route(player, {Norm(square), distance <= Count / 2 ? distance : 0, false});
}

// The chance to build on the same street in the next turn, after stopping here with so much cash left.
float BotModel::NextTurnStreetChance(const Player& player, int square, const Board& board, float cash) {
    // The square must already be brought into range, as it is used directly as an index.
    const int role = player->roleId, country = Country(square);
    const auto i = static_cast<std::size_t>(square);
    PlotMgr& plots = Game().PlotMgr();
    // Holds the cash by reference. What is spent below therefore lowers what this test finds
    // affordable afterwards.
    const auto canBuy = [&](const Board& on, int which) {
        return CanAfford(player, plots.GetBuyPrice(which), BuyReserveRatio(on, which, role), cash);
    };

    Board here = board;
    if (board.owner[i] == role) {
        const int cost = plots.GetUpgradeCost(square);
        // An upgrade he can afford is taken as done, so its cost is gone before the next purchase.
        // The level itself is not raised on the board.
        if (board.level[i] < PlotData::MaxLevel && CanAfford(player, cost, 1, cash))
            cash -= static_cast<float>(cost);
    } else {
        // Nothing can follow if the square belongs to another, cannot be bought, or already
        // completes the street.
        if (board.owner[i] >= 1 || !canBuy(board, square) || CompletesStreet(board, square, role)) return 0;
        Take(here, square, role);
        cash -= static_cast<float>(plots.GetBuyPrice(square));
    }

    // A reversal in its last round is over by then.
    const bool clockwise = player->FanZhuanRound < 2;
    float best = 0;
    for (const int next : StreetOf(country)) {
        if (next == square || here.owner[static_cast<std::size_t>(next)] >= 1 || !canBuy(here, next))
            continue;
        const float hit = NextTurnHitChance(player, square, next, clockwise);
        // Skips the costly scoring for squares that cannot be reached.
        if (hit <= 0) continue;
        Board built = here;
        Take(built, next, role);
        // The gain in street score from owning the next square too, measured against the board
        // after this turn, plus a fixed 90 for building on.
        const float gain = StreetScore(player, built, country) - StreetScore(player, here, country) + 90;
        // The gain is weighed by the chance to hit the square, by that of finding it still free,
        // and by a further 0.7. Only the best square counts, not the sum, as a single turn ends on
        // one square.
        best = std::max(best, gain * hit * 0.7f * UnclaimedProbability(player, next));
    }
    return best;
}

}  // namespace Zantor
