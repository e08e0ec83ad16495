// Which player became a turtle: "UIChangeWuGui".
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct ChangeWuGuiData : ClosingParam {
    int roleIndex = 0;
    Action onShow;
};

}  // namespace Zantor
