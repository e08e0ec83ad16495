// How built pictures lie on disk: pixels that are read many times faster than a PNG.
#pragma once
#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

struct PictureFile {
    int width = 0, height = 0;
    // Transparent margins that were cut off: left, bottom, right, top. Negative where one was added.
    std::array<int, 4> trimmed{};
    std::vector<std::uint8_t> rgba;  // the lowest row first, straight alpha

    // All throw std::runtime_error.
    static PictureFile Load(const std::string& path);
    static PictureFile Measure(const std::string& path);  // without the pixels
    void Save(const std::string& path) const;
};

}  // namespace engine
