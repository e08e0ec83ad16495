// Which lines of a reward list are shown. "UIReward"
#pragma once
#include "game/model/PanelRecords.h"

namespace Zantor::RewardRules {

// Ultimate cards have a presentation of their own.
std::vector<RewardData> GetShownRewards(std::vector<RewardData> rewards);

}  // namespace Zantor::RewardRules
