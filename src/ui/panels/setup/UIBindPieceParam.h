// The pieces are bound to their players.
#pragma once
#include <optional>

#include "engine/core/Vectors.h"
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIBindPieceParam : PanelParam {
    std::shared_ptr<PlayerData> firstPlayerData;
    std::optional<engine::Vector3> firstCardAt;  // where his card lies on the screen already
};

}  // namespace Zantor
