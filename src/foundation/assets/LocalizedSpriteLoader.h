// Art that carries text exists twice: "guide/step1.png" in Chinese, "guide/EN/step1.png" in English. This
// loads what suits the language.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/scene/Ref.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"
#include "foundation/Localization.h"

namespace engine {
class Sprite;
}

namespace Zantor {

class LocalizedSpriteLoader {
public:
    using Owner = engine::Ref<engine::SceneObject>;
    using SpritePtr = std::shared_ptr<engine::Sprite>;
    using Callback = std::function<void(SpritePtr)>;

    // Empty for a blank path.
    static std::string GetEnglishPath(const std::string& chinesePath);

    // English art where there is some; else the fallback; only without one the Chinese art. The callback runs
    // once, with none when there is nothing to show, and never after the owner is gone.
    static engine::Routine LoadAsync(std::string chinesePath, Owner owner, Callback onLoaded,
                                     SpritePtr fallback = {});
    static engine::Routine LoadAsync(std::string chinesePath, Owner owner, TextLanguage language,
                                     Callback onLoaded, SpritePtr fallback = {});

private:
    static engine::Routine TryLoad(std::string path, Owner owner, Callback onLoaded);
};

}  // namespace Zantor
