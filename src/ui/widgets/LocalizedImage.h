// Keeps a picture in step with the language: it shows one of two sprites, or the Chinese art at an address
// and its English twin.
//
// The Chinese sprite is shown until the art has come. A panel that sets the image's sprite itself disables
// this first.
#pragma once
#include <memory>
#include <string>

#include "engine/scene/Component.h"
#include "foundation/Localization.h"

namespace engine {
class Image;
class Sprite;
}  // namespace engine

namespace Zantor {

class LocalizedImage : public engine::Component {
public:
    using SpritePtr = std::shared_ptr<engine::Sprite>;

    void SetPath(std::string path, SpritePtr fallback);
    void SetSprites(SpritePtr chinese, SpritePtr english);
    void ClearCache();
    void Refresh();

    void Bind(engine::Binder& bind) override;
    void OnCreated() override { GetImage(); }
    void OnEnabled() override;
    void OnDisabled() override;

private:
    engine::Image* GetImage();
    SpritePtr& Cached(TextLanguage language) {
        return language == TextLanguage::EN ? _cachedEnglish : _cachedChinese;
    }
    void Show(const SpritePtr& sprite);

    SpritePtr chineseSprite, englishSprite;
    std::string chinesePath;
    engine::Ref<engine::Image> _image;
    int _requestVersion = 0;  // a load that was begun under an earlier one comes too late
    std::string _cachedPath;  // of these two
    SpritePtr _cachedChinese, _cachedEnglish;
    int listening_ = 0;
};

}  // namespace Zantor
