// Who went broke stands in the last light, in a barrel. The game goes on without him when it closes.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UIGoBrokeParam.h"

namespace engine {
class Text;
}

namespace Zantor {

class RoleSpinePlayer;

class UIGoBroke : public PanelAbout<UIGoBrokeParam> {
public:
    static constexpr float DisplaySeconds = 2;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Replaced(UIGoBrokeParam& earlier) override { Answer(earlier); }

private:
    engine::Routine CloseAfterAWhile();

    engine::Ref<engine::Text> desc;
    engine::Ref<RoleSpinePlayer> roleSpine;
};

}  // namespace Zantor
