// A short notice for everybody: "UIAllBadTips".
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIAllTipsParam : ClosingParam {
    std::string tips;
    bool isBad = false;
    Action onShow, onHide;
    float durationSeconds = 2;
};

}  // namespace Zantor
