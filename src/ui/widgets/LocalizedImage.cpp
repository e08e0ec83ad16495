#include "ui/widgets/LocalizedImage.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "foundation/assets/LocalizedSpriteLoader.h"
#include "foundation/assets/ResourceMgr.h"

namespace Zantor {

ZANTOR_CLASS(LocalizedImage, "LocalizedImage");

namespace {

std::string CleanPath(std::string path) {
    constexpr const char* Blanks = " \t\r\n";
    path.erase(0, path.find_first_not_of(Blanks));
    path.erase(path.find_last_not_of(Blanks) + 1);
    std::ranges::replace(path, '\\', '/');
    return path;
}

}  // namespace

void LocalizedImage::SetPath(std::string path, SpritePtr fallback) {
    GetImage();
    chinesePath = std::move(path);
    chineseSprite = std::move(fallback);
    englishSprite = nullptr;
    ClearCache();
    Refresh();
}

void LocalizedImage::SetSprites(SpritePtr chinese, SpritePtr english) {
    GetImage();
    chinesePath.clear();
    chineseSprite = std::move(chinese);
    englishSprite = std::move(english);
    ClearCache();
    Refresh();
}

void LocalizedImage::ClearCache() {
    _cachedPath.clear();
    _cachedChinese = _cachedEnglish = nullptr;
}

engine::Image* LocalizedImage::GetImage() {
    if (_image) return _image.Get();
    _image = Object().Get<engine::Image>();
    if (_image && !chineseSprite) chineseSprite = _image->GetSprite();
    return _image.Get();
}

void LocalizedImage::Refresh() {
    const int request = ++_requestVersion;
    const TextLanguage language = Localization::Language();
    if (!IsActiveAndEnabled()) return;
    const std::string path = CleanPath(chinesePath);
    if (path.empty())
        return Show(language == TextLanguage::EN && englishSprite ? englishSprite : chineseSprite);
    if (path != _cachedPath) ClearCache();
    _cachedPath = path;
    if (Cached(language)) return Show(Cached(language));

    Show(chineseSprite);
    const auto loaded = [self = engine::Ref<LocalizedImage>(this), request, language](SpritePtr sprite) {
        if (!self || !self->IsActiveAndEnabled() || self->_requestVersion != request) return;
        self->Cached(language) = sprite;
        self->Show(sprite);
    };
    ResourceMgr::Instance()->StartRoutine(
        LocalizedSpriteLoader::LoadAsync(path, &Object(), language, loaded, chineseSprite));
}

void LocalizedImage::Show(const SpritePtr& sprite) {
    if (!GetImage()) return;
    _image->SetOverrideSprite(nullptr);
    _image->SetSprite(sprite);
    if (!sprite || sprite->Name() != "luckyWheel_title") return;
    _image->SetKeepAspect(true);
    _image->SetNativeSize();
    const float scale = Localization::Language() == TextLanguage::EN ? 0.8f : 0.67f;
    GetTransform().SetLocalScale({scale, scale, scale});
}

void LocalizedImage::OnEnabled() {
    listening_ = Localization::AddLanguageChanged([this] { Refresh(); });
    Refresh();
}

void LocalizedImage::OnDisabled() {
    Localization::RemoveLanguageChanged(listening_);
    ++_requestVersion;
}

void LocalizedImage::Bind(engine::Binder& bind) {
    bind("chineseSprite", chineseSprite);
    bind("englishSprite", englishSprite);
    bind("chinesePath", chinesePath);
}

}  // namespace Zantor
