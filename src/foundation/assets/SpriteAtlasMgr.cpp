#include "foundation/assets/SpriteAtlasMgr.h"

#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "engine/ui/Image.h"

namespace Zantor {

using engine::AssetHandle;
using engine::Image;
using engine::LogError;
using engine::Ref;
using engine::Sprite;

namespace {

bool IsAddress(const std::string& spriteName) {
    return spriteName.starts_with("Assets/");
}

}  // namespace

SpriteToAtlas SpriteToAtlas::Parse(std::string_view json) {
    SpriteToAtlas map;
    const engine::Json all = engine::Json::Parse(json);
    for (auto& [name, address] : all["spritesState"].AsObject()) map.spritesState[name] = address.AsText();
    return map;
}

std::optional<std::string> SpriteToAtlas::GetAtlasName(const std::string& spriteName) const {
    if (auto found = spritesState.find(spriteName); found != spritesState.end()) return found->second;
    LogError("no sprite to atlas get:{0}", spriteName);
    return std::nullopt;
}

void SpriteToAtlas::AddAtlasName(const std::string& spriteName, const std::string& atlasName) {
    if (spriteName.empty() || atlasName.empty())
        LogError("AddAtlasName -> spriteName {0} and atlasName {1} last one is null", spriteName, atlasName);
    else if (!spritesState.emplace(spriteName, atlasName + "[" + spriteName + "]").second)
        engine::LogWarning("AddAtlasName -> {0} already add,may be Repetition", spriteName);
}

void SpriteAtlasMgr::Load() {
    AssetHandle<engine::TextAsset> handle;
    auto asset = BaseLoader::Instance().LoadSync("spritetoatlas", handle);
    if (asset)
        engine::Guarded(TAG, [&] { spriteToAtlas = SpriteToAtlas::Parse(asset->text); });
    else
        LogError("{0}: spritetoatlas can't be loaded", TAG);
    handle.Release();
}

void SpriteAtlasMgr::GetSpriteAsync(const std::string& spriteName, Owner dependGo,
                                    ResourceMgr::SpriteCallback finishCallback) {
    const auto finish = [finishCallback](std::shared_ptr<Sprite> sprite) {
        if (finishCallback) finishCallback(std::move(sprite));
    };
    std::optional<std::string> address;
    if (spriteName.empty())
        LogError("GetSpriteAsync spriteName is null");
    else if (IsAddress(spriteName))
        address = spriteName;
    else if (!spriteToAtlas)
        LogError("GetSpriteAsync spriteToAtlas is null");
    else
        address = spriteToAtlas->GetAtlasName(spriteName);
    if (!address) {
        finish(nullptr);
        return;
    }
    StartRoutine(
        ResourceMgr::Instance()->LoadAsync<Sprite>(*address, dependGo, [=](AssetHandle<Sprite> handle) {
            if (!handle.Succeeded()) LogError("GetSpriteAsync load {0} failure", spriteName);
            finish(handle.Result());
        }));
}

void SpriteAtlasMgr::SetSpriteAsync(const std::string& spriteName, Ref<Image> image, Owner dependGo,
                                    bool isNativeSize, ResourceMgr::DoneCallback finishCallback) {
    const auto finish = [finishCallback](bool done) {
        if (finishCallback) finishCallback(done);
    };
    if (!image) {
        LogError("SetSpriteAsync spriteName is {0} but image is null", spriteName);
        finish(false);
        return;
    }
    GetSpriteAsync(spriteName, dependGo, [=](std::shared_ptr<Sprite> sprite) {
        if (sprite && image) {
            image->SetSprite(sprite);
            if (isNativeSize) image->SetNativeSize();
        }
        finish(sprite != nullptr);
    });
}

std::shared_ptr<Sprite> SpriteAtlasMgr::GetSpriteSync(const std::string& spriteName, Owner dependGo) {
    if (spriteName.empty()) {
        LogError("SetSpriteSync spriteName is null");
    } else if (IsAddress(spriteName)) {
        return ResourceMgr::Instance()->LoadSync<Sprite>(spriteName, dependGo);
    } else if (!spriteToAtlas) {
        LogError("SetSpriteSync spriteToAtlas is null");
    } else if (auto address = spriteToAtlas->GetAtlasName(spriteName)) {
        return ResourceMgr::Instance()->LoadSync<Sprite>(*address, dependGo);
    } else {
        LogError("SetSpriteSync load {0} failure,spriteToAtlas not had !!!", spriteName);
    }
    return nullptr;
}

AssetHandle<Sprite> SpriteAtlasMgr::GetSpriteSync(const std::string& spriteName) {
    AssetHandle<Sprite> handle;
    if (IsAddress(spriteName))
        BaseLoader::Instance().LoadSync(spriteName, handle);
    else if (!spriteName.empty() && spriteToAtlas)
        if (auto address = spriteToAtlas->GetAtlasName(spriteName))
            BaseLoader::Instance().LoadSync(*address, handle);
    return handle;
}

void SpriteAtlasMgr::SetSpriteSync(const std::string& spriteName, Ref<Image> image, Owner dependGo,
                                   bool isNativeSize) {
    if (!image) {
        LogError("SetSpriteSync spriteName is {0} but image is null", spriteName);
    } else if (auto sprite = GetSpriteSync(spriteName, dependGo)) {
        image->SetSprite(sprite);
        if (isNativeSize) image->SetNativeSize();
    }
}

}  // namespace Zantor
