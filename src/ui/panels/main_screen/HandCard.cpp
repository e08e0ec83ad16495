#include "ui/panels/main_screen/HandCard.h"

#include <algorithm>

#include "cards/PlayerCardService.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/animation/Tween.h"
#include "engine/render/Material.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "game/GameUtil_Art.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/widgets/FitPlate.h"
#include "ui/widgets/TMPTextSaturation.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"

namespace Zantor {

ZANTOR_CLASS(HandCard, "HandCard");

using engine::Tween;

namespace {

constexpr float UnavailableLight = 0.75f;
constexpr float WidestText = 1145, LowestBubble = 114;  // 0.89 of that on the screen

}  // namespace

void HandCard::Bind(engine::Binder& bind) {
    bind("button", button);
    bind("picture", picture);
    bind("name", name);
    bind("desc", desc);
    bind("glow", glow);
    bind("frame", frame);
    bind("bubble", bubble);
    bind("descBg", descBg);
    bind("sparkles", sparkles);
}

void HandCard::Show(const CardItem* card, const std::string& otherPicture) {
    card_ = card;
    ResourceMgr::Instance()->SetSpriteSync(
        otherPicture.empty() ? GameUtil::GetCardIconPathById(card->id) : otherPicture, picture, &Object());
    UIHackerRabbitCardEffect::Sync(picture.Get());
    UIUltimateCardSpine::Sync(picture.Get());
    frame->SetSiblingIndex(1);  // over a great card's shadow, under whoever looks over its edge
    name->SetText(card->LocalizedName());
    SetSelected(false);
    SetAvailable(true, nullptr);
}

void HandCard::SetAvailable(bool canUse, const std::shared_ptr<engine::Material>& greyed) {
    const float light = canUse ? 1 : UnavailableLight;
    picture->SetMaterial(canUse ? nullptr : greyed);
    picture->SetColor({light, light, light, 1});
    name->Object().GetOrAdd<TMPTextSaturation>().SetSaturation(canUse ? 1 : greyed->GetFloat("_Saturation"));
    button->SetInteractable(canUse);
}

void HandCard::SetSelected(bool selected) {
    Object().GetOrAdd<UIMainCardSelectedMotion>().SetSelected(selected);
    for (auto& mark : {glow, frame, bubble}) mark->SetActive(selected);
    if (!selected) return;
    desc->SetText(PlayerCardService::GetHandCardDescription(card_));
    FitPlate(*desc, WidestText, LowestBubble);
}

void HandCard::KeepBubbleWithin(float left, float right) {
    if (!descBg->IsActiveInHierarchy()) return;
    engine::Transform& place = descBg->GetTransform();
    const float size = place.VectorToWorld({place.Size().x, 0, 0}).x / 2;
    const float middle = bubble->GetTransform().Position().x;
    const float shift = std::clamp(middle, left + size, std::max(left + size, right - size)) - middle;
    place.SetAnchoredPosition(
        {bubble->GetTransform().VectorToLocal({shift, 0, 0}).x, place.AnchoredPosition().y});
}

void HandCard::MoveTo(engine::Vector3 localPosition, float scale, bool animate) {
    engine::Transform& place = GetTransform();
    Object().GetOrAdd<UIMainCardSelectedMotion>().RemoveOffset();
    const bool isMoving = Tween::AnyOn(place);
    Tween::KillOn(place);
    if (!animate && !isMoving) {
        place.SetLocalPosition(localPosition);
        place.SetLocalAngle(0);
        place.SetLocalScale({scale, scale, 1});
        return;
    }
    Tween::MoveLocal(place, localPosition, MoveSeconds).SetEase(engine::Ease::OutCubic);
    Tween::Scale(place, scale, MoveSeconds).SetEase(engine::Ease::OutCubic);
}

void HandCard::Sparkle() {
    sparkles->Object().SetActive(true);
    sparkling = sparkles->Initialize() ? sparkles->Tracks().Set(0, "particles_only", false) : nullptr;
}

void HandCard::Leave() {
    auto& all = Object().GetOrAdd<engine::CanvasGroup>();
    Tween::Of<&engine::CanvasGroup::Alpha, &engine::CanvasGroup::SetAlpha>(all, 0.0f, LeaveSeconds)
        .SetEase(engine::Ease::InCubic)
        .OnComplete([this] { Object().Destroy(); });
}

void HandCard::EndSparkle() {
    sparkling = nullptr;
    sparkles->Object().SetActive(false);
}

}  // namespace Zantor
