// What is known of an address: where its file is, and of a picture, which part of that file it takes.
#pragma once
#include <array>
#include <string>

namespace engine {

// What lies behind an address, by the form of its source.
enum class AssetKind {
    Text,      // JSON tables, skeletons, plain texts: the file as it was written
    Template,  // XML
    Picture,
    Font,
    Sound,
    Video,
};

// In pixels of the file, from its lower left corner. Sides go left, bottom, right, top.
struct PicturePlace {
    int x = 0, y = 0, width = 0, height = 0;  // the file may be a page shared by many pictures
    std::array<int, 4> trimmed{};             // transparent margins that were cut off
    std::array<int, 4> border{};              // of a nine-slice picture
};

struct AssetEntry {
    std::string address;
    AssetKind kind = AssetKind::Text;
    std::string file;  // ready for Files::Read
    PicturePlace picture;
};

}  // namespace engine
