// The compass points at one of several squares.
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UICompassParam : ClosingParam {
    std::shared_ptr<PlayerData> player;
    int targetSquare = 0;
    std::vector<int> candidateSquares;
};

}  // namespace Zantor
