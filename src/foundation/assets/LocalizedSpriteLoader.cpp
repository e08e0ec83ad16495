/*
 * Turns one path into candidates and awaits them one at a time through TryLoad. TryLoad calls back
 * only on success, so a result that is still empty means that the candidate was missing or failed,
 * and the next choice applies.
 */
#include "foundation/assets/LocalizedSpriteLoader.h"

#include "engine/render/Sprite.h"
#include "foundation/assets/ResourceMgr.h"

namespace Zantor {
namespace {

std::string Normalize(const std::string& path) {
    static constexpr const char* Blanks = " \t\r\n\f\v";
    const std::size_t first = path.find_first_not_of(Blanks);
    if (first == std::string::npos) return {};
    std::string result = path.substr(first, path.find_last_not_of(Blanks) - first + 1);
    std::replace(result.begin(), result.end(), '\\', '/');
    return result;
}

}  // namespace

using engine::Routine;

std::string LocalizedSpriteLoader::GetEnglishPath(const std::string& chinesePath) {
    const std::string path = Normalize(chinesePath);
    if (path.empty()) return {};
    const std::size_t name = path.rfind('/') + 1;  // 0 without a folder
    const std::string folder = path.substr(0, name);
    // A bare "step1.png" has an empty folder and becomes "EN/step1.png". A path already in an EN
    // folder comes back unchanged, so converting twice adds no second one.
    return folder.ends_with("EN/") ? path : folder + "EN/" + path.substr(name);
}

Routine LocalizedSpriteLoader::LoadAsync(std::string chinesePath, Owner owner, Callback onLoaded,
                                         SpritePtr fallback) {
    return LoadAsync(std::move(chinesePath), owner, Localization::Language(), std::move(onLoaded), fallback);
}

Routine LocalizedSpriteLoader::LoadAsync(std::string chinesePath, Owner owner, TextLanguage language,
                                         Callback onLoaded, SpritePtr fallback) {
    if (!owner) co_return;
    const std::string path = Normalize(chinesePath);
    SpritePtr result;
    // Writes into this routine's own local, which works because each TryLoad is awaited here
    // before result is read.
    const Callback keep = [&result](SpritePtr sprite) { result = std::move(sprite); };
    if (!path.empty()) {
        if (language == TextLanguage::EN) co_await TryLoad(GetEnglishPath(path), owner, keep);
        // The owner may have been destroyed during the wait.
        if (!owner) co_return;
        if (!result && !fallback) co_await TryLoad(path, owner, keep);
    }
    if (owner && onLoaded) onLoaded(result ? result : fallback);
}

Routine LocalizedSpriteLoader::TryLoad(std::string path, Owner owner, Callback onLoaded) {
    // Asking first lets missing art pass quietly; ResourceMgr would log it as a failed load.
    if (!owner || !engine::Catalogue::Exists<engine::Sprite>(path)) co_return;
    std::function<void(engine::AssetHandle<engine::Sprite>)> loaded = [onLoaded](auto handle) {
        if (handle.Succeeded()) onLoaded(handle.Result());
    };
    co_await ResourceMgr::Instance()->LoadAsync<engine::Sprite>(path, owner, loaded);
}

}  // namespace Zantor
