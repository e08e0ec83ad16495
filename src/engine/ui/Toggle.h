// On or off; a click changes it. Its mark is shown while it is on.
#pragma once
#include "engine/scene/Component.h"
#include "engine/ui/Listeners.h"
#include "engine/ui/Pointer.h"

namespace engine {

class Toggle : public Component, public ClickReceiver {
public:
    bool IsOn() const { return on_; }
    void SetOn(bool on);          // tells the listeners when it changed
    void SetOnSilently(bool on);  // tells nobody

    bool Interactable() const { return interactable_; }
    void SetInteractable(bool interactable) { interactable_ = interactable; }

    int AddListener(std::function<void(bool)> listener) { return listeners_.Add(std::move(listener)); }
    void RemoveListener(int number) { listeners_.Remove(number); }
    void ClearListeners() { listeners_.Clear(); }

    void OnClick(const PointerEvent& event) override;
    void Bind(Binder& bind) override;
    void OnEnabled() override;

private:
    void Show();

    Ref<SceneObject> mark_;
    bool on_ = false;
    bool interactable_ = true;
    Listeners<bool> listeners_;
};

}  // namespace engine
