// The start screen.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UISelectGameParam : PanelParam {
    bool canContinue = false;  // there is a saved game
};

}  // namespace Zantor
