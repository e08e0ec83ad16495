#include "engine/assets/AssetIndex.h"

#include <charconv>
#include <filesystem>
#include <stdexcept>

#include "engine/core/EnumName.h"
#include "engine/core/Files.h"

namespace engine {
namespace {

std::string_view Take(std::string_view& text, char end) {
    const std::size_t length = std::min(text.find(end), text.size());
    const std::string_view taken = text.substr(0, length);
    text.remove_prefix(std::min(length + 1, text.size()));
    return taken;
}

int TakeNumber(std::string_view& text) {
    const std::string_view digits = Take(text, '\t');
    int number = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc())
        throw std::runtime_error("a number is missing");
    return number;
}

AssetEntry ParseEntry(std::string_view line, const std::string& folder) {
    AssetEntry entry;
    entry.address = Take(line, '\t');
    const auto kind = EnumFromName<AssetKind>(Take(line, '\t'));
    if (!kind) throw std::runtime_error("unknown kind");
    entry.kind = *kind;
    entry.file = JoinPath(folder, Take(line, '\t'));
    if (entry.kind == AssetKind::Picture) {
        PicturePlace& place = entry.picture;
        for (int* number : {&place.x, &place.y, &place.width, &place.height}) *number = TakeNumber(line);
        for (int& number : place.trimmed) number = TakeNumber(line);
        for (int& number : place.border) number = TakeNumber(line);
    }
    return entry;
}

}  // namespace

AssetIndex ParseAssetIndex(std::string_view text, const std::string& folder) {
    AssetIndex index;
    index.reserve(static_cast<std::size_t>(std::count(text.begin(), text.end(), '\n')));
    while (!text.empty()) {
        const std::string_view line = Take(text, '\n');
        try {
            AssetEntry entry = ParseEntry(line, folder);
            std::string address = entry.address;
            index.emplace(std::move(address), std::move(entry));
        } catch (const std::exception& error) {
            throw std::runtime_error("asset index: " + std::string(error.what()) + ": " + std::string(line));
        }
    }
    return index;
}

AssetIndex IndexSources() {
    namespace fs = std::filesystem;
    AssetIndex index;
    fs::path folder = fs::read_symlink("/proc/self/exe").parent_path();
    while (folder.has_relative_path() && !fs::exists(folder / "assets/Configs"))
        folder = folder.parent_path();
    if (!fs::exists(folder / "assets")) return index;
    for (auto& file : fs::recursive_directory_iterator(folder / "assets")) {
        const bool table = file.path().extension() == ".json", layout = file.path().extension() == ".xml";
        if (!table && !layout) continue;
        const std::string address = "A" + fs::relative(file.path(), folder)
                                              .replace_extension(table ? ".asset" : ".prefab")
                                              .string()
                                              .substr(1);
        index[address] = {address, table ? AssetKind::Text : AssetKind::Template, file.path().string(), {}};
    }
    return index;
}

std::string FindAssetIndex() {
    namespace fs = std::filesystem;
    std::error_code error;
    for (fs::path folder = fs::read_symlink("/proc/self/exe", error).parent_path();
         folder.has_relative_path(); folder = folder.parent_path()) {
        const std::string index = (folder / "assets/index.txt").string();
        if (Files::Exists(index)) return index;
    }
    return {};
}

}  // namespace engine
