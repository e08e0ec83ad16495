#include "bots/BotStrategySettings.h"

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Reset.h"

namespace Zantor {

namespace {

constexpr const char* Address = "BotStrategySettings";

// A number too large for its member would otherwise make bots wait for ever.
struct CheckFinite {
    void operator()(std::string_view name, float& member) const {
        if (!std::isfinite(member)) throw engine::JsonError("number out of range").Inside(name);
    }
    template <class T>
    void operator()(std::string_view, T&) const {}
};

const bool registered = engine::Catalogue::RegisterType<BotStrategySettings>(
    engine::AssetKind::Text, [](const engine::AssetEntry& entry) {
        auto settings =
            engine::FromJson<BotStrategySettings>(engine::Json::Parse(engine::Files::Read(entry.file)));
        CheckFinite check;
        settings.Members(check);
        return std::make_shared<BotStrategySettings>(settings);
    });

std::shared_ptr<BotStrategySettings> current;
const bool reset = engine::Reset::Also([] { current = nullptr; });

}  // namespace

// A missing or broken file means the values of the record.
BotStrategySettings& BotStrategySettings::Current() {
    if (current) return *current;
    current = std::make_shared<BotStrategySettings>();
    if (engine::Catalogue::Exists<BotStrategySettings>(Address))
        if (const auto read = engine::Catalogue::Load<BotStrategySettings>(Address).Result())
            *current = *read;
    return *current;
}

}  // namespace Zantor
