#include "foundation/panels/UIPanelMgr.h"

#include "ui/panels/cards/UIAddCardAnimParam.h"

namespace Zantor {

void UIPanelMgr::ShowCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) {
    if (param) param->Complete();
}

}  // namespace Zantor
