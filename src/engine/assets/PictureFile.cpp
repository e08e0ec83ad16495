#include "engine/assets/PictureFile.h"

#include <lz4.h>
#include <lz4hc.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <stdexcept>

namespace engine {
namespace {

struct Header {
    char mark[4];
    std::int32_t width, height;
    std::int32_t trimmed[4];
    std::int32_t packed;  // bytes that follow
};
constexpr char Mark[4] = {'P', 'I', 'X', '1'};
constexpr int LargestSide = 16384;

std::runtime_error Fault(const std::string& path, const char* what) {
    return std::runtime_error(path + ": " + what);
}

PictureFile ReadHeader(std::ifstream& file, const std::string& path, Header& header) {
    if (!file) throw Fault(path, "can't be read");
    if (!file.read(reinterpret_cast<char*>(&header), sizeof header) ||
        std::memcmp(header.mark, Mark, 4) != 0 || header.width <= 0 || header.height <= 0 ||
        header.width > LargestSide || header.height > LargestSide || header.packed <= 0 ||
        header.packed > LZ4_MAX_INPUT_SIZE)
        throw Fault(path, "is no built picture");
    PictureFile picture{header.width, header.height, {}, {}};
    std::copy_n(header.trimmed, 4, picture.trimmed.begin());
    return picture;
}

}  // namespace

PictureFile PictureFile::Measure(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    Header header;
    return ReadHeader(file, path, header);
}

PictureFile PictureFile::Load(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    Header header;
    PictureFile picture = ReadHeader(file, path, header);
    std::vector<char> packed(static_cast<std::size_t>(header.packed));
    if (!file.read(packed.data(), header.packed)) throw Fault(path, "is cut short");
    picture.rgba.resize(static_cast<std::size_t>(header.width) * header.height * 4);
    const int size = static_cast<int>(picture.rgba.size());
    if (LZ4_decompress_safe(packed.data(), reinterpret_cast<char*>(picture.rgba.data()), header.packed,
                            size) != size)
        throw Fault(path, "is damaged");
    return picture;
}

void PictureFile::Save(const std::string& path) const {
    const int size = static_cast<int>(rgba.size());
    std::vector<char> packed(static_cast<std::size_t>(LZ4_compressBound(size)));
    Header header{{}, width, height, {}, 0};
    std::copy_n(Mark, 4, header.mark);
    std::copy(trimmed.begin(), trimmed.end(), header.trimmed);
    header.packed = LZ4_compress_HC(reinterpret_cast<const char*>(rgba.data()), packed.data(), size,
                                    static_cast<int>(packed.size()), LZ4HC_CLEVEL_MIN);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(&header), sizeof header);
    file.write(packed.data(), header.packed);
    if (!file.flush()) throw Fault(path, "can't be written");
}

}  // namespace engine
