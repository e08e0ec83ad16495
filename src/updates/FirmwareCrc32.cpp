/*
 * Computes a CRC-32 half a byte at a time from a table of 16 entries, which is built at compile
 * time.
 */
#include "updates/FirmwareCrc32.h"

#include <array>
#include <stdexcept>

namespace Zantor {
namespace {

// The remainder of each value of four bits.
constexpr std::array<std::uint32_t, 16> Table = [] {
    std::array<std::uint32_t, 16> table{};
    for (std::uint32_t i = 0; i < table.size(); ++i) {
        std::uint32_t crc = i;
        // The polynomial is in its reflected form, so bits leave at the low end.
        for (int bit = 0; bit < 4; ++bit) crc = (crc & 1 ? 0xEDB88320 : 0) ^ (crc >> 1);
        table[i] = crc;
    }
    return table;
}();

}  // namespace

std::uint32_t FirmwareCrc32::Update(std::uint32_t crc, std::string_view data, int offset, int count) {
    if (offset < 0 || static_cast<std::size_t>(offset) > data.size()) throw std::invalid_argument("offset");
    if (count < 0 || static_cast<std::size_t>(count) > data.size() - static_cast<std::size_t>(offset))
        throw std::invalid_argument("count");
    // This undoes the inversion at the end of the previous call, so pieces can be chained; a first
    // crc of 0 becomes all ones.
    crc = ~crc;
    for (char letter : data.substr(static_cast<std::size_t>(offset), static_cast<std::size_t>(count))) {
        const auto byte = static_cast<unsigned char>(letter);
        // The low half goes first, as the reflected order demands.
        crc = Table[(crc ^ byte) & 0xF] ^ (crc >> 4);
        crc = Table[(crc ^ (byte >> 4)) & 0xF] ^ (crc >> 4);
    }
    return ~crc;
}

}  // namespace Zantor
