#include "engine/ui/TextField.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Input.h"
#include "engine/ui/Text.h"

namespace engine {
namespace {

Ref<TextField>& TheFocus() {
    static Ref<TextField> focus;
    return focus;
}

bool BeginsCharacter(char byte) {
    return (byte & 0xC0) != 0x80;  // UTF-8
}

int CountCharacters(std::string_view text) {
    return static_cast<int>(std::count_if(text.begin(), text.end(), BeginsCharacter));
}

void RemoveLastCharacter(std::string& text) {
    while (!text.empty()) {
        const char last = text.back();
        text.pop_back();
        if (BeginsCharacter(last)) break;
    }
}

}  // namespace

TextField* TextField::Focused() {
    return TheFocus().Get();
}
bool TextField::HasFocus() const {
    return Focused() == this;
}

void TextField::Focus() {
    if (HasFocus()) return;
    if (TextField* other = Focused()) other->EndEditing();
    TheFocus() = this;
    Show();
}

void TextField::EndEditing() {
    if (!HasFocus()) return;
    TheFocus() = nullptr;
    Show();
    onEnd.Tell(text_);
}

void TextField::SetText(std::string text) {
    const std::string before = text_;
    SetTextSilently(std::move(text));
    if (text_ != before) onChange.Tell(text_);
}

void TextField::SetTextSilently(std::string text) {
    while (maxLength_ > 0 && CountCharacters(text) > maxLength_) RemoveLastCharacter(text);
    text_ = std::move(text);
    Show();
}

void TextField::Show() {
    if (shown_) shown_->SetText(HasFocus() ? text_ + "|" : text_);
    if (hint_) hint_->SetActive(text_.empty() && !HasFocus());
}

void TextField::OnEnabled() {
    if (shown_) shown_->SetRich(false);
    Show();
}

void TextField::OnUpdate() {
    if (!HasFocus()) return;
    const Input& input = Input::Of(Object().GetScene());
    std::string text = text_ + input.Typed();
    if (input.KeyPressed(KeyCode::Backspace)) RemoveLastCharacter(text);
    if (text != text_) SetText(std::move(text));

    const auto& touches = input.Touches();
    const bool elsewhere =
        !touches.empty() && touches[0].phase == TouchPhase::Began && !Pointer::IsPressed(Object());
    if (elsewhere || input.KeyPressed(KeyCode::Return)) EndEditing();
}

void TextField::Bind(Binder& bind) {
    bind("shown", shown_);
    bind.Optional("hint", hint_);
    bind("text", text_);
    bind("maxLength", maxLength_);
}

ZANTOR_CLASS(TextField, "TextField");

}  // namespace engine
