#include "ui/widgets/BuyCardItem.h"

#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/Localization.h"
#include "game/GameUtil_Art.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/panels/cards/CardShopRules.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"

namespace Zantor {

ZANTOR_CLASS(BuyCardItem, "BuyCardItem");

namespace {

constexpr float SelectedScale = 1.2f;

}  // namespace

void BuyCardItem::Init(const std::shared_ptr<PlayerData>& buyer, const CardItem* card, int itemIndex,
                       int selectedIndex) {
    config = card;
    index = itemIndex;
    isCanBuy = !card || CardShopRules::CanBuy(buyer, card);
    ResourceMgr::Instance()->SetSpriteSync(card ? GameUtil::GetCardIconPathById(card->id) : ExitIconPath,
                                           cardIcon, &Object());
    UIHackerRabbitCardEffect::Sync(cardIcon.Get());
    UIUltimateCardSpine::Sync(cardIcon.Get());
    nameText->SetText(card ? card->LocalizedName() : Localization::GetText("BuyCardItem.text01"));
    price->SetActive(card != nullptr);
    priceText->SetText(card ? std::to_string(CardShopRules::PriceOf(buyer, card)) : "");
    maskGo->SetActive(!isCanBuy);
    Refresh(selectedIndex);
}

void BuyCardItem::Refresh(int selectedIndex) {
    Select(selectedIndex == index);
}

void BuyCardItem::Select(bool selected) {
    const float scale = selected ? SelectedScale : 1;
    engine::Tween::KillOn(GetTransform());
    if (IsActiveAndEnabled())
        engine::Tween::Scale(GetTransform(), scale, 0.25).SetEase(engine::Ease::OutCubic).SetUnscaled();
    else
        GetTransform().SetLocalScale({scale, scale, 1});
    Object().GetOrAdd<UIMainCardSelectedMotion>().SetSelected(selected);
    for (auto& mark : selectedMarks) mark->SetActive(selected);
}

void BuyCardItem::Bind(engine::Binder& bind) {
    bind("cardIcon", cardIcon);
    bind("nameText", nameText);
    bind("priceText", priceText);
    bind("maskGo", maskGo);
    bind("price", price);
    bind("selectedMarks", selectedMarks);
}

}  // namespace Zantor
