// Texts that devices send: their names, and what the plug-in says of them. They come from outside.
#pragma once
#include <string>
#include <string_view>

namespace Zantor {

// Without control characters, so that a log or a list shows one line as one line.
std::string Printable(std::string_view text);

std::string Trimmed(std::string_view text);
std::string SmallLetters(std::string_view text);  // of the Latin alphabet
inline bool StartsWithAnyCase(std::string_view text, std::string_view start) {
    return SmallLetters(text.substr(0, start.size())) == SmallLetters(start);
}

}  // namespace Zantor
