// What a bot would rather have. Every score is of the same kind: the higher the better, the first one wins on
// a tie, and minus infinity means that he doesn't want it at all.
#pragma once
#include <limits>
#include <memory>
#include <set>
#include <vector>

namespace Zantor {

struct CardItem;
struct PlayerData;
struct PlotData;
struct UISelectPlotParam;

class BotStrategy {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Plot = std::shared_ptr<PlotData>;

    static constexpr float Never = -10000;  // the score of what is impossible or worthless

    // What to do before the throw: the card to use next, which may be his ultimate, or 0 to throw. Those that
    // he has tried in this turn are not looked at again.
    static int ChooseCard(const Player& player, const std::set<int>& attempted);

    static int CashReserve(const Player& player);  // what he wants to keep of his cash
    static bool ShouldBuy(const Player& player, int cost);
    static bool ShouldBuyPlot(const Player& player, const Plot& plot, int cost);
    static float ShopScore(const Player& player, const CardItem* card, int price);
    static float RewardCardScore(const Player& player, const CardItem* card);

    static float TargetScore(const Player& bot, const Player& target, const CardItem* card = nullptr);
    static float PlotScore(const Player& bot, const Plot& plot, const UISelectPlotParam& request);
    static float TeleportScore(const Player& bot, const Plot& plot);

    // The best value of the frog's ultimate, and the steps of each hop that give it, 1 to 6.
    static float FrogSkillPlan(const Player& player, int& bestSteps);

    // -1 for an empty list, and when nothing is wanted.
    template <class T, class Score>
    static int BestIndex(const std::vector<T>& list, const Score& score) {
        int best = -1;
        float highest = -std::numeric_limits<float>::infinity();
        for (int i = 0; i < static_cast<int>(list.size()); ++i)
            if (const float value = score(list[i]); value > highest) highest = value, best = i;
        return best;
    }
};

}  // namespace Zantor
