// A piece is shot to another square.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIDanGongParam : ClosingParam {
    std::shared_ptr<PlayerData> player;
    int targetSquare = 0;
};

}  // namespace Zantor
