#include "ui/panels/setup/UIGuide.h"

#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "ui/panels/setup/UIGuideParam.h"

namespace Zantor {

ZANTOR_CLASS(UIGuide, "UIGuide");

// Closed without being completed, the step is no longer current.
void UIGuide::OnClose() {
    const auto param = std::dynamic_pointer_cast<UIGuideParam>(BotParameters());
    const auto data = GameControlMgr::Instance()->GameControlData();
    if (param && param->config && data && data->curGuideId == param->config->id) data->curGuideId = 0;
    ThinPanel::OnClose();
}

}  // namespace Zantor
