/*
 * Turns raw bytes into hexadecimal text, as one run or as lines with offsets and readable
 * characters.
 */
#include "updates/ByteUtils.h"

#include <algorithm>

#include "engine/core/Format.h"

namespace Zantor {

std::string ByteUtils::ToHexDump(std::string_view bytes, std::string_view separator,
                                 std::string_view prefix) {
    std::string text;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        // A negative char would give a negative index into the digits below.
        const auto byte = static_cast<unsigned char>(bytes[i]);
        if (i > 0) text += separator;
        text += prefix;
        for (int half : {byte >> 4, byte & 15}) text += "0123456789ABCDEF"[half];
    }
    return text;
}

std::string ByteUtils::ToDetailedHexDump(std::string_view bytes, int bytesPerLine) {
    // A width of 0 would keep start from advancing.
    const auto width = static_cast<std::size_t>(std::max(bytesPerLine, 1));
    std::string text;
    for (std::size_t start = 0; start < bytes.size(); start += width) {
        const std::string_view line = bytes.substr(start, width);
        text += engine::Format("{0:X4}: ", start) + ToHexDump(line, " ") + " ";
        // Three columns for each missing byte keep the letters aligned: 10 bytes of 16 get 6 * 3 +
        // 1 = 19 blanks.
        text.append((width - line.size()) * 3 + 1, ' ');
        for (char letter : line) text += letter >= 32 && letter <= 126 ? letter : '.';
        text += '\n';
    }
    return text;
}

}  // namespace Zantor
