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

engine::Routine PlayerCardService::PlayRoadblockTrigger(int startSquare, int targetSquare, bool clockwise) {
    co_return;
}
void PlayerCardService::GotoWaitPickUpPiece() {
    _player->MovementService().ChangeToWaitMovePieceAfterPassCardShop();
    NotifyUseCardDoneCallback();
}

bool PlayerCardService::CheckAttachedDingShiZhaDan(const Plot& plot, Players& damaged, Players& shielded,
                                                   Players& detonationDamaged, Players& detonationShielded) {
    return false;
}
engine::Routine PlayerCardService::SettleAttachedTimeBombCountdown(std::string reason) {
    co_return;
}
engine::Routine PlayerCardService::SettleTimeBombOnTurnEnd() {
    return SettleAttachedTimeBombCountdown("持有者回合结束");
}
engine::Routine PlayerCardService::SettleTimeBombOnHolderTransfer() {
    return SettleAttachedTimeBombCountdown("持有者移动后转移");
}

int PlayerCardService::GetCurrentDirectionStepToPlot(int square) const {
    return _player->MovementService().GetCurrentDirectionStepToPlot(square);
}

}  // namespace Zantor
