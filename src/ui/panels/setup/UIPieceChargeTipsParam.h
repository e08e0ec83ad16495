// The piece of a role has to be charged.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIPieceChargeTipsParam : PanelParam {
    int roleId = 0;
    Action onFullyCharged;

    void Complete() override { Run(onFullyCharged); }
};

}  // namespace Zantor
