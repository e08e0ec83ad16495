// The pieces are bound to their players.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIBindPieceParam : PanelParam {
    std::shared_ptr<PlayerData> firstPlayerData;
};

}  // namespace Zantor
