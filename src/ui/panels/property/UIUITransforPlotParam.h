// A square that changed hands: "UITransforPlot".
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;
struct PlotData;

struct UIUITransforPlotParam : PanelParam {
    std::shared_ptr<PlayerData> leftPlayer, rightPlayer;
    std::shared_ptr<PlotData> plotData;
    int cost = 0;
    std::string titleFormat, successText;
    Action callback;

    void Complete() override { Run(callback); }
};

}  // namespace Zantor
