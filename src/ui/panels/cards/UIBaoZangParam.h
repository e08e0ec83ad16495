// A player buries a treasure.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIBaoZangParam : ClosingParam {
    std::shared_ptr<PlayerData> player;
    int targetSquare = 0;
};

}  // namespace Zantor
