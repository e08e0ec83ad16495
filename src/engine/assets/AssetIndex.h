// What the asset build made, read from its index: one line for each address, its parts parted by tabs:
// address, kind, file, and for pictures the four numbers each of place, trimmed and border.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/assets/Catalogue.h"

namespace engine {

using AssetIndex = std::unordered_map<std::string, AssetEntry>;

// Files are named from the index's own folder. Throws std::runtime_error for a line that is no entry.
AssetIndex ParseAssetIndex(std::string_view text, const std::string& folder);

// The one that belongs to this program: assets/index.txt in the folder of the program or above. Empty when
// there is none.
std::string FindAssetIndex();

// The texts and templates of the source tree, for as long as the asset build makes no index of them.
AssetIndex IndexSources();

}  // namespace engine
