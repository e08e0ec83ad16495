/*
 * Moves the content by changing its anchored position. Dragging, the wheel, gliding after a drag
 * and setting a position all end in MoveContent, which measures both rectangles in the viewport's
 * space and keeps to the edges. OnDrag also notes the speed, with which OnLateUpdate glides on
 * after the release.
 */
#include "engine/ui/ScrollView.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Input.h"

namespace engine {
namespace {
constexpr float WheelStep = 80;
constexpr float SlowDown = 0.135f;  // what is left of the speed after a second
}  // namespace

SceneObject* ScrollView::Viewport() const {
    return viewport_ ? viewport_.Get() : &Object();
}

Rect ScrollView::ContentInViewport() const {
    const Transform& viewport = Viewport()->GetTransform();
    const auto corners = content_->GetTransform().WorldCorners();
    const Vector3 low = viewport.ToLocal(corners[0]), high = viewport.ToLocal(corners[2]);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

float ScrollView::Position(int axis) const {
    if (!content_) return 0;
    const Rect view = Viewport()->GetTransform().LocalRect(), content = ContentInViewport();
    // With a view 400 wide and a content of 1000, 600 are hidden; if 150 of them lie to the left,
    // the position is 0.25.
    const float hidden = content.Size()[axis] - view.Size()[axis];
    if (hidden <= 0) return 0;
    const float before = axis == 0 ? view.x - content.x : view.y - content.y;
    return std::clamp(before / hidden, 0.0f, 1.0f);
}

void ScrollView::SetPosition(int axis, float position) {
    if (!content_) return;
    const Rect view = Viewport()->GetTransform().LocalRect(), content = ContentInViewport();
    const float hidden = std::max(0.0f, content.Size()[axis] - view.Size()[axis]);
    const float before = axis == 0 ? view.x - content.x : view.y - content.y;
    Vector2 way{0, 0};
    // The reverse of Position: from 150 hidden on the left to position 0.5 of 600, the way is 150
    // - 300 = -150, to the left.
    way[axis] = before - std::clamp(position, 0.0f, 1.0f) * hidden;
    MoveContent(way);
}

void ScrollView::MoveContent(Vector2 way) {
    const Rect view = Viewport()->GetTransform().LocalRect(), content = ContentInViewport();
    const Vector2 low(content.x - view.x, content.y - view.y);
    const Vector2 hidden = content.Size() - view.Size();
    for (int axis = 0; axis < 2; ++axis) {
        // Where nothing scrolls, the content stays where it was laid out.
        if (way[axis] == 0 && !(axis == 0 ? horizontal_ : vertical_)) continue;
        // A content that fits stays at the left, or at the top.
        const float rest = axis == 0 ? 0 : -hidden.y;
        // The content's low edge may lie from -hidden to 0 relative to the view's. If a content
        // 200 high fits a view of 300, hidden is -100, so its low edge rests at 100 and the tops
        // meet.
        const float wanted =
            hidden[axis] <= 0 ? rest : std::clamp(low[axis] + way[axis], -hidden[axis], 0.0f);
        way[axis] = wanted - low[axis];
    }
    if (way == Vector2(0, 0)) return;
    Transform& moved = content_->GetTransform();
    // The way is in the viewport's space, but the anchored position counts in the parent's, which
    // may be scaled or turned differently.
    const Vector3 world = Viewport()->GetTransform().VectorToWorld(Vector3(way, 0));
    const SceneObject* parent = content_->Parent();
    const Vector3 local = parent ? parent->GetTransform().VectorToLocal(world) : world;
    moved.SetAnchoredPosition(moved.AnchoredPosition() + Vector2(local));
}

void ScrollView::OnDragBegan(const PointerEvent& event) {
    dragged_ = true;
    StopMovement();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (!content_) return;
    Vector2 way(Viewport()->GetTransform().VectorToLocal(Vector3(event.delta, 0)));
    if (!horizontal_) way.x = 0;
    if (!vertical_) way.y = 0;
    MoveContent(way);
    // A frame that took no time keeps the former speed, as there is nothing to divide by.
    if (const float seconds = Clock::UnscaledDelta(); seconds > 0) speed_ = way / seconds;
}

void ScrollView::OnLateUpdate() {
    if (!content_) return;
    const Input& input = Input::Of(Object().GetScene());
    if (input.Wheel() != 0) {
        SceneObject* under = Pointer::ObjectAt(Object().GetScene(), input.PointerPosition());
        // Only the view under the pointer scrolls, and not when something outside it lies on top.
        if (under && under->IsBelow(Object()))
            MoveContent(vertical_ ? Vector2(0, -input.Wheel() * WheelStep)
                                  : Vector2(input.Wheel() * WheelStep, 0));
    }
    if (dragged_ || speed_ == Vector2(0, 0)) return;
    const float seconds = Clock::UnscaledDelta();
    // The power makes gliding independent of the frame rate: two steps of half a second leave
    // 0.367 * 0.367, the same 0.135 as one whole second.
    speed_ *= std::pow(SlowDown, seconds);
    // Slowing down by a factor never reaches zero, so the rest is cut off here.
    if (glm::dot(speed_, speed_) < 1) speed_ = {0, 0};
    MoveContent(speed_ * seconds);
}

void ScrollView::Bind(Binder& bind) {
    bind("content", content_);
    bind.Optional("viewport", viewport_);
    bind("horizontal", horizontal_);
    bind("vertical", vertical_);
}

ZANTOR_CLASS(ScrollView, "ScrollView");

}  // namespace engine
