// A tornado goes round the board.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UILongJuanFengParam : ClosingParam {
    std::shared_ptr<PlayerData> player;
};

}  // namespace Zantor
