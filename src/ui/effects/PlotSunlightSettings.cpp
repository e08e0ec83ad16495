#include "ui/effects/PlotSunlightSettings.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"

namespace Zantor {

static const bool registered = engine::Catalogue::RegisterType<PlotSunlightSettings>(
    engine::AssetKind::Text, [](const engine::AssetEntry& entry) {
        return std::make_shared<PlotSunlightSettings>(
            engine::FromJson<PlotSunlightSettings>(engine::Json::Parse(engine::Files::Read(entry.file))));
    });

}  // namespace Zantor
