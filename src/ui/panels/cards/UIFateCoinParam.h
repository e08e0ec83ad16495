// A coin decides between two squares.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIFateCoinParam : ClosingParam {
    std::shared_ptr<PlayerData> player;
    int targetSquare = 0;  // 9 or 27
};

}  // namespace Zantor
