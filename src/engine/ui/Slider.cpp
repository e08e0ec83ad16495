/*
 * Keeps a value within its limits and shows it by the anchors of a fill and a handle. Presses and
 * drags go through Follow to SetValue, which rounds, clamps, redraws and then tells the listeners.
 */
#include "engine/ui/Slider.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

namespace engine {

void Slider::SetValue(float value) {
    const float before = value_;
    SetValueSilently(value);
    // Compared after rounding and clamping: 3.2 on a whole-number slider at 3 tells nobody.
    if (value_ != before) listeners_.Tell(value_);
}

void Slider::SetValueSilently(float value) {
    if (wholeNumbers_) value = std::round(value);
    // std::clamp needs its limits in order; if max_ lies below min_, the value becomes min_.
    value = std::clamp(value, min_, std::max(min_, max_));
    if (value == value_) return;
    value_ = value;
    Show();
}

void Slider::SetLimits(float min, float max) {
    min_ = min;
    max_ = max;
    SetValue(value_);
    // SetValue redraws only a changed value, but new limits move an unchanged one too: 5 stands at
    // 0.5 of 0 to 10 and at 0.25 of 0 to 20.
    Show();
}

void Slider::SetWholeNumbers(bool whole) {
    wholeNumbers_ = whole;
    SetValue(value_);
}

float Slider::Fraction() const {
    return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0;
}

void Slider::Show() {
    const float fraction = Fraction();
    if (fill_) {
        auto* image = fill_->Get<Image>();
        Transform& fill = fill_->GetTransform();
        if (image && image->Type() == ImageType::Filled)
            image->SetFillAmount(fraction);
        else
            fill.SetAnchors({0, fill.AnchorMin().y}, {fraction, fill.AnchorMax().y});
    }
    if (handle_) {
        Transform& handle = handle_->GetTransform();
        handle.SetAnchors({fraction, handle.AnchorMin().y}, {fraction, handle.AnchorMax().y});
        handle.SetAnchoredPosition({0, handle.AnchoredPosition().y});
    }
}

void Slider::Follow(const PointerEvent& event) {
    if (!interactable_ || event.button != 0 || !CanvasGroup::InteractableAt(Object())) return;
    SceneObject* shown = handle_ ? handle_.Get() : fill_.Get();
    // Measured along the parent, because the handle or fill itself moves with the value.
    const Transform& way = (shown && shown != &Object() ? shown->Parent() : &Object())->GetTransform();
    const Rect rect = way.LocalRect();
    if (rect.width <= 0) return;
    const float fraction = (way.ToLocal(Vector3(event.position, 0)).x - rect.x) / rect.width;
    // On a way from -100 with width 200, a touch at 50 gives 0.75, which is 7.5 between 0 and 10.
    SetValue(min_ + std::clamp(fraction, 0.0f, 1.0f) * (max_ - min_));
}

void Slider::OnPress(const PointerEvent& event) {
    Follow(event);
}
void Slider::OnDrag(const PointerEvent& event) {
    Follow(event);
}

void Slider::OnEnabled() {
    // Bind writes the value without showing it.
    Show();
}

void Slider::Bind(Binder& bind) {
    bind("min", min_);
    bind("max", max_);
    bind("value", value_);
    bind("wholeNumbers", wholeNumbers_);
    bind("interactable", interactable_);
    bind.Optional("fill", fill_);
    bind.Optional("handle", handle_);
}

ZANTOR_CLASS(Slider, "Slider");

}  // namespace engine
