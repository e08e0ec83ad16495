// Who went broke. The game goes on without him when the panel closes.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIGoBrokeParam : PanelParam {
    std::shared_ptr<PlayerData> playerData;

    void Complete() override;
};

}  // namespace Zantor
