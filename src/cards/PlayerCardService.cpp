// Until cards have their effects, traps go off without harm.
#include "cards/PlayerCardService.h"

#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"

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

void PlayerCardService::ActiveDilei(const std::shared_ptr<PlotData>& plot, Players& damaged,
                                    Players& shielded) {
    ActiveDilei(plot, damaged, shielded, damaged, shielded);
}

void PlayerCardService::ActiveDilei(const std::shared_ptr<PlotData>& plot, Players& damaged,
                                    Players& shielded, Players& detonationDamaged,
                                    Players& detonationShielded) {
    plot->isHasDilei = false;
    plot->bombDuckDileiOwnerRoleId = 0;
}

void PlayerCardService::ActiveZhaYaoBao(const std::shared_ptr<PlotData>& plot, Players& damaged,
                                        Players& shielded) {
    ActiveZhaYaoBao(plot, damaged, shielded, damaged, shielded);
}

void PlayerCardService::ActiveZhaYaoBao(const std::shared_ptr<PlotData>& plot, Players& damaged,
                                        Players& shielded, Players& detonationDamaged,
                                        Players& detonationShielded) {
    plot->isHasZhaYaoBao = false;
    plot->bombDuckZhaYaoBaoOwnerRoleId = 0;
}

bool PlayerCardService::ActiveBombDuckDilei(const std::shared_ptr<PlotData>& plot, Action onClose,
                                            bool showTips) {
    const bool mined = std::exchange(plot->bombDuckDileiOwnerRoleId, 0) >= 1;
    if (onClose) onClose();
    return mined;
}

bool PlayerCardService::ShouldSkipUseCardPresentation(int cardId) {
    return cardId == 4 || cardId == 14 || cardId == 30 || cardId == 38 || cardId == 44 || cardId == 1002;
}

}  // namespace Zantor
