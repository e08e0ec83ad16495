#include "ui/widgets/ShowText.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"

namespace Zantor {

ZANTOR_CLASS(ShowText, "ShowText");

static const bool followsTemplates = [] {
    engine::Template::OnTextKey([](engine::Text& text, const std::string& key) {
        text.Object().GetOrAdd<ShowText>().SetTextKey(key);
    });
    return true;
}();

void ShowText::SetTextKey(std::string key) {
    const auto first = key.find_first_not_of(" \t\r\n");
    const auto last = key.find_last_not_of(" \t\r\n");
    textKey = first == std::string::npos ? "" : key.substr(first, last - first + 1);
    Refresh();
}

void ShowText::Refresh() {
    if (textKey.empty() || !Localization::IsInitialized()) return;
    if (auto* text = Object().Get<engine::Text>()) text->SetText(Localization::GetText(textKey));
}

void ShowText::Bind(engine::Binder& bind) {
    bind.Optional("textKey", textKey);
}

void ShowText::OnEnabled() {
    listening_ = Localization::AddLanguageChanged([this] { Refresh(); });
    Refresh();
}

void ShowText::OnDisabled() {
    Localization::RemoveLanguageChanged(listening_);
}

}  // namespace Zantor
