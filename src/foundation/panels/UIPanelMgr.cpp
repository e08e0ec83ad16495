#include "foundation/panels/UIPanelMgr.h"

#include "ui/panels/cards/UIAddCardAnim.h"

namespace Zantor {

void UIPanelMgr::ShowCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) {
    if (!param) return;
    auto onCardCollected = std::exchange(param->onCardCollected, nullptr);
    auto onClose = std::exchange(param->onClose, nullptr);
    if (onCardCollected) onCardCollected();
    if (onClose) onClose();
}

}  // namespace Zantor
