#include "ui/panels/cards/GiveCardRules.h"

#include "engine/core/Log.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {

bool GiveCardRules::CanGive(const UIGiveCardParam& param) {
    return param.GiveRole && param.GetRole && !RoleChargeUtil::IsRoleSkillCard(param.cardId);
}

void GiveCardRules::Give(const UIGiveCardParam& param) {
    if (!CanGive(param)) return;
    if (!param.GiveRole->FinanceService().HasCard(param.cardId)) {
        engine::LogWarning("Card {0} cannot be transferred from role {1} to role {2}.", param.cardId,
                           param.GiveRole->roleId, param.GetRole->roleId);
        return;
    }
    // First out of the one hand: there is never a second devil.
    param.GiveRole->FinanceService().UpdateCard(param.cardId, -1, false);
    param.GetRole->FinanceService().UpdateCard(param.cardId, 1, true);
}

}  // namespace Zantor
