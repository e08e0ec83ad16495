// What the asset build made, as it tells the app: one line for each address, its parts parted by tabs:
// address, kind, file (seen from the index's own folder), and for pictures the numbers of PicturePlace.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/assets/AssetEntry.h"

namespace engine {

using AssetIndex = std::unordered_map<std::string, AssetEntry>;

std::string WriteAssetIndex(const std::vector<AssetEntry>& entries);

// The files are named from where the program runs. Throws std::runtime_error for a line that is no entry.
AssetIndex ParseAssetIndex(std::string_view text, const std::string& folder);

// The one that belongs to this program: assets/index.txt in the folder of the program or above. Empty when
// there is none.
std::string FindAssetIndex();

}  // namespace engine
