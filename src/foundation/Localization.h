// The texts of the app in the current language, by key. The language is remembered across runs.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Format.h"

namespace Zantor {

struct TextList;

enum class TextLanguage { CN = 0, EN = 1 };

class Localization {
public:
    static constexpr const char* LanguagePreference = "TextLanguage";

    // Takes the table over as a whole, or throws std::invalid_argument and leaves everything as it was.
    static void Initialize(const TextList& table);

    // An unknown key is shown as it is, and reported once.
    static std::string GetText(const std::string& textKey);
    template <class... Arguments>
        requires(sizeof...(Arguments) > 0)
    static std::string GetText(const std::string& textKey, const Arguments&... arguments) {
        return GetText(textKey, std::vector<engine::FormatArgument>{engine::FormatArgument(arguments)...});
    }
    static std::string GetText(const std::string& textKey,
                               const std::vector<engine::FormatArgument>& arguments);

    static TextLanguage Language();
    static bool IsInitialized();

    // Stores the language and tells the listeners; nothing happens for the current one.
    static void SetLanguage(TextLanguage language);

    // Views listen while they are shown. The number given back removes the listener.
    static int AddLanguageChanged(std::function<void()> listener);
    static void RemoveLanguageChanged(int number);

    static void Reset();

    // Three squares have art of their own in English: their addresses are replaced, all others stay.
    static std::string GetPlotImagePath(const std::string& assetPath);
};

}  // namespace Zantor
