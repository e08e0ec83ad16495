// Covers everything while the board is away. Only its owner closes it; at the worst it offers the way out.
#pragma once
#include "foundation/panels/UIPanelBase.h"

namespace engine {
class Button;
class Text;
}  // namespace engine

namespace Zantor {

class UIDisconnectBLE : public UIPanelBase {
public:
    void Bind(engine::Binder& bind) override;
    void OnShow(std::shared_ptr<PanelParam> uiParams) override;
    void OnBack() override {}

private:
    void ExitApp();

    engine::Ref<engine::Text> errorTipsText;
    engine::Ref<engine::Button> exitBtn;
};

}  // namespace Zantor
