#include "ui/panels/property/UIGoBrokeParam.h"

#include "game/flow/GameControlMgr.h"

namespace Zantor {

void UIGoBrokeParam::Complete() {
    GameControlMgr::Instance()->GoBroke(playerData);
}

}  // namespace Zantor
