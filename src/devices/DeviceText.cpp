/*
 * Cleans, trims and folds device texts byte by byte, leaving the bytes of other UTF-8 letters as
 * they are.
 */
#include "devices/DeviceText.h"

namespace Zantor {

std::string Printable(std::string_view text) {
    std::string out;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if (byte < 0x20 || byte == 0x7F) continue;
        // U+0080 to U+009F are control characters, too.
        if (byte == 0xC2 && i + 1 < text.size() && static_cast<unsigned char>(text[i + 1]) < 0xA0) {
            ++i;
            continue;
        }
        out += text[i];
    }
    return out;
}

std::string Trimmed(std::string_view text) {
    static constexpr std::string_view blanks = " \t\r\n\v\f";
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return {};
    // For "  ab " first is 2 and the last match is 3, which gives a length of 2.
    return std::string(text.substr(first, text.find_last_not_of(blanks) - first + 1));
}

std::string SmallLetters(std::string_view text) {
    std::string out(text);
    for (char& letter : out)
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter - 'A' + 'a');
    return out;
}

}  // namespace Zantor
