// Whether to play with the tutorial.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIGuideSwitchParam : PanelParam {
    Action onSelected;

    void Complete() override { Run(onSelected); }
};

}  // namespace Zantor
