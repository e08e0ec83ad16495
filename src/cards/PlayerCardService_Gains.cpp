// Cards that bring cards.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {

bool PlayerCardService::IsCopyableCard(const CardItem* card) {
    return card && card->id > 0 && card->id != static_cast<int>(CardType::Devil) &&
           card->id != static_cast<int>(CardType::Copy) && !RoleChargeUtil::IsRoleSkillCard(card->id);
}

PlayerCardService::Cards PlayerCardService::GetCopyCardCandidates() const {
    Cards candidates;
    for (const HasCardData& held : _player->cards) {
        const CardItem* card = held.count > 0 ? ConfigMgr::Instance()->GetCardItem(held.id) : nullptr;
        if (IsCopyableCard(card) && std::find(candidates.begin(), candidates.end(), card) == candidates.end())
            candidates.push_back(card);
    }
    return candidates;
}

PlayerCardService::Cards PlayerCardService::GetWishCardPool() const {
    return {};
}

bool PlayerCardService::CanReceiveNormalCard(const PlayerPtr& player) const {
    return player && player->roleId != _player->roleId &&
           player->FinanceService().GetNormalCardCount() <
               ConfigMgr::Instance()->GetMisconfigIntValue("maxCardCount");
}

// Until they have their effects, these cards are used up for nothing.
void PlayerCardService::Magic() {
    UseCardDone();
}
void PlayerCardService::Lucky() {
    UseCardDone();
}
void PlayerCardService::Wish() {
    UseCardDone();
}
void PlayerCardService::CopyCard() {
    UseCardDone();
}

}  // namespace Zantor
