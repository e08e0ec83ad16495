// The square that the current player may buy, or raise when it is his.
// "UIBuyPlot", "UIBuySpecialPlot", "UIUpSpecailPlot".
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlotData;

struct UIBuyPlotParam : ClosingParam {
    std::shared_ptr<PlotData> plotData;
};

}  // namespace Zantor
