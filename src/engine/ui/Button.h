// Calls methods when clicked.
//
// The bindings of the template run first, in their order, then the listeners added by code.
#pragma once
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/ui/Listeners.h"
#include "engine/ui/Pointer.h"

namespace engine {

// A method of a component that a template names: OnClickBtn1, Select(2), panel:OnClickBtn1. Without an object
// it is the nearest component, from the button upwards, that has such a method.
struct ClickBinding {
    Ref<Component> target;
    std::string method;
    std::string argument;  // as it stands in the template; empty without one

    void Call() const;

    void Bind(Binder& bind);
    void Read(const FieldSource& source);
};

class Button : public Component, public ClickReceiver {
public:
    // Its own switch; clicks also need those of the groups above.
    bool Interactable() const { return interactable_; }
    void SetInteractable(bool interactable) { interactable_ = interactable; }
    bool TakesClicks() const;  // both

    int AddListener(std::function<void()> listener) { return listeners_.Add(std::move(listener)); }
    void RemoveListener(int number) { listeners_.Remove(number); }
    void ClearListeners() { listeners_.Clear(); }

    const std::vector<ClickBinding>& Bindings() const { return bindings_; }

    // What a click does, also when it is not interactable: who calls this has decided.
    void Click();

    void OnClick(const PointerEvent& event) override;
    void Bind(Binder& bind) override;

private:
    std::vector<ClickBinding> bindings_;
    Listeners<> listeners_;
    bool interactable_ = true;
};

}  // namespace engine
