// Cards that bring cards.
#include <algorithm>

#include "cards/PlayerCardService.h"
#include "foundation/config/ConfigMgr.h"
#include "game/model/PlayerData.h"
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

}  // namespace Zantor
