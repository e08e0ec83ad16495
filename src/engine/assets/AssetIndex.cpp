#include "engine/assets/AssetIndex.h"

#include <algorithm>
#include <charconv>
#include <filesystem>
#include <stdexcept>

#include "engine/core/EnumName.h"

namespace engine {
namespace {

template <class Place, class Visitor>
void VisitNumbers(Place& place, Visitor visit) {
    for (auto* number : {&place.x, &place.y, &place.width, &place.height}) visit(*number);
    for (auto& number : place.trimmed) visit(number);
    for (auto& number : place.border) visit(number);
}

std::string_view Take(std::string_view& text, char end) {
    const std::size_t length = std::min(text.find(end), text.size());
    const std::string_view taken = text.substr(0, length);
    text.remove_prefix(std::min(length + 1, text.size()));
    return taken;
}

AssetEntry ParseEntry(std::string_view line, const std::string& folder) {
    AssetEntry entry;
    entry.address = Take(line, '\t');
    const auto kind = EnumFromName<AssetKind>(Take(line, '\t'));
    if (!kind) throw std::runtime_error("unknown kind");
    entry.kind = *kind;
    entry.file = folder + "/" + std::string(Take(line, '\t'));
    if (entry.kind == AssetKind::Picture)
        VisitNumbers(entry.picture, [&](int& number) {
            const std::string_view digits = Take(line, '\t');
            if (std::from_chars(digits.data(), digits.data() + digits.size(), number).ec != std::errc())
                throw std::runtime_error("a number is missing");
        });
    return entry;
}

}  // namespace

std::string WriteAssetIndex(const std::vector<AssetEntry>& entries) {
    std::string text;
    for (const AssetEntry& entry : entries) {
        text += entry.address + "\t" + std::string(EnumName(entry.kind)) + "\t" + entry.file;
        if (entry.kind == AssetKind::Picture)
            VisitNumbers(entry.picture, [&](int number) { text += "\t" + std::to_string(number); });
        text += "\n";
    }
    return text;
}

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

std::string FindAssetIndex() {
    namespace fs = std::filesystem;
    std::error_code none;
    for (fs::path folder = fs::read_symlink("/proc/self/exe", none).parent_path(); folder.has_relative_path();
         folder = folder.parent_path()) {
        const fs::path index = folder / "assets/index.txt";
        if (fs::exists(index, none)) return index.string();
    }
    return {};
}

}  // namespace engine
