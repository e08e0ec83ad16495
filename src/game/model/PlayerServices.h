// The three services of one player, who lives at least as long as they do.
#pragma once
#include "cards/PlayerCardService.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlayerMovementService.h"

namespace Zantor {

struct PlayerServices {
    explicit PlayerServices(const std::shared_ptr<PlayerData>& player)
        : finance(player), card(player), movement(player) {}

    PlayerFinanceService finance;
    PlayerCardService card;
    PlayerMovementService movement;
};

}  // namespace Zantor
