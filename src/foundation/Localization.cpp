#include "foundation/Localization.h"

#include <algorithm>
#include <stdexcept>
#include <unordered_map>
#include <unordered_set>

#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Reset.h"
#include "foundation/config/ConfigTables.h"
#include "foundation/config/SettingText.h"

namespace Zantor {
namespace {

struct State {
    std::unordered_map<std::string, TextItem> items;
    std::unordered_set<std::string> missingKeys;
    TextLanguage language = TextLanguage::CN;
    bool isInitialized = false;
    std::vector<std::pair<int, std::function<void()>>> listeners;
    int lastListener = 0;
};

State& The() {
    static State state;
    return state;
}

const bool reset = engine::Reset::Also([] { Localization::Reset(); });

// A listener may add others, which are not told this time, and remove any.
void TellChanged() {
    for (auto& [number, listener] : std::vector(The().listeners)) {
        auto is = [&, n = number](auto& entry) { return entry.first == n; };
        if (std::ranges::any_of(The().listeners, is)) engine::Guarded("a change of language", listener);
    }
}

TextLanguage StoredLanguage() {
    std::string stored = engine::Preferences::GetText(Localization::LanguagePreference, "CN");
    if (stored == "1") return TextLanguage::EN;
    return engine::EnumFromName<TextLanguage>(stored).value_or(TextLanguage::CN);
}

}  // namespace

void Localization::Initialize(const TextList& table) {
    if (table.Texts.empty()) throw std::invalid_argument("TextList must contain text rows.");
    std::unordered_map<std::string, TextItem> items;
    for (auto& row : table.Texts) {
        if (Trimmed(row.textKey).empty()) throw std::invalid_argument("TextList contains an empty textKey.");
        if (items.contains(row.textKey)) throw std::invalid_argument("Duplicate textKey: " + row.textKey);
        if (row.CN.empty()) throw std::invalid_argument("Missing CN text: " + row.textKey);
        items.emplace(row.textKey, row);
    }
    State& state = The();
    state.items = std::move(items);
    state.missingKeys.clear();
    state.language = StoredLanguage();
    state.isInitialized = true;
    TellChanged();
}

std::string Localization::GetText(const std::string& textKey) {
    if (textKey.empty()) return "";
    State& state = The();
    auto found = state.items.find(textKey);
    if (found == state.items.end()) {
        if (state.missingKeys.insert(textKey).second)
            engine::LogWarning("TextList key not found: {0}", textKey);
        return textKey;
    }
    const TextItem& item = found->second;
    return state.language == TextLanguage::EN && !item.EN.empty() ? item.EN : item.CN;
}

std::string Localization::GetText(const std::string& textKey,
                                  const std::vector<engine::FormatArgument>& arguments) {
    std::string text = GetText(textKey);
    if (arguments.empty()) return text;
    try {
        return engine::FormatList(text, arguments.data(), arguments.size());
    } catch (const engine::FormatError& error) {
        engine::LogError("Invalid TextList format for {0}: {1}", textKey, error.what());
        return text;
    }
}

TextLanguage Localization::Language() {
    return The().language;
}
bool Localization::IsInitialized() {
    return The().isInitialized;
}

void Localization::SetLanguage(TextLanguage language) {
    if (engine::EnumName(language).empty()) throw std::out_of_range("language");
    if (language == The().language) return;
    The().language = language;
    engine::Preferences::SetText(LanguagePreference, std::string(engine::EnumName(language)));
    engine::Preferences::Save();
    TellChanged();
}

int Localization::AddLanguageChanged(std::function<void()> listener) {
    State& state = The();
    state.listeners.emplace_back(++state.lastListener, std::move(listener));
    return state.lastListener;
}

void Localization::RemoveLanguageChanged(int number) {
    std::erase_if(The().listeners, [&](auto& entry) { return entry.first == number; });
}

void Localization::Reset() {
    The() = State();
}

std::string Localization::GetPlotImagePath(const std::string& assetPath) {
    if (The().language != TextLanguage::EN) return assetPath;
    std::string path = assetPath;
    std::replace(path.begin(), path.end(), '\\', '/');
    auto slash = path.rfind('/');
    if (slash == std::string::npos) return assetPath;
    const std::string folder = path.substr(0, slash + 1), file = path.substr(slash + 1);

    const char* prefix = nullptr;
    if (folder == "Assets/Arts/UI/plotBg/" || folder == "Assets/Arts/UI/plotBg2/") prefix = "bg_";
    if (folder == "Assets/Arts/UI/plots/" || folder == "Assets/Arts/UI/plots2/") prefix = "plot_";
    if (!prefix) return assetPath;

    static constexpr std::pair<const char*, const char*> EnglishArt[] = {
        {"jilongpo.png", "manila.png"}, {"luoshanji.png", "maiami.png"}, {"huashengdun.png", "boshidun.png"}};
    for (auto& [chinese, english] : EnglishArt)
        if (file == std::string(prefix) + chinese) return folder + prefix + english;
    return assetPath;
}

}  // namespace Zantor
