/*
 * Draws up the rewards for passing the start and handles the investment offered there. Invest
 * takes the stake and leaves the return on the player as a pending amount. The next GiveReward
 * collects it together with the ordinary cash, so the two methods are tied through that one field.
 */
#include "ui/panels/property/PassStartRules.h"

#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {

std::vector<RewardData> PassStartRules::GiveReward(const std::shared_ptr<PlayerData>& player,
                                                   int passStartRewardCount) {
    const auto config = ConfigMgr::Instance()->GetPassStartRewardConfig(passStartRewardCount);
    std::vector<RewardData> rewards;
    // Read and set to 0 in one step, so the return is paid out once.
    const int invested = std::exchange(player->pendingPassStartInvestReward, 0);
    const int cash = engine::ClampToInt(std::int64_t{config.cash} + invested);
    if (cash > 0) {
        RewardData& line = rewards.emplace_back(RewardData::GiveCash(player, cash));
        line.cashTips = Localization::GetText("UIPassStart.text01");
        line.passStartInvest = invested > 0;
    }
    GameUtil::CardItems drawn;
    // A draw that finds nothing adds nothing, so there may be fewer cards than cardCount. Each
    // draw is told of the earlier ones.
    for (int i = 0; i < config.cardCount; ++i)
        if (auto* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::PassStart, player, 0, drawn))
            drawn.push_back(card);
    for (auto* card : drawn) rewards.push_back(RewardData::GiveCard(player, card->id));
    return rewards;
}

int PassStartRules::CalculateInvestReward(int cost, int rewardRate) {
    // The stake is part of the result: a cost of 200 at a rate of 15 returns 230.
    return engine::RoundToInt((static_cast<float>(rewardRate) / 100 + 1) * static_cast<float>(cost));
}

bool PassStartRules::CanInvest(const PlayerData& player, const PassStartInvestConfig& config) {
    // A cost or rate below 1 means there is no offer. Cash equal to the cost is enough.
    return config.cost >= 1 && config.rewardRate >= 1 && player.cash >= config.cost;
}

// Checks nothing itself, so CanInvest has to agree first.
void PassStartRules::Invest(const std::shared_ptr<PlayerData>& player, const PassStartInvestConfig& config) {
    player->FinanceService().SubCash(config.cost);
    player->pendingPassStartInvestReward = CalculateInvestReward(config.cost, config.rewardRate);
}

}  // namespace Zantor
