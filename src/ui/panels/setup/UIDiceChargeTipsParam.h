// The dice have to be charged.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIDiceChargeTipsParam : PanelParam {
    Action onFullyCharged;

    void Complete() override { Run(onFullyCharged); }
};

}  // namespace Zantor
