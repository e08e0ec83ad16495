// The magic card is shown.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIMagicParam : ClosingParam {};

}  // namespace Zantor
