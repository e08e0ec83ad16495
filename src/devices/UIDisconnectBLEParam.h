// The board is not connected.
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct UIDisconnectBLEParam : PanelParam {
    std::string Tips;
    bool IsExit = false;  // offers to leave the app
};

}  // namespace Zantor
