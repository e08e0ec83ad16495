#include "ui/panels/setup/UIErrorTips.h"

#include "engine/platform/Device.h"
#include "engine/ui/Text.h"

namespace Zantor {

ZANTOR_CLASS(UIErrorTips, "UIErrorTips");

void UIErrorTips::ShowErrorTips(const std::string& tips, bool isExit) {
    errorTipsText->SetText(tips);
    exitBtn->SetActive(isExit);
}

void UIErrorTips::Bind(engine::Binder& bind) {
    bind("errorTipsText", errorTipsText);
    bind("exitBtn", exitBtn);
    bind.Method("ExitApp", [] { engine::Device::Quit(); });
}

}  // namespace Zantor
