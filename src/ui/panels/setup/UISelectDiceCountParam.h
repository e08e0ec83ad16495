// A player chooses a number of steps: index 0 is one step, 5 is six.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UISelectDiceCountParam : PanelParam {
    std::function<void(int index)> switchSelected, conformSelected;

    void Complete() override { Run(conformSelected, 0); }
};

}  // namespace Zantor
