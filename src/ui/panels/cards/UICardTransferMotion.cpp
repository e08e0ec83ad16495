#include "ui/panels/cards/UICardTransferMotion.h"

#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil_Art.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

using engine::Ease;
using engine::Sequence;
using engine::Transform;
using engine::Tween;
using engine::Vector3;

namespace {

constexpr float SmallScale = 0.7f;
const Ease SoftBack{Ease::OutBack, 0.6f};

engine::Quaternion Tilted(const UICardTransferMotion::Base& base, float degrees) {
    return base.rotation * glm::angleAxis(glm::radians(degrees), Vector3(0, 0, 1));
}

}  // namespace

Sequence UICardTransferMotion::ToCenter(Transform& card, engine::Vector2 place, const Base& base, double d) {
    card.SetLocalScale(base.scale * SmallScale);
    card.SetLocalRotation(Tilted(base, -4));
    Sequence leg;
    leg.OnStart(PlayFlySound);
    leg.Insert(0, Tween::MoveAnchored(card, place, d).SetEase(Ease::OutCubic));
    leg.Insert(0, Tween::Scale(card, base.scale * 1.04f, 0.65 * d).SetEase(SoftBack));
    leg.Insert(0, Tween::Rotate(card, Tilted(base, 2), 0.65 * d).SetEase(Ease::OutCubic));
    leg.Insert(0.65 * d, Tween::Scale(card, base.scale, 0.35 * d).SetEase(Ease::OutSine));
    leg.Insert(0.65 * d, Tween::Rotate(card, base.rotation, 0.35 * d).SetEase(Ease::OutSine));
    return leg;
}

// It draws back a little, flies leaning into its way, and lands.
Sequence UICardTransferMotion::ToReceiver(Transform& card, Vector3 place, const Base& base, double d) {
    const float side = card.Position().x > place.x ? -1 : 1;
    Sequence leg;
    leg.Insert(0, Tween::Scale(card, base.scale * Vector3(1.03f, 0.97f, 1), 0.18 * d).SetEase(Ease::OutSine));
    leg.Insert(0, Tween::Rotate(card, Tilted(base, -2 * side), 0.18 * d));
    leg.InsertCallback(0.18 * d, PlayFlySound);
    leg.Insert(0.18 * d, Tween::Move(card, place, 0.62 * d).SetEase(Ease::InOutCubic));
    leg.Insert(0.18 * d, Tween::Scale(card, base.scale * 0.65f, 0.62 * d).SetEase(Ease::InCubic));
    leg.Insert(0.18 * d, Tween::Rotate(card, Tilted(base, 4 * side), 0.62 * d).SetEase(Ease::InOutSine));
    leg.Insert(0.8 * d, Tween::Scale(card, base.scale * SmallScale, 0.2 * d).SetEase(SoftBack));
    leg.Insert(0.8 * d, Tween::Rotate(card, base.rotation, 0.2 * d).SetEase(Ease::OutSine));
    return leg;
}

void UICardTransferMotion::PlayFlySound() {
    SoundMgr::Instance()->PlayShortSound("Assets/Sounds/short/enterRoundTips.wav");
}

Vector3 UICardTransferMotion::ChestOf(const RoleSpinePlayer& figure) {
    return figure.GetTransform().ToWorld({0, 300, 0});
}

void UICardTransferMotion::ShowCard(engine::SceneObject& card, int cardId) {
    auto* picture = card.GetInChildren<engine::Image>(true);
    ResourceMgr::Instance()->SetSpriteSync(GameUtil::GetCardIconPathById(cardId), picture, &card);
    UIHackerRabbitCardEffect::Sync(picture);
    UIUltimateCardSpine::Sync(picture);
    const CardItem* item = ConfigMgr::Instance()->GetCardItem(cardId);
    card.GetInChildren<engine::Text>(true)->SetText(item ? item->LocalizedName() : "");
}

}  // namespace Zantor
