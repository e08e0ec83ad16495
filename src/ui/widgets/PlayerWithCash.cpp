/*
 * Shows a player's figure in a mood and his cash with it. The amount is written only when
 * SetPlayerData returns true; otherwise the old one stays.
 */
#include "ui/widgets/PlayerWithCash.h"

#include "game/model/PlayerData.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(PlayerWithCash, "PlayerWithCash");

void PlayerWithCash::Show(const std::shared_ptr<PlayerData>& player, RoleSpineAnimation mood) {
    if (role->SetPlayerData(player, mood)) cash->Show(player->cash);
}

void PlayerWithCash::Bind(engine::Binder& bind) {
    bind("role", role);
    bind("cash", cash);
}

}  // namespace Zantor
