// What landing costs, what a player should keep for it, and what money and charge are worth to him.
#include <algorithm>
#include <cmath>

#include "bots/BotModel.h"
#include "bots/BotStrategySettings.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Lists.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {
namespace {

// Stands in for the payer's own percentage when that is below 1, so a running misfortune raises
// the rent even if no rate was set.
constexpr int DefaultMisfortunePercent = 30;

// Bots reckon without the unit that the toll is rounded up to.
std::int64_t WithMisfortune(const PlayerData& payer, std::int64_t amount) {
    if (amount < 1 || payer.misfortuneRemainRound < 1) return amount;
    const std::int64_t percent = payer.misfortuneTollIncreasePercent;
    // The multiplication comes before the division, in 64 bits, so a large amount cannot overflow
    // on the way. Fractions are dropped: 155 at 30 percent is 155 * 130 / 100 = 201.
    return engine::ClampToInt(amount * (100 + (percent < 1 ? DefaultMisfortunePercent : percent)) / 100);
}

// Lets a caller value a step as if the player already had other cash, for example after paying
// rent. Without such an amount his real cash counts.
float CashOr(BotModel::Cash cash, const BotModel::Player& player) {
    return cash.value_or(static_cast<float>(player->cash));
}

// What a complete charge is worth by role. ChargeValue spreads it over the charge limit to get the
// price of one point.
float FullChargeValue(int roleId) {
    switch (roleId) {
        case RoleId::JumpFrog:
            return 300;
        case RoleId::BombDuck:
            return 260;
        case RoleId::CrazyOctopus:
            return 320;
        default:
            return 450;
    }
}

}  // namespace

// --- Rent and fees

int BotModel::Rent(const Board& board, int square) {
    // Reads owner and level from the given board, not from the plot, so rents can be asked for
    // boards that are only imagined. The level is clamped and a negative rent becomes 0.
    const auto& plot = Plot(square);
    if (!plot) return 0;
    const auto i = static_cast<std::size_t>(Norm(square));
    return std::max(0, Game().PlotMgr().GetRent(*plot, std::clamp(board.level[i], 0, PlotData::MaxLevel),
                                                board.owner[i]));
}

// A null owner collects nothing. One running stop, prison or rest counter is enough to end his
// income.
bool BotModel::CanCollectRent(const Player& owner) {
    return owner && owner->chaFengRound < 1 && owner->ownPlotStopRentRound < 1 &&
           owner->needStayPrisonRound < 1 && owner->TotalRestRound(false) < 1;
}

// An owner is paid for all that he has of the street. The special street pays every owner, ordinary ones only
// that of the square.
int BotModel::RentToPay(const Player& payer, const Board& board, int square, int receiver) {
    if (!payer || !IsStreet(square) || payer->FreePassRound >= 1) return 0;
    const bool special = IsSpecial(square);
    const int squareOwner = board.owner[static_cast<std::size_t>(Norm(square))];
    // An ordinary street ends here without an owner, or while xieYeRound runs on the square
    // itself. The special street goes on, since owners of its other squares may still be due.
    if (!special && (squareOwner < 1 || Plot(square)->xieYeRound > 0)) return 0;
    std::int64_t total = 0;
    for (auto& owner : Game().PlayerMgr().PlayerDatas()) {
        if (!owner || owner->roleId < 1 || owner->roleId == payer->roleId || !CanCollectRent(owner)) continue;
        // A receiver of 0 stands for every owner. Otherwise only the rent that goes to that role
        // is added up.
        if ((receiver != 0 && owner->roleId != receiver) || (!special && owner->roleId != squareOwner))
            continue;
        std::int64_t rent = 0;
        // With rents of 100 and 200 on two squares of one owner, stopping on either costs 300. On
        // the special street a square with xieYeRound is left out by itself. On ordinary ones only
        // the counter of the square landed on matters, checked above.
        for (const int other : StreetOf(Country(square)))
            if (board.owner[static_cast<std::size_t>(other)] == owner->roleId &&
                !(special && Plot(other)->xieYeRound > 0))
                rent += Rent(board, other);
        // The increase is applied to each owner's sum separately, so fractions are dropped once
        // per owner and not once for the total.
        total += WithMisfortune(*payer, rent);
    }
    return engine::ClampToInt(total);
}

