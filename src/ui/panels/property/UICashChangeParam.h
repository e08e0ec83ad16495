// Money that came or went for several players.
#pragma once
#include <string>
#include <vector>

#include "foundation/panels/PanelParam.h"
#include "ui/panels/main_screen/UICashChangeData.h"

namespace Zantor {

struct UICashChangeParam : ClosingParam {
    std::vector<UICashChangeData> cashChanges;
    std::string title;
};

}  // namespace Zantor
