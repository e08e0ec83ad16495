#include "engine/core/Palette.h"

#include <charconv>

namespace engine {
namespace {

constexpr std::pair<std::string_view, unsigned> colors[] = {
    {"white", 0xFFFFFF},      {"black", 0x000000},   {"ink", 0x1B1538},    {"night", 0x141A4A},
    {"table", 0x232E7A},      {"dusk", 0x3F4CAF},    {"mist", 0x9AA6F0},   {"cream", 0xFFF4DC},
    {"sand", 0xF0DCB2},       {"clay", 0xD8B679},    {"gold", 0xFFC835},   {"gold_deep", 0xE08C14},
    {"gold_light", 0xFFE9A3}, {"yes", 0x3FD17F},     {"no", 0xFF6A5C},     {"frog", 0x42D12C},
    {"duck", 0xFDD003},       {"octopus", 0xFC75A6}, {"rabbit", 0x008DFB},
};

Color FromRgb(unsigned rgb) {
    return {(rgb >> 16 & 255) / 255.0f, (rgb >> 8 & 255) / 255.0f, (rgb & 255) / 255.0f, 1};
}

template <class Number, class... Base>
bool ParseAll(std::string_view text, Number& number, Base... base) {
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base...);
    return error == std::errc() && end == text.data() + text.size();
}

}  // namespace

std::optional<Color> Palette::Find(std::string_view name) {
    for (auto& [known, rgb] : colors)
        if (known == name) return FromRgb(rgb);
    return std::nullopt;
}

std::optional<Color> Palette::Parse(std::string_view text) {
    float alpha = 1;
    if (auto blank = text.find(' '); blank != std::string_view::npos) {
        if (!ParseAll(text.substr(blank + 1), alpha) || alpha < 0 || alpha > 1) return std::nullopt;
        text = text.substr(0, blank);
    }
    if (!text.starts_with('#')) {
        auto color = Find(text);
        return color ? std::optional(color->WithAlpha(alpha)) : std::nullopt;
    }
    unsigned number = 0;
    if ((text.size() != 7 && text.size() != 9) || !ParseAll(text.substr(1), number, 16)) return std::nullopt;
    if (text.size() == 7) return FromRgb(number).WithAlpha(alpha);
    return FromRgb(number >> 8).WithAlpha((number & 255) / 255.0f * alpha);
}

}  // namespace engine
