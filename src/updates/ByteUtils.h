// Bytes as a person reads them, in hexadecimal digits.
#pragma once
#include <string>
#include <string_view>

namespace Zantor {

class ByteUtils {
public:
    // "0A-FF" with the separator "-"; the prefix stands before each byte.
    static std::string ToHexDump(std::string_view bytes, std::string_view separator = "",
                                 std::string_view prefix = "");
    // Lines of offset, bytes and letters.
    static std::string ToDetailedHexDump(std::string_view bytes, int bytesPerLine = 16);
};

}  // namespace Zantor
