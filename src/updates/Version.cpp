/*
 * Turns text into a Version and back again. Parse leaves -1 for a number the text doesn't have,
 * and ToText leaves such a number out, so "1.2" stays "1.2".
 */
#include "updates/Version.h"

#include <charconv>

namespace Zantor {

std::optional<Version> Version::Parse(std::string_view text) {
    int numbers[4] = {0, 0, -1, -1};
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int count = 0; count < 4; ++count) {
        // A sign would be read, too.
        if (at == end || *at < '0' || *at > '9') return std::nullopt;
        auto [next, error] = std::from_chars(at, end, numbers[count]);
        if (error != std::errc()) return std::nullopt;
        // A lone "7" is refused, as two numbers are the least.
        if (next == end && count > 0) return Version{numbers[0], numbers[1], numbers[2], numbers[3]};
        if (next == end || *next != '.') return std::nullopt;
        at = next + 1;
    }
    // Only a point after the fourth number leads here, as in "1.2.3.4.".
    return std::nullopt;
}

std::string Version::ToText() const {
    std::string text = std::to_string(Major) + "." + std::to_string(Minor);
    if (Build >= 0) text += "." + std::to_string(Build);
    if (Revision >= 0) text += "." + std::to_string(Revision);
    return text;
}

}  // namespace Zantor
