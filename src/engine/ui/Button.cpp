#include "engine/ui/Button.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"

namespace engine {
namespace {

const BoundMethod* FindMethod(const Binder& bind, std::string_view name) {
    for (auto& method : bind.methods)
        if (method.name == name) return &method;
    return nullptr;
}

Component* FindTarget(SceneObject* from, bool upwards, std::string_view method) {
    for (; from; from = upwards ? from->Parent() : nullptr)
        for (auto& component : from->Components()) {
            Binder bind;
            component->Bind(bind);
            if (FindMethod(bind, method)) return component.get();
        }
    return nullptr;
}

bool IsObject(Managed& candidate) {
    return dynamic_cast<SceneObject*>(&candidate) != nullptr;
}

}  // namespace

void ClickBinding::Call() const {
    if (!target) return;
    Binder bind;
    target->Bind(bind);
    if (auto* found = FindMethod(bind, method))
        found->call(argument);
    else
        LogError("{0} has no method {1}", target->ClassName(), method);
}

void ClickBinding::Bind(Binder& bind) {
    bind("target", target);
    bind("method", method);
    bind("argument", argument);
}

void ClickBinding::Read(const FieldSource& source) {
    method = source.Text();
    if (auto open = method.find('('); open != std::string::npos && method.ends_with(')')) {
        argument = method.substr(open + 1, method.size() - open - 2);
        method.resize(open);
    }
    SceneObject* object = &source.Object();
    const auto colon = method.find(':');
    if (colon != std::string::npos) {
        auto found = source.References(method.substr(0, colon), IsObject, typeid(SceneObject));
        if (found.size() != 1) throw FieldError("'" + method + "' names no single object");
        object = static_cast<SceneObject*>(found[0]);
        method.erase(0, colon + 1);
    }
    target = FindTarget(object, colon == std::string::npos, method);
    if (!target) throw FieldError("nobody has a method '" + method + "'");
}

void Button::Click() {
    Ref<Button> self = this;
    const auto bindings = bindings_;
    for (auto& binding : bindings) Guarded("click", [&] { binding.Call(); });
    if (self) listeners_.Tell();
}

bool Button::TakesClicks() const {
    return interactable_ && CanvasGroup::InteractableAt(Object());
}

void Button::OnClick(const PointerEvent& event) {
    if (event.button == 0 && TakesClicks()) Click();
}

void Button::Bind(Binder& bind) {
    bind("click", bindings_);
    bind("interactable", interactable_);
}

ZANTOR_CLASS(Button, "Button");

}  // namespace engine
