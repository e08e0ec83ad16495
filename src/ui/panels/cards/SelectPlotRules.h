// Which of the offered squares may be chosen. "UISelectPlot"
#pragma once
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor::SelectPlotRules {

bool IsCanSelect(const UISelectPlotParam& param, int index);
// The index itself, or the next one forward or backward that may be chosen. It stays when there is none.
int CheckCanSelect(const UISelectPlotParam& param, int index, bool forward);

}  // namespace Zantor::SelectPlotRules
