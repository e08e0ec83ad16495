// The investment offered at the start.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIAssetAllocatParam : ClosingParam {
    int passStartRewardCount = 0;
};

}  // namespace Zantor
