#include "ui/panels/property/UIEnterRoundTips.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/assets/LocalizedSpriteLoader.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "foundation/panels/Arrival.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/sound/SoundPath.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"

namespace Zantor {

ZANTOR_CLASS(UIEnterRoundTips, "UIEnterRoundTips");

using engine::Ease;
using engine::Tween;

namespace {

constexpr float Height = 140;  // above the middle

// Leaves steeply and settles gently; the other one is its mirror image.
float EaseOut(float time) {
    const float p = std::cbrt(std::clamp(time, 0.f, 1.f));
    return p * p * (3 - 2 * p);
}
float EaseIn(float time) {
    return 1 - EaseOut(1 - time);
}

}  // namespace

void UIEnterRoundTips::Bind(engine::Binder& bind) {
    bind("roleImage", roleImage);
    bind("backgroundMask", backgroundMask);
    bind("enterDuration", enterDuration);
    bind("bounceHalfDuration", bounceHalfDuration);
    bind("bounceScale", bounceScale);
    bind("centerHoldDuration", centerHoldDuration);
    bind("anticipationDuration", anticipationDuration);
    bind("anticipationDistance", anticipationDistance);
    bind("exitDuration", exitDuration);
    bind("screenEdgeMargin", screenEdgeMargin);
}

void UIEnterRoundTips::Show() {
    listening = Localization::AddLanguageChanged([this] { RefreshRoleImage(); });
    const auto player = param->playerData ? param->playerData : GameControlMgr::Instance()->CurPlayerData();
    const RoleItem* role = player ? player->RoleConfig() : nullptr;
    if (!role || (param->isValid && !param->isValid())) return CloseSelf();
    roleImagePath = "Assets/Arts/UI/common/enterRound_" + role->icon + ".png";
    hasStartedAnimation = false;
    roleImage->SetEnabled(false);
    maskAlpha = backgroundMask->Color().a;
    backgroundMask->SetAlpha(0);
    Object().GetOrAdd<Arrival>().Come(true);  // he sweeps in as he is
    RefreshRoleImage();
}

void UIEnterRoundTips::Hide() {
    Localization::RemoveLanguageChanged(listening);
    ++imageRequestVersion;
    roleImagePath.clear();
}

// Another language changes the picture, and leaves the show as it is.
void UIEnterRoundTips::RefreshRoleImage() {
    if (roleImagePath.empty() || !IsActiveAndEnabled()) return;
    const LocalizedSpriteLoader::Callback take = [this, request = ++imageRequestVersion](auto sprite) {
        if (imageRequestVersion == request) TakeRoleImage(std::move(sprite));
    };
    StartRoutine(LocalizedSpriteLoader::LoadAsync(roleImagePath, &Object(), take));
}

void UIEnterRoundTips::TakeRoleImage(std::shared_ptr<engine::Sprite> sprite) {
    if (!sprite || (param->isValid && !param->isValid())) return CloseSelf();
    roleImage->SetSprite(std::move(sprite));
    roleImage->SetEnabled(true);
    if (!std::exchange(hasStartedAnimation, true)) StartRoutine(PlayEnterAnimation());
}

engine::Routine UIEnterRoundTips::PlayEnterAnimation() {
    engine::Transform& art = roleImage->GetTransform();
    const engine::Vector3 size = art.LocalScale();
    const float edge = art.Size().x / 2 * std::abs(size.x) +
                       art.Object().Parent()->GetTransform().Size().x / 2 + screenEdgeMargin;
    const Ease out = Ease::Own(EaseOut), in = Ease::Own(EaseIn);
    art.SetAnchoredPosition({-edge, Height});
    SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::EnterRoundTips);

    Tween::MoveAnchoredX(art, 0, enterDuration).SetEase(out).SetUnscaled();
    engine::Fade(*backgroundMask, maskAlpha, enterDuration).SetEase(Ease::Linear).SetUnscaled();
    co_await engine::RealSeconds(enterDuration);
    Tween::Scale(art, size * bounceScale, bounceHalfDuration).SetEase(out).SetUnscaled();
    co_await engine::RealSeconds(bounceHalfDuration);
    Tween::Scale(art, size, bounceHalfDuration).SetEase(out).SetUnscaled();
    co_await engine::RealSeconds(bounceHalfDuration + std::max(centerHoldDuration, 0.f));
    engine::Fade(*backgroundMask, 0, anticipationDuration + exitDuration).SetEase(Ease::Linear).SetUnscaled();
    Tween::MoveAnchoredX(art, -anticipationDistance, anticipationDuration).SetEase(out).SetUnscaled();
    co_await engine::RealSeconds(anticipationDuration);
    co_await Tween::MoveAnchoredX(art, edge, exitDuration).SetEase(in).SetUnscaled().Done();
    CloseSelf();
}

}  // namespace Zantor
