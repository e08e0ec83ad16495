#include "ui/panels/property/UIBuySpecialPlot.h"

#include "engine/animation/Tween.h"
#include "engine/core/Lists.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIBuySpecialPlot, "UIBuySpecialPlot");

using engine::Ease;
using engine::Tween;

namespace {

constexpr const char* GuideVoice = "Assets/Sounds/guide/guide_7.mp3";

const GuideItem& PurchaseGuide() {
    static const GuideItem guide = [] {
        GuideItem item;
        item.id = 7;
        return item;
    }();
    return guide;
}

}  // namespace

void UIBuySpecialPlot::Bind(engine::Binder& bind) {
    SpecialPlotOffer::Bind(bind);
    bind("extraBg", extraBg);
    bind("guide_7", guide_7);
}

void UIBuySpecialPlot::Show() {
    SpecialPlotOffer::Show();
    if (param && param->plotData && TryStartPurchaseGuide()) StopAllRoutines();
}

engine::Routine UIBuySpecialPlot::Complete() {
    roleSpine->Play(RoleSpineAnimation::Happy2);
    co_await engine::Seconds(CashSeconds);
    BuyOrUpgrade();
    co_await SayThatItIsHis();
    co_await ShowPurchaseGuideAndClose();
}

// Until he presses one of the two buttons, both wait for him, also when he can't pay.
bool UIBuySpecialPlot::TryStartPurchaseGuide() {
    const auto& game = *GameControlMgr::Instance()->GameControlData();
    if (!deal.isBuy || !GuideUtil::IsGameplayGuideEnabled(deal.player) || game.curGuideId != 0 ||
        engine::Contains(game.completedGuides, PurchaseGuide().id))
        return false;
    _purchaseGuideActive = true;
    GuideUtil::StartGuide(&PurchaseGuide());
    guide_7->SetActive(true);
    btn_empty->SetActive(true);
    StartPurchaseGuideAnimation();
    SoundMgr::Instance()->SetGuideMusicDucking(this, true);
    guideVoice.PlayWhole(GuideVoice);
    return true;
}

void UIBuySpecialPlot::StartPurchaseGuideAnimation() {
    Breathe(extraBg->GetTransform(), 1.08f, 0.65);
    engine::Transform& finger = guide_7->GetTransform();
    Tween::MoveAnchoredY(finger, finger.AnchoredPosition().y - 40, 0.8)
        .SetEase(Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth)
        .SetUnscaled();
}

void UIBuySpecialPlot::StopPurchaseGuide() {
    if (!std::exchange(_purchaseGuideActive, false)) return;
    GuideUtil::CancelGuide(&PurchaseGuide());
    if (SoundMgr::haveInstance()) SoundMgr::Instance()->SetGuideMusicDucking(this, false);
    guideVoice.Stop();
    Tween::KillOn(extraBg->GetTransform());
    extraBg->GetTransform().SetLocalScale(engine::Vector3(1));
    guide_7->SetActive(false);
}

void UIBuySpecialPlot::ConfirmTutorial() {
    if (!_purchaseGuideActive) return;
    GuideUtil::CompleteGuide(&PurchaseGuide());
    StopPurchaseGuide();
    GameSaveMgr::TrySaveGameData();
    btn_empty->SetActive(deal.isEnough);
    if (!deal.isEnough) StartRoutine(PlayNoCashAfterOpenAnimation());
}

void UIBuySpecialPlot::Hide() {
    StopPurchaseGuide();
}

}  // namespace Zantor
