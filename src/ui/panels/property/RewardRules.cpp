#include "ui/panels/property/RewardRules.h"

#include "game/model/RoleChargeUtil.h"

namespace Zantor {

std::vector<RewardData> RewardRules::GetShownRewards(std::vector<RewardData> rewards) {
    std::erase_if(rewards, [](auto& reward) { return RoleChargeUtil::IsRoleSkillCard(reward.rewardId); });
    return rewards;
}

}  // namespace Zantor
