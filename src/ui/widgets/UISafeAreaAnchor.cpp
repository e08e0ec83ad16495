#include "ui/widgets/UISafeAreaAnchor.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "ui/widgets/Motion.h"
#include "ui/widgets/SafeArea.h"

namespace Zantor {

ZANTOR_CLASS(UISafeAreaAnchor, "UISafeAreaAnchor");

void UISafeAreaAnchor::Apply() {
    if (applying || !IsActiveAndEnabled() || !Object().Parent()) return;
    const engine::Transform& parent = Object().Parent()->GetTransform();
    const engine::Rect whole = parent.LocalRect();
    if (!parent.HasRect() || whole.width <= 0 || whole.height <= 0) return;

    const engine::Rect area = SafeArea::In(parent).value_or(whole);
    const engine::Vector2 min =
        (engine::Vector2(area.x, area.y) - engine::Vector2(whole.x, whole.y)) / whole.Size();
    const engine::Vector2 size = area.Size() / whole.Size();
    applying = true;
    SetAnchors(min + designAnchorMin * size, min + designAnchorMax * size);
    if (ConstrainsWidth()) {
        const float room = area.width - 2 * std::abs(GetTransform().AnchoredPosition().x);
        SetWidth(std::min(designWidth, std::max(room, 1.0f)));
    }
    applying = false;
}

// A stretched element follows its anchors.
bool UISafeAreaAnchor::ConstrainsWidth() const {
    return constrainTextWidth && designWidth > 0 && NearlyEqual(designAnchorMin.x, designAnchorMax.x);
}

// Writing what is there already would have everything laid out again.
void UISafeAreaAnchor::SetAnchors(engine::Vector2 min, engine::Vector2 max) {
    engine::Transform& transform = GetTransform();
    if (!Same(transform.AnchorMin(), min) || !Same(transform.AnchorMax(), max))
        transform.SetAnchors(min, max);
}
void UISafeAreaAnchor::SetWidth(float width) {
    engine::Transform& transform = GetTransform();
    const engine::Vector2 size{width, transform.SizeDelta().y};
    if (!Same(transform.SizeDelta(), size)) transform.SetSizeDelta(size);
}

void UISafeAreaAnchor::OnDisabled() {
    applying = true;
    SetAnchors(designAnchorMin, designAnchorMax);
    if (ConstrainsWidth()) SetWidth(designWidth);
    applying = false;
}

void UISafeAreaAnchor::Bind(engine::Binder& bind) {
    bind("designAnchorMin", designAnchorMin);
    bind("designAnchorMax", designAnchorMax);
    bind("constrainTextWidth", constrainTextWidth);
    bind("designWidth", designWidth);
}

}  // namespace Zantor
