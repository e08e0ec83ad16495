/*
 * Lets a selected card float on a sine wave and starts or stops its sweep of light. OnLateUpdate
 * adds appliedOffset to the card's position, and RemoveOffset takes it off before the next frame's
 * updates. The two must alternate, or offsets would add up.
 */
#include "ui/widgets/UIMainCardSelectedMotion.h"

#include <numbers>

#include "engine/animation/Tween.h"
#include "engine/core/Clock.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {

ZANTOR_CLASS(UIMainCardSelectedMotion, "UIMainCardSelectedMotion");

void UIMainCardSelectedMotion::SetSelected(bool value) {
    if (value == selected) return;
    selected = value;
    RemoveOffset();
    phase = 0;
    selected ? PlaySweep() : StopSweep();
}

void UIMainCardSelectedMotion::PlaySweep() {
    if (!sweep) {
        sweep = &Object().GetOrAdd<UIImageSweepLight>();
        sweep->SetPlayOnEnable(false);
        sweep->ConfigureAppearance({254 / 255.0f, 248 / 255.0f, 176 / 255.0f, 80 / 255.0f}, 0.18f, 1, -135, 2,
                                   2);
    }
    sweep->SetEnabled(true);
    sweep->PlaySweep();
}

void UIMainCardSelectedMotion::StopSweep() {
    if (!sweep) return;
    sweep->StopSweep();
    sweep->SetEnabled(false);
}

void UIMainCardSelectedMotion::RemoveOffset() {
    if (appliedOffset == engine::Vector3(0, 0, 0)) return;
    // At another height the card has been placed anew without the offset. Left at 106 with offset
    // 6, it returns to 100; set to 200 by a layout, it stays there.
    if (std::abs(GetTransform().AnchoredPosition().y - left_) < 0.01f)
        GetTransform().SetLocalPosition(GetTransform().LocalPosition() - appliedOffset);
    appliedOffset = {0, 0, 0};
}

void UIMainCardSelectedMotion::OnLateUpdate() {
    if (!selected || engine::Tween::AnyOn(GetTransform())) return;
    // Half a wave takes halfSeconds.
    phase += engine::Clock::UnscaledDelta() * std::numbers::pi_v<float> / halfSeconds;
    appliedOffset = {0, std::sin(phase) * height, 0};
    GetTransform().SetLocalPosition(GetTransform().LocalPosition() + appliedOffset);
    left_ = GetTransform().AnchoredPosition().y;
}

void UIMainCardSelectedMotion::OnEnabled() {
    // Cleared first, since SetSelected returns early for an unchanged value. OnDisabled leaves
    // selected as it is, so the motion resumes here.
    if (!std::exchange(selected, false)) return;
    SetSelected(true);
}

void UIMainCardSelectedMotion::OnDisabled() {
    RemoveOffset();
    StopSweep();
}

void UIMainCardSelectedMotion::Bind(engine::Binder& bind) {
    bind("selected", selected);
    bind.Optional("sweep", sweep);
}

}  // namespace Zantor
