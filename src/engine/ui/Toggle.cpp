#include "engine/ui/Toggle.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"

namespace engine {

void Toggle::SetOn(bool on) {
    if (on == on_) return;
    SetOnSilently(on);
    listeners_.Tell(on);
}

void Toggle::SetOnSilently(bool on) {
    on_ = on;
    Show();
}

void Toggle::Show() {
    if (mark_) mark_->SetActive(on_);
}

void Toggle::OnEnabled() {
    Show();
}

void Toggle::OnClick(const PointerEvent& event) {
    if (event.button == 0 && interactable_ && CanvasGroup::InteractableAt(Object())) SetOn(!on_);
}

void Toggle::Bind(Binder& bind) {
    bind("on", on_);
    bind.Optional("mark", mark_);
    bind("interactable", interactable_);
}

ZANTOR_CLASS(Toggle, "Toggle");

}  // namespace engine
