// A bomb passes to a player.
#pragma once
#include "foundation/panels/PanelParam.h"
#include "game/GameTypes.h"

namespace Zantor {

struct PlayerData;

struct UIBombAnimParam : ClosingParam {
    CardType cardType{};
    std::shared_ptr<PlayerData> givePlayer, getPlayer;  // the giver may be none
};

}  // namespace Zantor
