// By how many percent the prices have risen: "UIPriceUp".
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UUIPriceUpParam : ClosingParam {
    int upValue = 0;
};

}  // namespace Zantor
