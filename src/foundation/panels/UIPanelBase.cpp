#include "foundation/panels/UIPanelBase.h"

#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

void UIPanelBase::OnShow(std::shared_ptr<PanelParam> uiParams) {
    UIBoardButtonFeedback::Cancel(this);
    botParameters_ = std::move(uiParams);
    ++botShowVersion_;
    botShownAt_ = static_cast<float>(engine::Clock::Time());
}

void UIPanelBase::OnClose() {
    UIBoardButtonFeedback::Cancel(this);
    botParameters_ = nullptr;
    ++botShowVersion_;
}

void UIPanelBase::OnStackPush() {
    UIBoardButtonFeedback::Cancel(this);
    oriPos_ = GetTransform().LocalPosition();
    GetTransform().SetLocalPosition({3000, 3000, 3000});
}

void UIPanelBase::OnStackPop() {
    GetTransform().SetLocalPosition(oriPos_);
}

void UIPanelBase::CloseWithAni() {
    if (Object().Find("Anchor/mask") || Object().Find("mask"))
        CloseAfter(engine::FrameEnd());
    else
        CloseSelf();
}

void UIPanelBase::CloseWithDelay(float time) {
    if (time > 0)
        CloseAfter(engine::Seconds(time));
    else
        CloseSelf();
}

// Once it was destroyed, another panel may be open under its name.
void UIPanelBase::CloseSelf() {
    if (IsAlive()) GameUIMgr::Instance()->ClosePanel(Object().Name());
}

// The shared host runs it, since a panel's own routines end when it is hidden.
void UIPanelBase::CloseAfter(engine::Wait wait) {
    if (IsAlive()) CoroutineCaller::Instance()->Call(CloseLater(this, std::move(wait)));
}

engine::Routine UIPanelBase::CloseLater(engine::Ref<UIPanelBase> panel, engine::Wait wait) {
    const int version = panel->botShowVersion_;
    co_await std::move(wait);
    if (panel && panel->botShowVersion_ == version) panel->CloseSelf();
}

void UIPanelBase::GetSpriteAsync(const std::string& spriteName,
                                 std::function<void(std::shared_ptr<engine::Sprite>)> finishCallback) {
    ResourceMgr::Instance()->GetSpriteAsync(spriteName, &Object(), std::move(finishCallback));
}

void UIPanelBase::SetSpriteAsync(const std::string& spriteName, engine::Image* image, bool isNativeSize,
                                 Finished finishCallback) {
    ResourceMgr::Instance()->SetSpriteAsync(spriteName, image, &Object(), isNativeSize,
                                            std::move(finishCallback));
}

void UIPanelBase::GetTextureAsync(const std::string& textureName,
                                  std::function<void(std::shared_ptr<engine::Texture>)> finishCallback) {
    ResourceMgr::Instance()->GetTextureAsync(textureName, &Object(), std::move(finishCallback));
}

void UIPanelBase::SetTextureAsync(const std::string& textureName, engine::RawImage* rawImage,
                                  bool isNativeSize, Finished finishCallback) {
    ResourceMgr::Instance()->SetTextureAsync(textureName, rawImage, &Object(), isNativeSize,
                                             std::move(finishCallback));
}

std::shared_ptr<engine::Sprite> UIPanelBase::GetSpriteSync(const std::string& spriteName) {
    return ResourceMgr::Instance()->GetSpriteSync(spriteName, &Object());
}

void UIPanelBase::SetSpriteSync(const std::string& spriteName, engine::Image* image, bool isNativeSize) {
    ResourceMgr::Instance()->SetSpriteSync(spriteName, image, &Object(), isNativeSize);
}

std::shared_ptr<engine::Texture> UIPanelBase::GetTextureSync(const std::string& textureName) {
    return ResourceMgr::Instance()->GetTextureSync(textureName, &Object());
}

void UIPanelBase::SetTextureSync(const std::string& textureName, engine::RawImage* rawImage,
                                 bool isNativeSize) {
    ResourceMgr::Instance()->SetTextureSync(textureName, rawImage, &Object(), isNativeSize);
}

}  // namespace Zantor
