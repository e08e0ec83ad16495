// Scores the cards of one bot for one decision. What costs much to work out is kept until that is made, and
// then the whole context goes.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "bots/BotStrategy.h"

namespace Zantor {

class BotStrategy::Context {
public:
    explicit Context(Player player) : p(std::move(player)) {}

    float Score(int cardId, Kind& kind);

    float SkillScore(std::string& reason);
    float MoveScore(int cardId);
    float PropertyScore(int cardId);
    float PrepScore(int cardId);
    float FunctionScore(int cardId);

    float RouteExpectation();  // of a plain throw: what every move card must beat

private:
    using Plots = std::vector<Plot>;

    float MoveRouteValue(int cardId);
    float WalkRoute(int steps);
    float BestRoute(const Plots& plots);
    float AverageRoute(const Plots& plots);
    float TeleportValue();

    float FunctionGain(int cardId);
    float DevilGain();
    float StreetRentGain();

    float MagicScore();
    float WishScore();
    float CopyScore();

    Player p;
    std::map<int, float> moveScores;
    std::optional<float> routeExpectation;
};

}  // namespace Zantor
