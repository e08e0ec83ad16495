// Sprites by their address, "Assets/Arts/UI/kit/coin.png", or by a bare name, which is looked up in a map
// that is read from the text asset "spritetoatlas". Before Load there is no map, and every such lookup says
// so.
#pragma once
#include <optional>
#include <string>
#include <unordered_map>

#include "foundation/assets/ResourceMgr.h"

namespace Zantor {

class SpriteToAtlas {
public:
    static constexpr const char* TAG = "SpriteToAtlas";

    SpriteToAtlas() { spritesState.reserve(300); }

    // {"spritesState": {"name": "address", ...}}; throws engine::JsonError.
    static SpriteToAtlas Parse(std::string_view json);

    // None, and an error, for an unknown name.
    std::optional<std::string> GetAtlasName(const std::string& spriteName) const;
    // The first address of a name stays.
    void AddAtlasName(const std::string& spriteName, const std::string& atlasName);

    std::unordered_map<std::string, std::string> spritesState;
};

class SpriteAtlasMgr : public SingletonMono<SpriteAtlasMgr> {
public:
    static constexpr const char* TAG = "SpriteAtlasMgr";
    using Owner = ResourceMgr::Owner;

    // The map that is there stays when the new one can't be read.
    void Load();

    void GetSpriteAsync(const std::string& spriteName, Owner dependGo,
                        ResourceMgr::SpriteCallback finishCallback);
    void SetSpriteAsync(const std::string& spriteName, engine::Ref<engine::Image> image, Owner dependGo,
                        bool isNativeSize, ResourceMgr::DoneCallback finishCallback);
    std::shared_ptr<engine::Sprite> GetSpriteSync(const std::string& spriteName, Owner dependGo);
    engine::AssetHandle<engine::Sprite> GetSpriteSync(
        const std::string& spriteName);  // the caller releases it
    void SetSpriteSync(const std::string& spriteName, engine::Ref<engine::Image> image, Owner dependGo,
                       bool isNativeSize);

    std::optional<SpriteToAtlas> spriteToAtlas;
};

}  // namespace Zantor
