#include "foundation/config/SettingText.h"

#include <charconv>

namespace Zantor {

std::string_view Trimmed(std::string_view text) {
    constexpr std::string_view Blank = " \t\r\n\v\f";
    auto first = text.find_first_not_of(Blank);
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(Blank) - first + 1);
}

std::optional<int> ParseInt(std::string_view text) {
    text = Trimmed(text);
    if (text.starts_with('+')) {
        text.remove_prefix(1);
        if (text.starts_with('-')) return std::nullopt;
    }
    int value = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

std::vector<std::string_view> Split(std::string_view text, std::string_view separators, EmptyItems empty) {
    std::vector<std::string_view> items;
    auto add = [&](std::string_view item) {
        if (!item.empty() || empty == EmptyItems::Keep) items.push_back(item);
    };
    std::size_t start = 0;
    for (std::size_t i = 0, next; i < text.size(); i = next) {
        next = i + 1;
        while (next < text.size() && (text[next] & 0xC0) == 0x80) ++next;  // the rest of one character
        if (separators.find(text.substr(i, next - i)) == std::string_view::npos) continue;
        add(text.substr(start, i - start));
        start = next;
    }
    add(text.substr(start));
    return items;
}

}  // namespace Zantor
