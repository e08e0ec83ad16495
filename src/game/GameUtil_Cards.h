// Which cards a player may get at random, and the draw by weight. A card that he holds, or that is pending
// (chosen for him, but not yet given), has no weight, so a random reward never adds a second copy.
#pragma once
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Zantor {

struct CardItem;
struct PlayerData;

enum class GetCardType {
    StartGame = 0,
    PassStart = 1,
    CardShop = 2,
    PropFactory = 3,
    RandomEvent = 4,
    LuckyWheel = 5,
    Default = 6,
    AssetsSettment = 7,
    PlotReward = 8,
    Event = 9,
    Magic = 10,
    Wish = 11,
    Haiketu = 12
};

namespace GameUtil {

using CardItems = std::vector<const CardItem*>;
using Player = std::shared_ptr<PlayerData>;

// How much a card's weight counts, by how many of it the player holds.
inline constexpr float PlayerCardCountZeroFactor = 1, PlayerCardCountOneFactor = 0,
                       PlayerCardCountTwoFactor = 0, PlayerCardCountThreePlusFactor = 0;

// The prop cards that a source gives, in the order of the table. Events may ask for one level.
CardItems GetCardPool(GetCardType source, int level = 0);
CardItems GetDefaultCardPool();
CardItems FilterRandomCardPoolForPlayer(const CardItems& pool, const Player& player,
                                        const CardItems& pending = {});

// One card that he may get, or none.
const CardItem* RandomGetOneCardForPlayer(GetCardType source, const Player& player, int level = 0,
                                          const CardItems& pending = {});
const CardItem* RandomGetOneCardForPlayer(const CardItems& pool, const Player& player,
                                          const CardItems& pending = {});
// The draw alone: the pool is taken as it is.
const CardItem* RandomGetOneCardForPlayerReward(const CardItems& pool, const Player& player,
                                                const CardItems& pending = {});
CardItems RandomGetCardsWithoutRepeatForPlayer(const CardItems& pool, int count, const Player& player);
std::vector<std::pair<const CardItem*, float>> GetRewardCardWeightsForPlayer(const CardItems& pool,
                                                                             const Player& player,
                                                                             const CardItems& pending = {});

// The weights change with the game: 0 early, 1 middle, 2 late.
int GetCardWeightPhase();
std::string GetCardWeightPhaseName(int phase);
int GetCardWeight(const CardItem& card, int phase);
float GetRewardDynamicCardWeight(const CardItem& card, int phase, const Player& player,
                                 const CardItems& pending = {});
int GetPlayerPendingCardCount(const Player& player, int cardId,
                              const CardItems& pending = {});  // with held ones
float GetPlayerHandCardFactor(int count);

// Some cards come once a game or once a player: every card received is remembered.
bool CanAcquireCard(const Player& player, const CardItem* card, const CardItems& pending = {});
void RecordAcquiredCard(const Player& player, int cardId);
bool CanPlayerReceiveRandomCard(const Player& player, const CardItem* card, const CardItems& pending = {});
bool IsDevilCardUnavailableForRandomReward(const Player& player, const CardItems& pending = {});

}  // namespace GameUtil
}  // namespace Zantor
