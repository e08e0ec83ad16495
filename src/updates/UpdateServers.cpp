/*
 * Reads the update servers from JSON, taken from a named file or else from the shipped asset, and
 * decides which addresses may be contacted. A load that fails is logged and yields a
 * default-constructed object, so callers see no exception from it.
 */
#include "updates/UpdateServers.h"

#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"

namespace Zantor {

UpdateServers UpdateServers::Load(const std::string& file) {
    try {
        if (!file.empty())
            return engine::FromJson<UpdateServers>(engine::Json::Parse(engine::Files::Read(file)));
        const auto shipped = engine::Catalogue::Load<engine::TextAsset>(Resource);
        if (!shipped.Succeeded()) throw std::runtime_error(shipped.Error());
        return engine::FromJson<UpdateServers>(engine::Json::Parse(shipped.Result()->text));
    } catch (const std::exception& problem) {
        engine::LogWarning("[Release] No update servers: {0}", problem.what());
        return {};
    }
}

bool UpdateServers::MayAsk(const std::string& url) const {
    if (url.starts_with("https://")) return true;
    const std::string plain = "http://" + plainHost;
    const bool isPlainHost =
        !plainHost.empty() && url.starts_with(plain) &&
        (url.size() == plain.size() || url[plain.size()] == ':' || url[plain.size()] == '/');
    if (!isPlainHost && !url.empty())
        engine::LogWarning("[Release] {0} is not asked: it is not encrypted", url);
    return isPlainHost;
}

}  // namespace Zantor
