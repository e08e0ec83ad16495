#include "ui/panels/cards/CollectCardRules.h"

#include "game/model/PanelRecords.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {

bool CollectCardRules::CanTake(const UICollectCardTarget& target) {
    return target.GiveRole && target.CardId > 0 &&
           RoleChargeUtil::CanCardLeavePlayer(target.GiveRole, target.CardId) &&
           target.GiveRole->FinanceService().HasCard(target.CardId);
}

bool CollectCardRules::Take(const UICollectCardTarget& target, const std::shared_ptr<PlayerData>& receiver) {
    if (!receiver || !CanTake(target)) return false;
    target.GiveRole->FinanceService().UpdateCard(target.CardId, -1, false);
    if (RewardData::IsCardFullBeforeAdd(receiver, 0)) return false;
    receiver->FinanceService().UpdateCard(target.CardId, 1, true);
    return true;
}

}  // namespace Zantor
