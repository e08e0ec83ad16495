// A bomb is thrown to a square.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UITouZhiZhaDanParam : ClosingParam {
    int casterSquare = 0;
    bool clockwise = true;
    int targetSquare = -1;
};

}  // namespace Zantor
