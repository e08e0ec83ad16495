// Until bots can reckon, they take whatever they can pay, and the first of several things.
#include "bots/BotStrategy.h"

#include "cards/PlayerCardService.h"
#include "game/model/PlayerData.h"

namespace Zantor {

int BotStrategy::ChooseCard(const Player& player, const std::set<int>& attempted) {
    for (const HasCardData& card : player->cards)
        if (card.count > 0 && !attempted.contains(card.id) && player->CardService().CheckCardCanUse(card.id))
            return card.id;
    return 0;
}

int BotStrategy::CashReserve(const Player&) {
    return 0;
}

bool BotStrategy::ShouldBuy(const Player& player, int cost) {
    return player && cost >= 0 && player->cash >= cost;
}

bool BotStrategy::ShouldBuyPlot(const Player& player, const Plot& plot, int cost) {
    return plot && ShouldBuy(player, cost);
}

float BotStrategy::ShopScore(const Player& player, const CardItem* card, int price) {
    return card && ShouldBuy(player, price) ? 0 : -std::numeric_limits<float>::infinity();
}

float BotStrategy::RewardCardScore(const Player& player, const CardItem* card) {
    return card ? 0 : -std::numeric_limits<float>::infinity();
}

float BotStrategy::TargetScore(const Player& bot, const Player& target, const CardItem* card) {
    return target && target != bot ? 0 : Never;
}

float BotStrategy::PlotScore(const Player& bot, const Plot& plot, const UISelectPlotParam& request) {
    return plot ? 0 : Never;
}

float BotStrategy::TeleportScore(const Player& bot, const Plot& plot) {
    return plot ? 0 : Never;
}

float BotStrategy::FrogSkillPlan(const Player& player, int& bestSteps) {
    bestSteps = 1;
    return 0;
}

}  // namespace Zantor