// Gives the middle and the upper end of the possible fee. Callers use the average for the expected
// loss and the maximum for questions of solvency. A player's own trap costs him nothing.
BotModel::Fee BotModel::DuckFee(const Player& payer, int square) {
    const auto& plot = Plot(square);
    if (!plot || plot->bombDuckDileiOwnerRoleId < 1 || plot->bombDuckDileiOwnerRoleId == payer->roleId)
        return {};
    const Player duck = ByRole(plot->bombDuckDileiOwnerRoleId);
    // When the trap's owner can no longer be found, the use count kept in the game data sets the
    // fee range instead.
    const int uses =
        duck ? duck->bombDuckSkillUseCount : Game().GameControlData()->bankruptBombDuckSkillUseCount;
    int min = 0, max = 0;
    PlayerCardService::GetBombDuckTrapFeeRange(std::max(0, uses), min, max);
    return {(static_cast<float>(min) + static_cast<float>(max)) * 0.5f, static_cast<float>(max)};
}

int BotModel::PublicTreasureCash(int square) {
    const auto control = Game().GameControlData();
    // Grows with the game: 700 in round 7. Other squares give 0.
    return engine::Contains(control->publicTreasureSquares, Norm(square)) ? control->curRound * 100 : 0;
}

// Weighs the rent of each square by the chance of stopping there. Without a target the receiver is
// 0 and the rents to all owners count. Duck fees are not included.
float BotModel::ExpectedRentTo(const Player& me, const Player& target) {
    const PerSquare& landing = LandingDistribution(me);
    float rent = 0;
    for (int square = 0; square < Count; ++square)
        if (const float chance = landing[static_cast<std::size_t>(square)]; chance > 0)
            rent +=
                chance * static_cast<float>(RentToPay(me, Current(), square, target ? target->roleId : 0));
    return rent;
}

// --- Safety, and the value of money

float BotModel::SafetyLine(const Player& player) {
    // Kept per role in the current state, so repeated calls skip the walk round the board. The
    // line rests on the player's real cash, even where GainValue or LossValue are given another
    // amount.
    auto& safety = Now().safety;
    if (const auto known = safety.find(player->roleId); known != safety.end()) return known->second;

    std::vector<float> costs;
    for (int square = 0; square < Count; ++square) {
        // Takes the highest duck fee, not the average, because the line is meant to cover a bad
        // stop.
        const float cost =
            static_cast<float>(RentToPay(player, Current(), square)) + DuckFee(player, square).max;
        // Free squares stay out, so the quantile below is taken among the costly stops only and is
        // not pulled towards 0.
        if (cost > 0) costs.push_back(cost);
    }
    std::sort(costs.begin(), costs.end());
    const auto& settings = BotStrategySettings::Current();
    // A share of the cash, rounded up and capped, so that a rich player does not hold back ever
    // more.
    float line = std::min(std::ceil(settings.safetyCashRatio * static_cast<float>(player->cash)),
                          static_cast<float>(settings.safetyCashCap));
    // The index is cut to a whole number: with 9 sorted costs and a quantile of 0.75 it is 0.75 *
    // 8 = 6, the seventh cheapest. The quantile must stay within 0 and 1 or the index leaves the
    // list.
    if (!costs.empty())
        line +=
            costs[static_cast<std::size_t>(settings.RiskQuantile() * static_cast<float>(costs.size() - 1))];
    return safety[player->roleId] = line;
}

