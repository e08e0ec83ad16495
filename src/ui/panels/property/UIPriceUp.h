// By how much all prices have risen. It closes by itself.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/property/UUIPriceUpParam.h"

namespace engine {
class Text;
}

namespace Zantor {

class UIPriceUp : public PanelAbout<UUIPriceUpParam> {
public:
    static constexpr float DisplaySeconds = 2;

    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Replaced(UUIPriceUpParam& earlier) override { Answer(earlier); }

private:
    struct Rise {
        double delay, duration;
        float startScale, rise;
    };
    static void Enter(engine::SceneObject& element, const Rise& rise);

    engine::Ref<engine::Text> desc;
    engine::Ref<engine::SceneObject> upArrow;
};

}  // namespace Zantor
