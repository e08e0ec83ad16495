// Who won, and who lost.
#pragma once
#include <vector>

#include "foundation/panels/PanelParam.h"

namespace Zantor {

struct PlayerData;

struct UIWinParam : ClosingParam {  // the callback goes on to "UIPlayAgain"
    std::shared_ptr<PlayerData> winPlayer;
    std::vector<std::shared_ptr<PlayerData>> losePlayers;
};

}  // namespace Zantor
