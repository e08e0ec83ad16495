// The stamp of a forced purchase is shown.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIQiangMaiAnimParam : ClosingParam {};

}  // namespace Zantor
