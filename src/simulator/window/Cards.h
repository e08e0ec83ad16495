// The cards beside the reader. A click draws one over it.
#pragma once
#include "engine/animation/Tween.h"
#include "engine/ui/Pointer.h"
#include "simulator/window/TableScreen.h"

namespace engine {
class Image;
}

namespace simulator {

class TableCard : public TablePart, public engine::ClickReceiver {
public:
    void Show(int card, std::shared_ptr<engine::Sprite> picture);

    void Bind(engine::Binder& bind) override;
    void OnClick(const engine::PointerEvent& event) override;

private:
    int card_ = 0;
    engine::Ref<engine::SceneObject> body_;
    engine::Ref<engine::Image> picture_;
    engine::Tween swipe_;
};

// All prop cards, made from the one in the template.
class TableDeck : public engine::Component {
public:
    void OnStarted() override;
};

}  // namespace simulator
