// A square that is bought whether its owner likes it or not.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;
struct PlotData;

struct UIQiangMaiPlotParam : PanelParam {
    std::shared_ptr<PlayerData> buyPlayer, sellPlayer;
    std::shared_ptr<PlotData> plotData;
    int cost = 0;
    bool payCostInPanel = false;
    std::string titleFormat;  // with one placeholder
    Action buyCallback;

    void Complete() override { Run(buyCallback); }
};

}  // namespace Zantor
