/*
 * Centres a background in its parent's usable area, scales it and adds a slow hover. Apply does
 * the whole work, in each late update and when the rectangle changes: it takes back the last shift
 * of the fixed controls, sets size and scale, and finally moves the background and shifts those
 * controls the opposite way. The flag applying keeps its own changes to the transform from
 * starting it again through OnRectChanged. layoutPosition is the place without hover, to which
 * OnDisabled returns.
 */
#include "ui/widgets/UIMenuBackgroundFit.h"

#include <algorithm>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "ui/widgets/Motion.h"
#include "ui/widgets/SafeArea.h"

namespace Zantor {

ZANTOR_CLASS(UIMenuBackgroundFit, "UIMenuBackgroundFit");

void UIMenuBackgroundFit::OnEnabled() {
    // At time 0 the hover offset is zero, so the background starts from its resting place.
    hoverElapsed = 0;
    Apply();
}

void UIMenuBackgroundFit::OnLateUpdate() {
    hoverElapsed += engine::Clock::UnscaledDelta();
    Apply();
}

void UIMenuBackgroundFit::OnDisabled() {
    RestoreFixedControls();
    applying = true;
    // Until Apply has once got through, layoutPosition is no real place.
    if (hasLayout) GetTransform().SetAnchoredPosition(layoutPosition);
    applying = false;
    hoverElapsed = 0;
}

void UIMenuBackgroundFit::Collect() {
    // Runs a single time: buttons and controls added later have no part in the fitting.
    if (std::exchange(collected_, true)) return;
    for (auto* button : Object().GetAllInChildren<engine::Button>(true)) buttons.emplace_back(button);
    Object().Visit(true, [this](engine::SceneObject& object) {
        if (object.Name() == "btns" && &object != &Object()) fixedControls.push_back({&object});
        return true;
    });
}

void UIMenuBackgroundFit::Apply() {
    if (applying || !IsActiveAndEnabled() || !Object().Parent()) return;
    const engine::Transform& parent = Object().Parent()->GetTransform();
    const engine::Rect whole = parent.LocalRect();
    if (!parent.HasRect() || whole.width <= 0 || whole.height <= 0) return;
    const auto safe = respectSafeArea ? SafeArea::In(parent) : std::nullopt;
    const engine::Rect area = safe.value_or(whole);

    applying = true;
    Collect();
    // Must come before the buttons are measured, as a shifted control would distort their
    // distances. ApplyHover also overwrites the stored offsets, after which the old shift could no
    // longer be undone.
    RestoreFixedControls();
    engine::Transform& transform = GetTransform();
    constexpr engine::Vector2 Middle{0.5f, 0.5f};
    if (!Same(transform.AnchorMin(), Middle) || !Same(transform.AnchorMax(), Middle))
        transform.SetAnchors(Middle, Middle);
    if (!Same(transform.Pivot(), Middle)) transform.SetPivot(Middle);
    const engine::Vector2 size = DrawnSize();
    if (!Same(transform.SizeDelta(), size)) transform.SetSizeDelta(size);
    // Anchors and pivot are in the middle, so the position is the distance between the centres. A
    // parent from 0 to 1000 with a usable area from 100 to 1000 gives 550 - 500 = 50.
    layoutPosition = area.Center() - whole.Center();
    hasLayout = true;
    const float scale = FittingScale(size, area.Size());
    if (!NearlyEqual(transform.LocalScale().x, scale)) transform.SetLocalScale({scale, scale, scale});
    ApplyHover(HoverOffset());
    applying = false;
}

engine::Vector2 UIMenuBackgroundFit::DrawnSize() {
    auto* background = Object().Get<engine::Image>();
    const auto sprite = background ? background->ActiveSprite() : nullptr;
    if (!sprite || sprite->Size().x <= 0 || sprite->Size().y <= 0) return referenceSize;
    background->SetKeepAspect(true);
    // The width is fixed and the height follows the sprite: one of 1000 by 500 is drawn 2244 by
    // 1122.
    return {referenceSize.x, referenceSize.x * sprite->Size().y / sprite->Size().x};
}

// No button comes nearer to the edge of the room than EdgeOfButtons.
float UIMenuBackgroundFit::FittingScale(engine::Vector2 size, engine::Vector2 room) {
    const bool known = size.x > 0 && size.y > 0;
    // Buttons can only lower this value. A background of 2000 by 1000 in a room of 1000 by 500
    // starts at 0.5 * 1.08 = 0.54; a button corner 950 from the middle allows 488 / 950, about
    // 0.51.
    float scale = (known ? std::min(room.x / size.x, room.y / size.y) : 1) * presentationScale;
    // At least 1, so that a tiny room doesn't make the scale zero or negative.
    const engine::Vector2 limit = glm::max(room / 2.0f - EdgeOfButtons, engine::Vector2(1, 1));
    for (auto& button : buttons) {
        if (!button) continue;
        for (const engine::Vector3& corner : button->GetTransform().WorldCorners()) {
            // Measured in the background's own units, which its present scale doesn't affect.
            const engine::Vector2 from = glm::abs(engine::Vector2(GetTransform().ToLocal(corner)));
            for (int axis = 0; axis < 2; ++axis)
                if (from[axis] > 0.001f) scale = std::min(scale, limit[axis] / from[axis]);
        }
    }
    return scale;
}

engine::Vector2 UIMenuBackgroundFit::HoverOffset() const {
    const float angle = 2 * std::numbers::pi_v<float> * hoverElapsed / std::max(hoverPeriod, 0.1f);
    // Sideways it swings at three quarters of the speed, so the path repeats after four periods,
    // 19.2 seconds at 4.8 each.
    return hoverAmplitude * engine::Vector2(std::sin(0.75f * angle), std::sin(angle));
}

void UIMenuBackgroundFit::ApplyHover(engine::Vector2 offset) {
    GetTransform().SetAnchoredPosition(layoutPosition + offset);
    const engine::Vector3 inWorld = Object().Parent()->GetTransform().VectorToWorld({offset, 0});
    for (auto& control : fixedControls) {
        if (!control.object) continue;
        // The hover is carried from the parent's space through the world into that of the
        // control's parent, where scale may differ, and negated to cancel the movement.
        control.offset = -control.object->Parent()->GetTransform().VectorToLocal(inWorld);
        engine::Transform& transform = control.object->GetTransform();
        transform.SetLocalPosition(transform.LocalPosition() + control.offset);
    }
}

void UIMenuBackgroundFit::RestoreFixedControls() {
    for (auto& control : fixedControls) {
        if (!control.object) continue;
        engine::Transform& transform = control.object->GetTransform();
        // The stored offset is cleared along the way, so a second call shifts nothing.
        transform.SetLocalPosition(transform.LocalPosition() - std::exchange(control.offset, {0, 0, 0}));
    }
}

void UIMenuBackgroundFit::Bind(engine::Binder& bind) {
    bind("referenceSize", referenceSize);
    bind("respectSafeArea", respectSafeArea);
    bind("presentationScale", presentationScale);
    bind("hoverAmplitude", hoverAmplitude);
    bind("hoverPeriod", hoverPeriod);
}

}  // namespace Zantor
