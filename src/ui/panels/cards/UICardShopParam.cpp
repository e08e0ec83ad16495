#include "ui/panels/cards/UICardShopParam.h"

#include "game/flow/GameControlMgr.h"

namespace Zantor {

void UICardShopParam::Complete() {
    if (onClose)
        Run(onClose);
    else
        GameControlMgr::Instance()->NextPlayer();
}

}  // namespace Zantor
