// Traps on the way. Until cards have their effects, they go off without harm.
#include "cards/PlayerCardService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"

namespace Zantor {

bool PlayerCardService::ActivePathTrap() {
    if (std::exchange(_player->activeLuZhang, false)) {
    } else if (std::exchange(_player->activeZhaYaoBao, false)) {
        pendingZhaYaoBao_ = true;
    } else if (std::exchange(_player->activeBanDao, false)) {
        pendingBanDao_ = true;
    } else {
        return false;
    }
    _player->MovementService().ChangeToWaitMovePieceAfterPassCardShop();
    return true;
}

void PlayerCardService::ShowBaoZha(Action onClose, int explosiveSquare) {
    if (onClose) onClose();
}

void PlayerCardService::ShowBanDao(Action onClose) {
    if (onClose) onClose();
}

}  // namespace Zantor