// What fills a gap below the safety line counts in full, the rest counts less the richer the player is.
float BotModel::GainValue(const Player& player, float amount, Cash cash) {
    if (amount <= 0) return 0;
    const float safety = SafetyLine(player), has = CashOr(cash, player);
    // With a line of 1000, cash of 800 and a gain of 500, 200 is urgent. The weight is 0.45 + 0.35
    // = 0.8, so the result is 200 + 0.8 * 300 = 440.
    const float urgent = std::min(std::max(safety - has, 0.0f), amount);
    // Dividing by at least 1 keeps this defined for a player without cash.
    const float weight = 0.45f + 0.35f * std::min(safety / std::max(has, 1.0f), 1.0f);
    return urgent + weight * (amount - urgent);
}

// What falls below the safety line counts one and a half times.
float BotModel::LossValue(const Player& player, float amount, Cash cash) {
    if (amount <= 0) return 0;
    const float safety = SafetyLine(player), has = CashOr(cash, player);
    // Only the growth of the gap costs extra. With a line of 1000 and cash of 1200, losing 500
    // opens a gap of 300 and counts as 650. If he is already below the line, the whole amount
    // counts one and a half times.
    const float gapBefore = std::max(safety - has, 0.0f), gapAfter = std::max(safety - (has - amount), 0.0f);
    return amount + 0.5f * std::max(0.0f, gapAfter - gapBefore);
}

// The price must be covered and a share of the safety line must remain. With a line of 600 and a
// ratio of 0.5, a cost of 500 needs 800. A negative cost is refused.
bool BotModel::CanAfford(const Player& player, int cost, float reserveRatio, Cash cash) {
    const float has = CashOr(cash, player), price = static_cast<float>(cost);
    return cost >= 0 && has >= price && has - price >= SafetyLine(player) * reserveRatio;
}

float BotModel::BuyReserveRatio(const Board& board, int square, int roleId) {
    const float ratio = BotStrategySettings::Current().buyReserveRatio;
    // Completing a street justifies going lower, so half the usual reserve is enough.
    return CompletesStreet(board, square, roleId) ? ratio * 0.5f : ratio;
}

// --- The role's skills

float BotModel::PassiveChance(const Player& player) {
    const RoleItem* role = player && player->roleId > 0 ? player->RoleConfig() : nullptr;
    if (!role) return 0;
    // Has to come before the first-turn rule and the configured chance, as a guaranteed trigger
    // overrides both.
    if (player->nextPassiveMustTrigger) return 1;
    const auto control = Game().GameControlData();
    // The player who opens the game has no passive in that turn.
    if (control->curRound == 1 && control->curPlayerIndex == 0 && player == Game().CurPlayerData()) return 0;
    // The configured percentage depends on the failures so far. It is clamped to 0 to 100 and
    // returned as 0 to 1.
    return static_cast<float>(std::clamp(role->GetPassive(player->rolePassiveFailTimes), 0, 100)) / 100;
}

bool BotModel::HasSkillCard(const Player& player) {
    const RoleItem* role = player->RoleConfig();
    return role && role->skillCard >= 1 && player->FinanceService().HasCard(role->skillCard);
}

// With a limit of 10, two points are worth 300 / 10 * 2 = 60 to the JumpFrog. A null player, a
// limit below 1 or no points give 0.
float BotModel::ChargeValue(const Player& player, int points) {
    const int limit = player ? RoleChargeUtil::GetChargeLimit(player) : 0;
    if (points <= 0 || limit < 1) return 0;
    const float value =
        FullChargeValue(player->roleId) / static_cast<float>(limit) * static_cast<float>(points);
    // Another charge is worth less while the skill card is still in hand. This is asked first, so
    // the bonus for filling the bar is not given then.
    if (HasSkillCard(player)) return value * 0.65f;
    // Points that complete the bar count a fifth more. The sum is made in 64 bits so that it
    // cannot overflow.
    return std::int64_t{player->roleChargeProgress} + points >= limit ? value * 1.2f : value;
}

}  // namespace Zantor
