// A line of text that people write. A click gives it the focus, Return or a click elsewhere takes it away.
#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "engine/ui/Listeners.h"
#include "engine/ui/Pointer.h"

namespace engine {

class Text;

class TextField : public Component, public ClickReceiver {
public:
    const std::string& GetText() const { return text_; }
    void SetText(std::string text);          // tells the listeners when it changed
    void SetTextSilently(std::string text);  // tells nobody

    bool HasFocus() const;
    void Focus();
    void EndEditing();
    static TextField* Focused();  // none when no field has it

    // Told of every change; told once when the editing ends.
    Listeners<const std::string&> onChange, onEnd;

    void OnClick(const PointerEvent& event) override { Focus(); }
    void Bind(Binder& bind) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override { EndEditing(); }

private:
    void Show();

    Ref<Text> shown_;
    Ref<SceneObject> hint_;  // shown while the field is empty
    std::string text_;
    int maxLength_ = 0;
};

}  // namespace engine
