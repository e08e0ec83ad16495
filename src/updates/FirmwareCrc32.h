// The checksum by which the board knows that an image arrived whole: CRC-32 of IEEE 802.3.
#pragma once
#include <cstdint>
#include <string_view>

namespace Zantor {

class FirmwareCrc32 {
public:
    // Of the first bytes.
    static std::uint32_t Calculate(std::string_view data, int count) { return Update(0, data, 0, count); }
    // Goes on from the checksum of what came before. Throws std::invalid_argument for a range outside the
    // data.
    static std::uint32_t Update(std::uint32_t crc, std::string_view data, int offset, int count);
};

}  // namespace Zantor
