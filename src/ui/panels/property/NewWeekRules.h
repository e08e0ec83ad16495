// What a new week brings: everybody the interest on his investment, the richest and the poorest a card each.
// "UIInvestSettment" and "UIAssetRank"
#pragma once
#include "foundation/panels/PanelParam.h"
#include "game/model/PanelRecords.h"

namespace Zantor::NewWeekRules {

using Players = std::vector<std::shared_ptr<PlayerData>>;

// Pays it; answers the highest gain. Without a rate nobody gains, and the next week has the starting rate.
int PrepareInvestSettlementData();

// By cash and investment together. Players who have the same share a place; nobody is last when all have.
struct Ranking {
    int topAsset = 0, lastAsset = 0;
    Players topPlayers, lastPlayers;
};
int GetTotalAsset(const PlayerData& player);
Ranking PrepareAssetRankData();

// A card for each of the first and the last.
std::vector<RewardData> CreateRankRewards(const Ranking& ranking);
// Shows the cards, gives them when they have been seen, and goes on.
void RewardRanks(Action onClose);

}  // namespace Zantor::NewWeekRules
