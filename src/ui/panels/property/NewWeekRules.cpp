/*
 * Pays the weekly gain on investments, ranks the players by what they own, and gives cards to both
 * ends of the ranking. The settlement writes to the players and saves; the ranking only reads, so
 * it can be repeated, and RewardRanks does so. The settlement should come first, since its gains
 * count in the ranking.
 */
#include "ui/panels/property/NewWeekRules.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMgr.h"

namespace Zantor {
namespace {

const NewWeekRules::Players& AllPlayers() {
    return GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
}

}  // namespace

// Each call pays again, so it belongs to a week once. The gain is rounded down: at a rate of 5, an
// investment of 1230 earns 61.5 and gets 61. It joins the investment, so it earns too next time.
int NewWeekRules::PrepareInvestSettlementData() {
    const auto data = GameControlMgr::Instance()->GameControlData();
    const float rate = static_cast<float>(data->curRate) / 100;
    int topInvest = 0;
    for (auto& player : AllPlayers()) {
        const int gain = engine::RoundToInt(std::floor(rate * static_cast<float>(player->invest)));
        player->investAdd = gain;
        player->totalInvestAdd += gain;
        player->invest += gain;
        topInvest = std::max(topInvest, gain);
    }
    // Reset after the payment, so this settlement still pays nothing and the starting rate counts
    // from the next one. The event tells listeners of the new rate.
    if (data->curRate == 0) {
        data->curRate = ConfigMgr::Instance()->GetMisconfigIntValue("startRate");
        GameEventMgr::BroadcastNow(UpdateRateEvent());
    }
    GameSaveMgr::TrySaveGameData();
    return topInvest;
}

int NewWeekRules::GetTotalAsset(const PlayerData& player) {
    // The sum is made in 64 bits and then clamped, so great wealth can't wrap round to a negative
    // place in the ranking.
    return engine::ClampToInt(std::int64_t{player.cash} + player.invest);
}

NewWeekRules::Ranking NewWeekRules::PrepareAssetRankData() {
    // Starting from the opposite extremes lets the first player set both values. Without players
    // they stay as they are.
    Ranking ranking{std::numeric_limits<int>::min(), std::numeric_limits<int>::max()};
    for (auto& player : AllPlayers()) {
        ranking.topAsset = std::max(ranking.topAsset, GetTotalAsset(*player));
        ranking.lastAsset = std::min(ranking.lastAsset, GetTotalAsset(*player));
    }
    for (auto& player : AllPlayers()) {
        // Totals of 900, 900 and 400 give two first and one last. When all are equal the first
        // test catches everybody, and the last places stay empty.
        if (GetTotalAsset(*player) == ranking.topAsset)
            ranking.topPlayers.push_back(player);
        else if (GetTotalAsset(*player) == ranking.lastAsset)
            ranking.lastPlayers.push_back(player);
    }
    return ranking;
}

std::vector<RewardData> NewWeekRules::CreateRankRewards(const Ranking& ranking) {
    std::vector<RewardData> rewards;
    for (auto* players : {&ranking.topPlayers, &ranking.lastPlayers}) {
        for (auto& player : *players) {
            const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::AssetsSettment, player);
            // A player for whom no card is found gets no line, so there can be fewer rewards than
            // ranked players.
            if (!card) continue;
            RewardData& line = rewards.emplace_back();
            line.rewardId = card->id;
            line.count = 1;
            line.player = player;
            line.cardFull = RewardData::IsCardFullBeforeAdd(player, 0);
        }
    }
    return rewards;
}

void NewWeekRules::RewardRanks(Action onClose) {
    const std::vector<RewardData> rewards = CreateRankRewards(PrepareAssetRankData());
    // Captures copies, because it may run long after this method has returned. Room for a card is
    // tested again at that moment and line by line, since the hand may have changed since the
    // rewards were drawn up.
    const Action grant = [=] {
        for (auto& line : rewards)
            if (!RewardData::IsCardFullBeforeAdd(line.player, 0))
                line.player->FinanceService().UpdateCard(line.rewardId, line.count, false);
        GameSaveMgr::TrySaveGameData();
        if (onClose) onClose();
    };
    // With nothing to show, the saving and the callback still have to happen.
    if (rewards.empty()) return grant();
    UIPanelMgr::ShowRewardPanle(rewards, grant);
}

}  // namespace Zantor
