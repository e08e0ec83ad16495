// Moves its content behind a viewport that is smaller, by dragging and with the wheel. The content never
// leaves the viewport's edges.
#pragma once
#include "engine/scene/Component.h"
#include "engine/ui/Pointer.h"

namespace engine {

class SceneObject;

class ScrollView : public Component, public DragReceiver {
public:
    SceneObject* Content() const { return content_.Get(); }
    SceneObject* Viewport() const;  // the object of the view itself unless the template names one

    bool Horizontal() const { return horizontal_; }
    bool Vertical() const { return vertical_; }

    // 0 shows the left or lower end of the content, 1 the right or upper one.
    float HorizontalPosition() const { return Position(0); }
    void SetHorizontalPosition(float position) { SetPosition(0, position); }

    void StopMovement() { speed_ = {0, 0}; }

    void Bind(Binder& bind) override;
    void OnLateUpdate() override;
    void OnDisabled() override { StopMovement(); }
    void OnDragBegan(const PointerEvent& event) override;
    void OnDrag(const PointerEvent& event) override;
    void OnDragEnded(const PointerEvent& event) override { dragged_ = false; }

private:
    Rect ContentInViewport() const;
    float Position(int axis) const;
    void SetPosition(int axis, float position);
    void MoveContent(Vector2 way);  // in the viewport's space, no further than the edges

    Ref<SceneObject> content_, viewport_;
    bool horizontal_ = true, vertical_ = true;
    bool dragged_ = false;
    Vector2 speed_{0, 0};
};

}  // namespace engine
