// What cards cost, and how they are bought. "UICardShop", "UIBuyCard"
#pragma once
#include <memory>

namespace Zantor {

struct CardItem;
struct PlayerData;

namespace CardShopRules {

// What the shop shows and charges, and what bots weigh.
int PriceOf(const std::shared_ptr<PlayerData>& player, const CardItem* card);
bool HasRoomFor(const std::shared_ptr<PlayerData>& player, const CardItem* card);  // and may have it
// He has the money, too.
bool CanBuy(const std::shared_ptr<PlayerData>& player, const CardItem* card);
// He pays for a card that has come into his hand, and for no other. False when it has not.
bool Buy(const std::shared_ptr<PlayerData>& player, const CardItem* card);

}  // namespace CardShopRules
}  // namespace Zantor
