// The pet card is shown.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIDogParam : ClosingParam {};

}  // namespace Zantor
