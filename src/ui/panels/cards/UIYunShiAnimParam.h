// A meteor hits a street.
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlotData;

struct UIYunShiAnimParam : ClosingParam {
    int casterSquare = 0;
    bool clockwise = true;
    std::vector<std::shared_ptr<PlotData>> streetPlots;
};

}  // namespace Zantor
