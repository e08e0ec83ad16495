#include "Baked.h"

#include <fstream>

namespace fs = std::filesystem;

fs::path BakedSound::Place() const {
    return fs::path("baked") / fs::path(address).replace_extension(".ogg");
}

std::string ReadMark(const fs::path& file) {
    // The comments stand at the beginning of the file.
    std::string head(512, '\0');
    std::ifstream stream(file, std::ios::binary);
    stream.read(head.data(), static_cast<std::streamsize>(head.size()));
    static constexpr std::string_view Name = "source=";
    const std::size_t at = head.find(Name);
    return at == std::string::npos ? "" : head.substr(at + Name.size(), KeyOf({}).size());
}
