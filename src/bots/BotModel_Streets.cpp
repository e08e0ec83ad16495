// What a street is worth by who will step on it, and what changes of owners and levels gain.
#include <algorithm>
#include <cmath>
#include <limits>

#include "bots/BotModel.h"
#include "bots/BotStrategySettings.h"
#include "cards/PlayerCardService.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"

namespace Zantor {
namespace {

constexpr int SecondMoveSquares = 3;  // each other player is thought to touch so many more, anywhere

// Brings the square into range before indexing, so callers may pass squares beyond the end of the
// board. This one also allows writing.
int& At(std::array<int, BotModel::Count>& squares, int square) {
    return squares[static_cast<std::size_t>(BotModel::Norm(square))];
}
int At(const std::array<int, BotModel::Count>& squares, int square) {
    return squares[static_cast<std::size_t>(BotModel::Norm(square))];
}

// The board comes in as a copy, so the caller's board stays unchanged and can be compared with the
// result. The level is not checked here.
BotModel::Board WithLevel(BotModel::Board board, int square, int level) {
    At(board.level, square) = level;
    return board;
}

// Each of its squares brings a visitor to all squares of the same owner.
int StreetEntries(const BotModel::Board& board, int square) {
    // On the special street a stop on any square pays each owner, so the number is fixed.
    // Elsewhere it is what the owner has of the street, and at least 1.
    if (BotModel::IsSpecial(square)) return 4;
    return std::max(1, BotModel::OwnedInStreet(board, BotModel::Country(square), At(board.owner, square)));
}

}  // namespace

// Expected visits by the other players to each square, kept per role in the current state. It can
// exceed 1, as it is a sum over players and not a chance.
const BotModel::PerSquare& BotModel::Traffic(const Player& me) {
    auto& known = Now().traffic;
    if (const auto traffic = known.find(me->roleId); traffic != known.end()) return traffic->second;

    PerSquare traffic{};
    const Players others = Others(me);
    // Resting players count here too, as they may move again later. They are left out only for the
    // next throw below.
    traffic.fill(static_cast<float>(others.size()) * SecondMoveSquares / Count);
    for (auto& other : others) {
        if (IsResting(other)) continue;
        const PerSquare& landing = LandingDistribution(other);
        for (std::size_t i = 0; i < traffic.size(); ++i) traffic[i] += landing[i];
    }
    return known[me->roleId] = traffic;
}

float BotModel::SelfHitChance(const Player& me, int square) {
    const int distance = ForwardDistance(me->curPos, square, Clockwise(me));
    // Throws of two dice that make the distance: 6 of 36 for 7, and 1 of 36 for 2 or 12. Obstacles
    // on the way are not considered.
    return distance >= 2 && distance <= 12 ? static_cast<float>(6 - std::abs(distance - 7)) / 36 : 0;
}

// Adds for each owner on the street what his rents bring or cost the player. The gains below come
// from comparing this score between two boards, so both must be taken for the same player and
// street.
float BotModel::StreetScore(const Player& me, const Board& board, int country) {
    const Squares& street = StreetOf(country);
    const PerSquare& visits = Traffic(me);
    float score = 0;
    for (std::size_t i = 0; i < street.size(); ++i) {
        const int owner = At(board.owner, street[i]);
        const auto isHis = [&](int square) { return At(board.owner, square) == owner; };
        if (owner < 1 || std::any_of(street.begin(), street.begin() + static_cast<std::ptrdiff_t>(i), isHis))
            continue;  // nobody, or counted with his first square
        // Rent is collected over all squares of the owner first, since one stop pays for all of
        // them.
        float rent = 0, traffic = 0, self = 0;
        for (const int square : street) {
            if (isHis(square)) rent += static_cast<float>(Rent(board, square));
            // On an ordinary street only the owner's own squares draw payers. On the special one
            // every square does, whoever owns it.
            if (!isHis(square) && country != PlotMgr::SpecialStreetCountry) continue;
            traffic += visits[static_cast<std::size_t>(square)];
            self += SelfHitChance(me, square);
        }
        // A rent of 300 with a traffic of 0.5 is worth 150 to its owner. In a rival's hand, with a
        // chance of 0.1 to step on it oneself, it counts as -300 * (0.1 + 0.275) = -112.5.
        score += owner == me->roleId ? traffic * rent : -rent * (self + 0.55f * traffic);
    }
    return score;
}

// --- Levels

float BotModel::BaseUpgradeGain(const Board& board, int square, int levels) {
    // The target is capped, but the uncapped wish is kept, as it decides on the bonus for reaching
    // the top.
    const int now = At(board.level, square), want = now + levels, target = std::min(want, PlotData::MaxLevel);
    if (now >= target) return 0;
    const int rise = Rent(WithLevel(board, square, target), square) - Rent(board, square);
    // One level up from level 1 gives 25 + 70 = 95. If the rent rises by 100 and the owner has two
    // squares there, 0.3 * 100 * 2 = 60 is added.
    return static_cast<float>((target - now) * (25 * now + 70)) +
           0.3f * static_cast<float>(rise) * static_cast<float>(StreetEntries(board, square)) +
           (want >= PlotData::MaxLevel ? 65.0f : 0.0f);
}

// Each special square has a reward of its own, valued in the same points as the other gains.
// Squares without an index give 0.
float BotModel::SpecialPlotBonus(const Player& me, const Board& board, int square, bool forUpgradeCard) {
    using Extra = SpecialPlotExtraRewardUtil;
    switch (Extra::GetSpecialPlotIndex(Norm(square))) {
        case 0:  // a level more
            // The extra level counts only from a low level, up to 2.
            return At(board.level, square) <= 2 ? BaseUpgradeGain(board, square, 1) : 0;
        case 1:  // a card
            // With an upgrade card the bonus is flat. On a normal stop it depends on whether the
            // hand has room for one more card.
            return forUpgradeCard ? 60
                                  : BotStrategySettings::Current().rewardCardValue *
                                        static_cast<float>(std::min(FreeSlots(me), 1));
        case 2:
            return GainValue(me, Extra::DreamFactoryExtraCash);
        case 3:
            // The share of the charge limit is rounded up, so a small limit still gives a whole
            // point.
            return ChargeValue(
                me, static_cast<int>(std::ceil(static_cast<float>(RoleChargeUtil::GetChargeLimit(me)) *
                                               Extra::ExtraRoleChargePercent)));
        default:
            return 0;
    }
}

// Works for squares of others too. There only the change of the street score counts, which tends
// to be negative, as a rival's rent rises.
float BotModel::UpgradeGain(const Player& me, const Board& board, int square) {
    const int owner = At(board.owner, square), level = At(board.level, square), country = Country(square);
    if (owner < 1 || level >= PlotData::MaxLevel) return 0;
    const float raised = StreetScore(me, WithLevel(board, square, level + 1), country);
    float gain = raised - StreetScore(me, board, country);
    if (owner != me->roleId) return gain;
    // Reaching the top level adds 50 to the usual 22.
    gain += 22 + (level == PlotData::MaxLevel - 1 ? 50.0f : 0.0f) + SpecialPlotBonus(me, board, square, true);
    if (me->roleId != RoleId::CrazyOctopus) return gain;
    gain += ChargeValue(me, 1);
    // The passive raises once more, so it needs room for two levels and an ordinary street.
    if (IsSpecial(square) || level > PlotData::MaxLevel - 2) return gain;
    const float raisedTwice = StreetScore(me, WithLevel(board, square, level + 2), country);
    // The second level counts with the chance of the passive, including the point of charge it
    // brings.
    return gain + PassiveChance(me) * (raisedTwice - raised + ChargeValue(me, 1));
}

// Positive where it lowers a rival's rent and negative for the player's own square. An unowned
// square or one at level 0 has nothing to lose.
float BotModel::DowngradeGain(const Player& me, const Board& board, int square) {
    const int level = At(board.level, square), country = Country(square);
    if (At(board.owner, square) < 1 || level < 1) return 0;
    return StreetScore(me, WithLevel(board, square, level - 1), country) - StreetScore(me, board, country);
}

// --- Forced purchase. Minus infinity when it is impossible or unwise.

float BotModel::ForceBuyScore(const Player& me, const Board& board, int square, Cash cash) {
    // Minus infinity loses every comparison, but must not be added to other values. Route raises
    // it to 0 first.
    constexpr float Impossible = -std::numeric_limits<float>::infinity();
    const int victim = At(board.owner, square), country = Country(square);
    if (victim < 1 || !IsStreet(square) || victim == me->roleId) return Impossible;
    int price = PlayerCardService::CalculateQiangMaiPrice(Game().PlotMgr().GetPlotTotalExpense(Norm(square)));
    int currentPrice = 0;
    // When the player stands on the square in his own turn, a price already set by the card
    // service goes before the calculated one.
    if (me == Game().CurPlayerData() && Norm(me->curPos) == Norm(square) &&
        me->CardService().TryGetCurrentQiangMaiPrice(currentPrice))
        price = currentPrice;

    const float cost = static_cast<float>(price), safety = SafetyLine(me);
    const float after = cash.value_or(static_cast<float>(me->cash)) - cost;
    // The same reserve as for a normal purchase must remain, without the discount for completing a
    // street.
    if (after < 0 || after < safety * BotStrategySettings::Current().buyReserveRatio) return Impossible;

    Board taken = board;
    Take(taken, square, me->roleId);
    const Player loser = ByRole(victim);
    // Runs up to 1 as the cash left shrinks to the safety line, which makes the price weigh more.
    const float pressure = std::min(safety / std::max(after, 1.0f), 1.0f);
    // The price weighs more when the present owner has less than 1000.
    const float victimFactor = loser && loser->cash < 1000 ? 0.15f : 0.05f;
    // With a cost of 500 and a pressure of 0.5 the price takes away (0.55 + 0.3) * 500 = 425, and
    // 25 more for an owner who is not poor. Against this stand the change of the street score, 120
    // as the balance of the fixed parts, and 60 for each level taken over.
    return StreetScore(me, taken, country) - StreetScore(me, board, country) + 155 +
           60 * static_cast<float>(At(board.level, square)) +
           (me->roleId == RoleId::CrazyOctopus ? ChargeValue(me, 1) : 0) - (0.55f + 0.6f * pressure) * cost -
           victimFactor * cost - 35;
}

}  // namespace Zantor
