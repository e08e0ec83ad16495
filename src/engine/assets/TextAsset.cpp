#include "engine/assets/TextAsset.h"

#include <filesystem>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"

namespace engine {

static const bool registered =
    Catalogue::RegisterType<TextAsset>(AssetKind::Text, [](const AssetEntry& entry) {
        return std::make_shared<TextAsset>(
            TextAsset{Files::Read(entry.file), std::filesystem::path(entry.address).stem()});
    });

}  // namespace engine
