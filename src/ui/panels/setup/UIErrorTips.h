// An error that covers everything, and maybe the way out of the app. It stays until it is hidden.
#pragma once
#include "foundation/panels/PanelFrame.h"

namespace engine {
class Text;
}

namespace Zantor {

class UIErrorTips : public PanelAbout<> {
public:
    void ShowErrorTips(const std::string& tips, bool isExit);

    void OnBack() override {}
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override {}

private:
    engine::Ref<engine::Text> errorTipsText;
    engine::Ref<engine::SceneObject> exitBtn;
};

}  // namespace Zantor
