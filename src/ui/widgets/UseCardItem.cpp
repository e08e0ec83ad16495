#include "ui/widgets/UseCardItem.h"

#include "engine/animation/Animator.h"
#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "game/GameUtil_Art.h"
#include "ui/effects/UIHackerRabbitCardEffect.h"
#include "ui/effects/UIUltimateCardSpine.h"
#include "ui/widgets/ItemAppearance.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"

namespace Zantor {

ZANTOR_CLASS(UseCardItem, "UseCardItem");

void UseCardItem::Init(const CardItem* card, int itemIndex, int selectedIndex) {
    PrepareAnim();
    config = card;
    IsCanUse = card != nullptr;
    index = itemIndex;
    name->SetText(card ? card->LocalizedName() : "");
    cardIcon->Object().SetActive(card != nullptr);
    if (card) {
        ResourceMgr::Instance()->SetSpriteSync(GameUtil::GetCardIconPathById(card->id), cardIcon, &Object());
        UIHackerRabbitCardEffect::Sync(cardIcon.Get());
        UIUltimateCardSpine::Sync(cardIcon.Get());
    }
    Refresh(selectedIndex);
}

void UseCardItem::PrepareAnim() {
    selected = presentationReady = false;
    ShowSelection();
    ItemAppearance::Stop(Object());
    auto& group = Object().GetOrAdd<engine::CanvasGroup>();
    group.SetAlpha(0);
    group.SetBlocksTouches(false);
}

void UseCardItem::ConfigureCell(float maximumWidth) {
    const float need = GetTransform().Size().x * selectedScale * (1 + selectedBreathAmount);
    fit = std::min(maximumWidth / std::max(need, 1.0f), 1.0f);
    auto& element = Object().GetOrAdd<engine::LayoutElement>();
    element.SetMin({need * fit, -1});
    element.SetPreferred({need * fit, -1});
    element.SetFlexible({0, -1});
    ShowSelection();
}

void UseCardItem::PlayAnim() {
    presentationReady = false;
    openingDuration = 0;
    if (ItemAppearance::Play(*this, AnimationState))
        openingDuration = Object().Get<engine::Animator>()->LengthOf(AnimationState);
    Object().GetOrAdd<engine::CanvasGroup>().SetAlpha(1);  // the state fades in what it holds
}

void UseCardItem::FinishOpening(int selectedIndex) {
    selected = selectedIndex == index;
    StopAnim();
}

void UseCardItem::StopAnim() {
    if (auto* animator = Object().Get<engine::Animator>(); animator && animator->IsEnabled()) {
        animator->Play(AnimationState, 1);
        animator->Advance(0);
        animator->SetEnabled(false);
    }
    auto& group = Object().GetOrAdd<engine::CanvasGroup>();
    group.SetAlpha(1);
    group.SetBlocksTouches(true);
    presentationReady = true;
    ShowSelection();
}

void UseCardItem::Refresh(int selectedIndex) {
    mask->SetActive(!IsCanUse);
    const bool isSelected = selectedIndex == index;
    if (std::exchange(selected, isSelected) != isSelected)
        ShowSelection(presentationReady ? selectionDuration : 0);
}

// Before it has come in, the selected card is only larger.
void UseCardItem::ShowSelection(float seconds) {
    const float scale = fit * (selected ? selectedScale : 1);
    engine::Tween::KillOn(GetTransform());
    if (seconds > 0)
        engine::Tween::Scale(GetTransform(), scale, seconds)
            .SetEase(selected ? engine::Ease::OutBack : engine::Ease::OutCubic)
            .SetUnscaled()
            .OnComplete([this] { Breathe(); });
    else
        GetTransform().SetLocalScale({scale, scale, 1});
    const bool marked = selected && presentationReady;
    auto& motion = content->GetOrAdd<UIMainCardSelectedMotion>();
    motion.SetFloating(selectedFloatHeight, HalfDuration());
    motion.SetSelected(marked);
    for (auto& mark : selectedMarks) mark->SetActive(marked);
    if (seconds <= 0) Breathe();
}

void UseCardItem::Breathe() {
    if (!selected || !presentationReady || selectedBreathAmount <= 0) return;
    engine::Tween::Scale(GetTransform(), fit * selectedScale * (1 + selectedBreathAmount), HalfDuration())
        .SetEase(engine::Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth)
        .SetUnscaled();
}

void UseCardItem::OnClick(const engine::PointerEvent& event) {
    if (event.button == 0 && onSelected) onSelected(index);
}

void UseCardItem::OnDisabled() {
    ItemAppearance::Stop(Object());
    onSelected = nullptr;
    selected = presentationReady = false;
    ShowSelection();
}

void UseCardItem::Bind(engine::Binder& bind) {
    bind("cardIcon", cardIcon);
    bind("name", name);
    bind("mask", mask);
    bind("content", content);
    bind("selectedMarks", selectedMarks);
    bind("selectedScale", selectedScale);
    bind("selectionDuration", selectionDuration);
    bind("selectedFloatHeight", selectedFloatHeight);
    bind("selectedBreathAmount", selectedBreathAmount);
    bind("selectedMotionHalfDuration", selectedMotionHalfDuration);
}

}  // namespace Zantor
