// The salary for passing the start.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIPassStartParams : ClosingParam {
    bool enableExtraStartReward = false;  // the piece stopped on the start itself
    int passStartRewardCount = 0;
};

}  // namespace Zantor
