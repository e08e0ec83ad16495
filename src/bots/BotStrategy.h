// What a bot would rather do. It reads the game through BotModel, changes nothing and takes nothing from
// chance: the same game always gives the same choice.
//
// Scores are worth that much money, and the first of the highest wins. Never stands for what is impossible or
// worthless, minus infinity for a choice without anything to choose from.
#pragma once
#include <limits>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "bots/BotModel.h"

namespace Zantor {

struct CardItem;
struct UISelectPlotParam;

class BotStrategy {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Plot = std::shared_ptr<PlotData>;
    using Board = BotModel::Board;
    using Hand = std::vector<int>;  // card ids, one for each copy
    class Context;                  // in BotStrategyContext.h

    static constexpr float Never = -10000;
    static constexpr float None = -std::numeric_limits<float>::infinity();

    // --- Cards

    // What to do before the throw: the card to use next, which may be his ultimate, or 0 to throw. Those that
    // he has tried in this turn are not looked at again.
    static int ChooseCard(const Player& player, const std::set<int>& attempted);

    enum class Kind { None = 0, Skill = 1, Move = 2, Property = 3, Prep = 4, Function = 5 };
    static Kind KindOf(int cardId);
    static std::string KindName(Kind kind);
    static bool IsMoveCard(int cardId) { return KindOf(cardId) == Kind::Move; }

    // --- Targets, squares and destinations, as panels ask for them
    static float TargetScore(const Player& bot, const Player& target, const CardItem* card = nullptr);
    static float PlotScore(const Player& bot, const Plot& plot, const UISelectPlotParam& request);
    static float TeleportScore(const Player& bot, const Plot& plot);
    static float LandingScore(const Player& bot, const Plot& plot);

    static float Threat(const Player& bot, const Player& target);
    static float FlipGain(const Player& bot, const Player& target);  // of turning him round
    static float BlockGain(const Player& bot, int square);           // of a barrier there
    static float MissileGain(const Player& bot, int centre);
    static std::vector<int> SidesOf(int square);  // of the board; a corner lies on two
    // The square to raise ahead, and what that gains; -1 for none.
    static int BestQianFangUpTarget(const Player& bot, const Board& board, float& gain);

    // -1 for an empty list, and when nothing is wanted.
    template <class T, class Score>
    static int BestIndex(const std::vector<T>& list, const Score& score) {
        int best = -1;
        float highest = None;
        for (int i = 0; i < static_cast<int>(list.size()); ++i)
            if (const float value = score(list[static_cast<std::size_t>(i)]); value > highest)
                highest = value, best = i;
        return best;
    }

    // --- Money, and what cards are worth in the hand
    static int CashReserve(const Player& player);  // what he wants to keep of his cash
    static bool ShouldBuy(const Player& player, int cost);
    static bool ShouldBuyPlot(const Player& player, const Plot& plot, int cost);
    static float ShopScore(const Player& player, const CardItem* card, int price);
    static float KeepValue(const Player& player, int cardId);
    static int TransferableCount(const Player& player);
    static float AverageTransferableKeep(const Player& player);
    static int FirstBarrierAhead(const Player& player);  // a square within the reach of the dice, or -1

    // The best that one can expect of three different values, and of so many draws by weight without return.
    static float ExpectedMaxOfThree(std::vector<float> values);
    static float WeightedExpectedMaxOfDraws(const std::vector<float>& values,
                                            const std::vector<float>& weights, int draws);

    static float RewardCardScore(const Player& player, const CardItem* card);
    static Hand HandIds(const Player& player, int removeOne = -1);
    static float ComboValue(const Hand& hand, Context& context);
    static float CardGain(const Player& player, const Hand& hand, int cardId, Context& context);

    // --- Ultimates

    // The best value of the frog's ultimate, and the steps of each hop that give it, 1 to 6.
    static float FrogSkillPlan(const Player& player, int& bestSteps);
    static float OctopusSkillValue(const Player& player, const Board& board);
    // What the board would become; none where the card does nothing.
    static std::optional<Board> BoardAfterPropertyCard(const Player& player, int cardId);

    // --- Nothing in the game calls it
    static float UseCardScore(const Player& player, const CardItem* card);  // of using it now
};

}  // namespace Zantor
