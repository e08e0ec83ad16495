// What a player won, or the cards he lost: "UIReward", "UILoseCard".
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"
#include "game/model/PanelRecords.h"

namespace Zantor {

struct UIReardParam : ClosingParam {
    std::vector<RewardData> rewardDatas;
    float displayDurationSeconds = -1;  // below 0 means 1 s
    std::string title;                  // empty means the panel's own
};

}  // namespace Zantor
