// A named animation over the whole screen.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIPlotAnimParam : ClosingParam {
    std::string animName;
};

}  // namespace Zantor
