// What a bot buys, what he keeps back for rents, and what a card is worth in the hand.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "bots/BotStrategy.h"
#include "bots/BotStrategySettings.h"
#include "foundation/config/ConfigRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {
namespace {

constexpr int Devil = static_cast<int>(CardType::Devil), Copy = static_cast<int>(CardType::Copy);
constexpr int FarthestThrow = 12;

// Tries every order of drawing without replacement. Each branch carries its probability and the
// best value so far, and the leaves add up to the expected maximum. For a single draw, values 10
// and 20 with weights 1 and 3 give 0.25 * 10 + 0.75 * 20 = 17.5.
double DrawOn(const std::vector<float>& values, std::vector<float>& weights, int draws, double remaining,
              double probability, double best) {
    // Also ends the branch early if no weight is left before the draws run out.
    if (remaining <= 0 || draws == 0) return probability * best;
    double sum = 0;
    for (std::size_t i = 0; i < values.size(); ++i) {
        if (weights[i] <= 0) continue;
        // A weight of 0 hides the value from the deeper draws. It is put back after them, so that
        // the next branch and the caller find the list unchanged.
        const float weight = std::exchange(weights[i], 0.0f);  // drawn
        sum += DrawOn(values, weights, draws - 1, remaining - weight, probability * weight / remaining,
                      std::max(best, static_cast<double>(values[i])));
        weights[i] = weight;
    }
    return sum;
}

}  // namespace

// --- Offers

int BotStrategy::CashReserve(const Player& player) {
    // Rounded up, so that the whole number isn't below the line: 300.2 becomes 301.
    return static_cast<int>(std::ceil(BotModel::SafetyLine(player)));
}

bool BotStrategy::ShouldBuy(const Player& player, int cost) {
    return BotModel::CanAfford(player, cost, 1);
}

bool BotStrategy::ShouldBuyPlot(const Player& player, const Plot& plot, int cost) {
    if (!plot) return false;
    // A plot with an owner is taken as an upgrade and needs the full reserve, while for a free one
    // the ratio depends on the board, the plot and the role.
    const bool isUpgrade = plot->owner >= 1;
    return BotModel::CanAfford(
        player, cost,
        isUpgrade ? 1 : BotModel::BuyReserveRatio(BotModel::Current(), plot->id, player->roleId));
}

float BotStrategy::ShopScore(const Player& player, const CardItem* card, int price) {
    if (!card || !ShouldBuy(player, price)) return None;
    const auto& settings = BotStrategySettings::Current();
    // With a price weight of 0.5, a card kept at 220 and priced at 300 scores 70, and is offered
    // only if the margin is below that.
    const float score =
        KeepValue(player, card->id) - settings.shopKeepPriceWeight * static_cast<float>(price);
    return score > settings.shopKeepMargin ? score : None;
}

// --- Cards in the hand

float BotStrategy::KeepValue(const Player& player, int cardId) {
    if (RoleChargeUtil::IsRoleSkillCard(cardId)) return 1000;
    // Can be empty on a square without a plot, so the cases below test it before reading its
    // owner.
    const auto& here = BotModel::Plot(player->curPos);
    switch (static_cast<CardType>(cardId)) {
        case CardType::DaChe:
        case CardType::GuanXing:
        case CardType::SuiXin:
        case CardType::RandomChuanSong:
            return 220;
        case CardType::SaoZhang:
            return FirstBarrierAhead(player) >= 0 ? 130 : 20;
        case CardType::BaoHuZhao:
        case CardType::Treasure:
            return 150;
        case CardType::FreePass:
            // A safety line of 500 gives 200; the cap of 400 is reached at 1500.
            return std::min(100 + 0.2f * BotModel::SafetyLine(player), 400.0f);
        case CardType::PlotUp:
            return here && here->owner == player->roleId && here->level < PlotData::MaxLevel ? 140 : 45;
        case CardType::QianFangUp: {
            const float charge =
                player->roleId == RoleId::CrazyOctopus ? BotModel::ChargeValue(player, 1) : 0;
            float best = 25;
            // Takes the best single upgrade among his plots. Plots at the highest level are
            // skipped, and 25 remains if none can rise.
            for (const int square : player->plots)
                if (const auto& plot = BotModel::Plot(square); plot && plot->level < PlotData::MaxLevel)
                    best = std::max(best, BotModel::BaseUpgradeGain(BotModel::Current(), square, 1) + charge);
            return best;
        }
        case CardType::StreetUp:
            return 130;
        case CardType::QiangMai:
            return here && here->owner >= 1 && here->owner != player->roleId ? 250 : 80;
        case CardType::Magic:
            return BotModel::HandCount(player) < 4 ? 230 : 120;
        case CardType::Devil:
            return -200;
        case CardType::Lucky:
            return 120;
        case CardType::Wish:
            return 200;
        case CardType::Copy: {
            // Devils and other copies don't count as something worth copying, so a hand of only
            // those gives 40.
            const Hand hand = HandIds(player);
            return std::any_of(hand.begin(), hand.end(),
                               [](int held) { return held != Devil && held != Copy; })
                       ? 180
                       : 40;
        }
        default:
            return 140;
    }
}

int BotStrategy::TransferableCount(const Player& player) {
    return BotModel::HandCount(player);
}

// Every copy counts, and a devil pulls the mean down: 220 and -200 average 10. An empty hand gives
// 0.
float BotStrategy::AverageTransferableKeep(const Player& player) {
    const Hand hand = HandIds(player);
    float sum = 0;
    for (const int card : hand) sum += KeepValue(player, card);
    return hand.empty() ? 0 : sum / static_cast<float>(hand.size());
}

// Returns the square of the first barrier within one throw in his walking direction, or -1. The
// way counts in steps, so the distance is turned into a square at the end.
int BotStrategy::FirstBarrierAhead(const Player& player) {
    const bool clockwise = BotModel::Clockwise(player);
    const BotModel::Way way = BotModel::WayFrom(player, player->curPos, clockwise);
    return way.Stops(FarthestThrow) ? BotModel::StepFrom(player->curPos, way.block, clockwise) : -1;
}

// --- Expectations

float BotStrategy::ExpectedMaxOfThree(std::vector<float> values) {
    if (values.empty()) return 0;
    std::sort(values.begin(), values.end());
    const double count = static_cast<double>(values.size());
    // With three values or fewer all of them are drawn, so the highest is certain.
    if (count < 4) return values.back();
    double sum = 0;  // over how often each is the best: two of those below it come with it
    for (std::size_t i = 2; i < values.size(); ++i)
        sum += static_cast<double>(i * (i - 1)) / 2 * static_cast<double>(values[i]);
    // Divides by the number of possible triples. For 10, 20, 30 and 40, the 30 is best in one
    // triple and the 40 in three: (30 + 120) / 4 = 37.5.
    return static_cast<float>(sum / (count * (count - 1) * (count - 2) / 6));
}

// Needs one weight for each value, in the same order.
float BotStrategy::WeightedExpectedMaxOfDraws(const std::vector<float>& values,
                                              const std::vector<float>& weights, int draws) {
    if (values.empty()) return 0;
    // Everything gets drawn, so the weights no longer matter and the recursion is spared.
    if (draws >= static_cast<int>(values.size())) return *std::max_element(values.begin(), values.end());
    // A copy, because DrawOn changes the weights while it works.
    std::vector<float> left = weights;
    const double total = std::accumulate(left.begin(), left.end(), 0.0);
    return static_cast<float>(DrawOn(values, left, draws, total, 1, static_cast<double>(None)));
}

}  // namespace Zantor
