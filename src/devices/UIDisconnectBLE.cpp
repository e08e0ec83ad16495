/*
 * Shows a message and, when asked to, a button that quits the app; OnShow fills both from the
 * param it is given.
 */
#include "devices/UIDisconnectBLE.h"

#include "devices/UIDisconnectBLEParam.h"
#include "engine/platform/Device.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"

namespace Zantor {

ZANTOR_CLASS(UIDisconnectBLE, "UIDisconnectBLE");

void UIDisconnectBLE::Bind(engine::Binder& bind) {
    bind("errorTipsText", errorTipsText);
    bind("exitBtn", exitBtn);
    bind.Method("ExitApp", [this] { ExitApp(); });
}

void UIDisconnectBLE::OnShow(std::shared_ptr<PanelParam> uiParams) {
    UIPanelBase::OnShow(uiParams);
    // Without a param, or with one of another type, the cast gives null: the text is emptied and
    // the button hidden.
    const auto param = std::dynamic_pointer_cast<UIDisconnectBLEParam>(uiParams);
    errorTipsText->SetText(param ? param->Tips : "");
    exitBtn->Object().SetActive(param && param->IsExit);
}

void UIDisconnectBLE::ExitApp() {
    engine::Device::Quit();
}

}  // namespace Zantor
