// Whose turn begins.
#pragma once
#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIEnterRoundTipsParam : ClosingParam {
    std::shared_ptr<PlayerData> playerData;  // none means the current player
    std::function<bool()> isValid;           // false stops the banner
};

}  // namespace Zantor
