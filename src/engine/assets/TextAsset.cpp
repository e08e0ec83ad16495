#include "engine/assets/TextAsset.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"

namespace engine {

static const bool registered = Catalogue::RegisterType<TextAsset>(
    AssetKind::Text,
    [](const AssetEntry& entry) { return std::make_shared<TextAsset>(TextAsset{Files::Read(entry.file)}); });

}  // namespace engine
