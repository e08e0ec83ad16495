/*
 * Switches between the raised and the lowered look. A press holds the look down and starts the
 * same clock as Tap; OnUpdate raises it once the finger is gone and the shortest time has passed.
 * Disabling raises it at once.
 */
#include "engine/ui/PressedLook.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

namespace engine {

void PressedLook::OnPress(const PointerEvent&) {
    auto* button = Object().Get<Button>();
    if ((button && !button->Interactable()) || !CanvasGroup::InteractableAt(Object())) return;
    held_ = true;
    Tap();
}

void PressedLook::Tap() {
    since_ = Clock::UnscaledTime();
    Show(true);
}

void PressedLook::OnUpdate() {
    if (down_ && !held_ && Clock::UnscaledTime() - since_ >= ShortestTime) Show(false);
}

void PressedLook::OnDisabled() {
    held_ = false;
    Show(false);
}

void PressedLook::Show(bool down) {
    // Keeps rest_ right: lowering twice from y 50 with a depth of 8 would store 42 as the resting
    // place, and the label would never return to 50.
    if (down == down_) return;
    down_ = down;
    if (face_) face_->SetOverrideSprite(down ? pressed_ : nullptr);
    if (!label_) return;
    Transform& label = label_->GetTransform();
    // A panel that closes under the press puts it back itself, so the way back is no step but a place.
    if (down) rest_ = label.AnchoredPosition();
    label.SetAnchoredPosition(down ? rest_ - Vector2(0, depth_) : rest_);
}

void PressedLook::Bind(Binder& bind) {
    bind("face", face_);
    bind.Optional("label", label_);
    bind("pressed", pressed_);
    bind("depth", depth_);
}

ZANTOR_CLASS(PressedLook, "PressedLook");

}  // namespace engine
