// A message with one button. A bot presses it as well.
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "foundation/panels/PanelFrame.h"
#include "game/model/PanelRecords.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

class UICommonMessage : public PanelAbout<CommonMessageData> {
public:
    void OnConfirm() { CloseSelf(); }
    void BotStep(const std::shared_ptr<PlayerData>&) override {
        UIBoardButtonFeedback::ClickBot(this, confirmBtn.Get(), [this] { OnConfirm(); });
    }

    void Bind(engine::Binder& bind) override {
        bind("result", result);
        bind("desc", desc);
        bind("confirmBtn", confirmBtn);
        bind.Method("OnConfirm", [this] { OnConfirm(); });
    }

protected:
    void Show() override {
        ShowContent();
        if (param->onShow) param->onShow();
    }

private:
    void ShowContent() {
        result->SetText(param->tips1);
        desc->SetText(param->tips2);
    }

    engine::Ref<engine::Text> result, desc;
    engine::Ref<engine::Button> confirmBtn;
};
ZANTOR_CLASS(UICommonMessage, "UICommonMessage");

}  // namespace Zantor
