// A square that lost a level: "UIPlotDown".
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlotData;

struct PlotDownParam : ClosingParam {
    std::shared_ptr<PlotData> plotData;
};

}  // namespace Zantor
