// The salary for passing the start, and the investment that is offered after it. "UIPassStart",
// "UIAssetAllocation"
#pragma once
#include "foundation/config/ConfigRecords.h"
#include "game/model/PanelRecords.h"

namespace Zantor::PassStartRules {

// Gives the reward of the player's n-th pass and what an earlier investment brings back. The lines say what
// he got; a card for which he has no room is among them, but not in his hand.
std::vector<RewardData> GiveReward(const std::shared_ptr<PlayerData>& player, int passStartRewardCount);

int CalculateInvestReward(int cost, int rewardRate);  // what comes back
bool CanInvest(const PlayerData& player, const PassStartInvestConfig& config);
void Invest(const std::shared_ptr<PlayerData>& player, const PassStartInvestConfig& config);

}  // namespace Zantor::PassStartRules
