#include "ui/widgets/LuckyWheelItem.h"

#include <cstdlib>

#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"

namespace Zantor {

ZANTOR_CLASS(LuckyWheelItem, "LuckyWheelItem");

namespace {

constexpr const char* Folder = "Assets/Arts/UI/common/";
constexpr int Nothing = 0, Cash = 1, Card = 2;  // what a row's itemId means

}  // namespace

void LuckyWheelItem::InitPrisonItem(const PrisonData* data) {
    if (!data) {
        engine::LogWarning("[LuckyWheelItem] InitPrisonItem failed: data is null.");
        return SetSelected(false);
    }
    ResourceMgr::Instance()->SetSpriteSync(Folder + ("bg_luckyItem_" + std::to_string(data->itemId)) + ".png",
                                           bg, &Object());
    if (data->itemId == Cash)
        ShowAmount("-" + std::to_string(data->count) + "%");
    else
        ShowPicture(data->itemId == Nothing ? "icon_noReward"
                    : data->itemId == Card  ? "icon_prisonCard"
                                            : "icon_prison_bed");
}

void LuckyWheelItem::InitLuckyItem(const LuckyWheelData* data) {
    if (!data) {
        engine::LogWarning("[LuckyWheelItem] InitLuckyItem failed: data is null.");
        return SetSelected(false);
    }
    if (data->itemId == Cash)
        InitPrice(data->count);
    else
        InitLevel(data->itemId == Nothing ? 0 : data->count);
}

void LuckyWheelItem::InitCoefficient(int coefficient) {
    if (coefficient == 0) return ShowPicture("icon_noReward");
    ShowParts(false, "", "x" + std::to_string(std::abs(coefficient)));
    if (!arrow) return;
    arrow->SetActive(true);
    arrow->GetTransform().SetLocalScale({coefficient < 1 ? -1 : 1, 1, 1});
}

void LuckyWheelItem::InitPrice(int price) {
    price == 0 ? ShowPicture("icon_noReward") : ShowAmount(std::to_string(price));
}
void LuckyWheelItem::InitLevel(int level) {
    ShowPicture(level == 0 ? "icon_noReward" : "icon_card_" + std::to_string(level));
}

void LuckyWheelItem::ShowAmount(const std::string& text) {
    ShowParts(false, text, "");
}

void LuckyWheelItem::ShowPicture(const std::string& name) {
    ShowParts(true, "", "");
    cardImage->SetEnabled(false);  // until the new one is there
    const auto arrived = [item = engine::Ref<LuckyWheelItem>(this),
                          version = spriteLoadVersion](std::shared_ptr<engine::Sprite> sprite) {
        if (!item || !item->cardImage || version != item->spriteLoadVersion || !sprite) return;
        item->cardImage->SetSprite(std::move(sprite));
        UIHackerRabbitCardEffect::Sync(item->cardImage.Get());
        UIUltimateCardSpine::Sync(item->cardImage.Get());
        item->cardImage->SetEnabled(true);
    };
    ResourceMgr::Instance()->GetSpriteAsync(Folder + name + ".png", &Object(), arrived);
}

void LuckyWheelItem::ShowParts(bool picture, const std::string& amount, const std::string& factor) {
    ++spriteLoadVersion;
    cardImage->Object().SetActive(picture);
    cashGo->SetActive(!amount.empty());
    cashCount->SetText(amount);
    coefficientText->Object().SetActive(!factor.empty());
    coefficientText->SetText(factor);
    if (arrow) arrow->SetActive(false);
    SetSelected(true);
}

void LuckyWheelItem::SetAlpha(float alpha) {
    Object().GetOrAdd<engine::CanvasGroup>().SetAlpha(alpha);
}

void LuckyWheelItem::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("cardImage", cardImage);
    bind("cashGo", cashGo);
    bind("cashCount", cashCount);
    bind("coefficientText", coefficientText);
    bind.Optional("arrow", arrow);
}

}  // namespace Zantor
