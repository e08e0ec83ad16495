// A job to wait for. It is asked once a frame, and done at 1.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UILoadingParams : PanelParam {
    std::function<float()> loadAction;
    Action onComplete;
    float minLoadTime = 0;
    float minShowTime = 0;  // when there is no shortest time for loading

    void Complete() override { Run(onComplete); }
};

}  // namespace Zantor
