// A short notice about one player: "UIBadTips", "UIGoodTips".
#pragma once
#include <string>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UITipsParam : ClosingParam {
    std::string tips;
    std::shared_ptr<PlayerData> playerData;
};

}  // namespace Zantor
