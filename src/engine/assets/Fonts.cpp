// Fonts whose characters the asset build made ready.
#include <stdexcept>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/render/Font.h"

namespace engine {

static const bool registered = Catalogue::RegisterType<Font>(AssetKind::Font, [](const AssetEntry& entry) {
    const std::string file = Files::Read(entry.file);
    auto data = FontData::Load({reinterpret_cast<const std::uint8_t*>(file.data()), file.size()});
    if (!data) throw std::runtime_error("the font is damaged");
    return Font::FromData(std::move(*data), entry.address);
});

}  // namespace engine
