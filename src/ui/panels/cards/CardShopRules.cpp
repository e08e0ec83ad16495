#include "ui/panels/cards/CardShopRules.h"

#include "engine/core/Log.h"
#include "foundation/config/ConfigRecords.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {

// Today the same for everybody.
int CardShopRules::PriceOf(const std::shared_ptr<PlayerData>& /*player*/, const CardItem* card) {
    return card->buyPrice;
}

bool CardShopRules::HasRoomFor(const std::shared_ptr<PlayerData>& player, const CardItem* card) {
    return GameUtil::CanPlayerReceiveRandomCard(player, card) && !RewardData::IsCardFullBeforeAdd(player, 0);
}

bool CardShopRules::CanBuy(const std::shared_ptr<PlayerData>& player, const CardItem* card) {
    return player && card && player->cash >= PriceOf(player, card) && HasRoomFor(player, card);
}

bool CardShopRules::Buy(const std::shared_ptr<PlayerData>& player, const CardItem* card) {
    if (!CanBuy(player, card)) return false;
    auto& finance = player->FinanceService();
    const int price = PriceOf(player, card), before = finance.GetCardCount(card->id);
    finance.UpdateCard(card->id, 1, false);
    if (finance.GetCardCount(card->id) <= before) return false;
    finance.SubCash(price);
    engine::LogInfo("{0} 花了{1}购买了{2}", player->RoleConfig()->LocalizedName(), price, card->name);
    return true;
}

}  // namespace Zantor
