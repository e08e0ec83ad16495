// How squares change when they are announced. "UIPlotChange" changes each one as its card is shown.
#pragma once
#include "ui/panels/property/UIPlotChangeParam.h"

namespace Zantor::PlotChangeRules {

// Some kinds of showing light the board themselves and leave nothing to the cards. Before the panel shows.
void PrepareParam(UIPlotChangeParam& param);

bool IsLevelChangeType(UIPlotChangeType type);
int GetChangeLevel(const std::shared_ptr<PlotData>& plot, UIPlotChangeType type);
int GetChangeLevel(const std::shared_ptr<PlotData>& plot, const UIPlotChangeParam& param);

// One square, within the levels that there are. True when the level has changed.
bool ChangeLevel(const std::shared_ptr<PlotData>& plot, int changeLevel, const PlotChangeOptions& options);
// All at once, where nobody watches the cards. The board shows the outcome.
void RefreshItems(const UIPlotChangeParam& param, const std::vector<std::shared_ptr<PlotData>>& plots);
inline void RefreshItems(const UIPlotChangeParam& param) {
    RefreshItems(param, param.plots);
}

}  // namespace Zantor::PlotChangeRules
