// A square offered in exchange for one of the player's own.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlotData;

struct UIMsgParam : PanelParam {
    std::string title;
    Action onConfirm, onCancel;
    std::shared_ptr<PlotData> plotData1;  // his own
    std::shared_ptr<PlotData> plotData2;  // the offered one

    void Complete() override { Run(onConfirm); }
};

}  // namespace Zantor
