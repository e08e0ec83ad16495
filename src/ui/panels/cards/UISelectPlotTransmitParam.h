// The current player chooses where to go.
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlotData;

struct UISelectPlotTransmitParam : PanelParam {
    std::vector<std::shared_ptr<PlotData>> plots;
};

}  // namespace Zantor
