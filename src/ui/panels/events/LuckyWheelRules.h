// What the lucky wheel offers, which of it comes, and how it is given. "UILuckyWheel"
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "foundation/config/ConfigRecords.h"

namespace Zantor {

struct CardItem;
struct PlayerData;

namespace LuckyWheelRules {

inline constexpr std::size_t SlotCount = 12;
inline constexpr int NoReward = 0, Cash = 1, Card = 2;  // what a sector's itemId means

using Player = std::shared_ptr<PlayerData>;
using Sectors = std::vector<LuckyWheelData>;

// The twelve of this visit. Where the round has fewer prizes, the last are empty; without any prize there is
// no wheel at all.
Sectors GetSectors();
// By weight, where everything below 2 counts as 1. -1 from an empty list.
int SelectLuckyWheelDataIndexByWeight(const Sectors& sectors);

bool HoldsPrize(const LuckyWheelData& sector);

// What a player gets for a sector: cash, a card, or the reason why it is nothing.
struct Prize {
    int cash = 0;
    const CardItem* card = nullptr;
    std::string refusal;  // the key of a text
};
Prize GetPrize(const LuckyWheelData& sector, const Player& player);
void Give(const Prize& prize, const Player& player);

}  // namespace LuckyWheelRules
}  // namespace Zantor
