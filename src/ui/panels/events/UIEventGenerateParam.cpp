#include "ui/panels/events/UIEventGenerateParam.h"

#include "game/flow/GameControlMgr.h"

namespace Zantor {

void UIEventGenerateParam::Complete() {
    GameControlMgr::Instance()->NextPlayer();
}

}  // namespace Zantor
