#include "ui/panels/setup/UIBindDice.h"

#include <algorithm>

#include "board_link/MessageProcessor.h"
#include "devices/SpecialDiceMgr.h"
#include "dice_view/views/LuckyWheelDice3DView.h"
#include "dice_view/views/TestDiceItem.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/animation/Tween.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Text.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "led/engine/LedTool.h"
#include "ui/panels/setup/UIRoleSkill.h"
#include "ui/widgets/LookAt.h"
#include "ui/widgets/SpecialDiceSelectionView.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIBindDice, "UIBindDice");

constexpr int Piece = 0, Die = 1;  // the types of device in the events
constexpr float BobHalfDistance = 30, OutwardOffset = 40;
constexpr double ResultHoldSeconds = 0.6;
constexpr int SensedPower = 40;  // what is shown until the die has told its own
constexpr float SensedSeconds = 6;

std::string InBoth(const char* english, const char* chinese) {
    return Localization::Language() == TextLanguage::EN ? english : chinese;
}

}  // namespace

void UIBindDice::OnCreated() {
    int i = 0;
    for (auto& slot : {state1_dice1, state1_dice2}) {
        basePositions[i] = slot->GetTransform().AnchoredPosition();
        engine::SceneObject& view = views->GetScene().CreateRect(
            i == 0 ? "Binding White Dice 3D" : "Binding Black Dice 3D", views.Get());
        dice3DViews[i] = &view.Add<LuckyWheelDice3DView>();
        dice3DViews[i]->Initialize(i == 0 ? whiteDie : blackDie, slot, views, basePositions[i].y);
        ++i;
    }
    Object().GetOrAdd<MainUIQuestionDice3DView>().Initialize(questionDiceAssets, state1_dice1, state1_dice2,
                                                             1.2f);
}

void UIBindDice::Show() {
    GameEventMgr::AddListener(this, &UIBindDice::OnDevicePlaced);
    GameEventMgr::AddListener(this, &UIBindDice::OnBatteryLevel);
    GameEventMgr::AddListener(this, &UIBindDice::OnDicePlaced);
    GameEventMgr::AddListener(this, &UIBindDice::OnDiceDone);
    GameEventMgr::AddListener(this, &UIBindDice::OnDiceCanceled);
    GameEventMgr::AddListener(this, &UIBindDice::OnDeviceRemoved);
    GameEventMgr::AddListener(this, &UIBindDice::OnDuplicate);
    statusListener_ = SpecialDiceMgr::StatusChanged.Add([this] { OnSpecialDiceChanged(); });
    Begin();
}

void UIBindDice::Hide() {
    GameEventMgr::RemoveListener(this, &UIBindDice::OnDevicePlaced);
    GameEventMgr::RemoveListener(this, &UIBindDice::OnBatteryLevel);
    GameEventMgr::RemoveListener(this, &UIBindDice::OnDicePlaced);
    GameEventMgr::RemoveListener(this, &UIBindDice::OnDiceDone);
    GameEventMgr::RemoveListener(this, &UIBindDice::OnDiceCanceled);
    GameEventMgr::RemoveListener(this, &UIBindDice::OnDeviceRemoved);
    GameEventMgr::RemoveListener(this, &UIBindDice::OnDuplicate);
    SpecialDiceMgr::StatusChanged.Remove(std::exchange(statusListener_, -1));
    ResetBindDiceView();
}

void UIBindDice::OnDestroyed() {
    if (statusListener_ >= 0) SpecialDiceMgr::StatusChanged.Remove(statusListener_);
}

void UIBindDice::Begin() {
    const auto control = GameControlMgr::Instance();
    _usingSpecialDice = SpecialDiceMgr::IsEnabled();
    UIRoleSkill::PreloadIntroductions();
    StopAllRoutines();
    ResetBindDiceView();
    placeDiceIndex = 0;
    _chargingDiceIndex = -1;
    if (_usingSpecialDice) {
        SpecialDiceMgr::EnsureStarted();
        MessageCenterMgr::Instance()->ResetDiceChargeBinding();
        control->SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
        StartRoutine(WaitForSpecialDice());
        return;
    }
    if (control->BindDiceProcedure() == BindDiceProcedure::StartTestDice) {  // those of the last game
        placeDiceIndex = DiceCount;
        return PleasePickUpDice();
    }
    MessageCenterMgr::Instance()->ResetDiceChargeBinding();
    control->SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseChargeDice);
    LedTool::SetPcdLight(LedTool::ChargeHere);
    for (auto& item : diceItems) item->ShowState1();
    PointTo(0);
    MessageProcessor::Instance()->ResumeDiceChargeBinding();  // one may lie there already
}

void UIBindDice::ResetBindDiceView() {
    resultPresentationPending = _chargeCompletionPending = isSensed_ = false;
    for (auto& view : dice3DViews) view->ShowQuestion();
    if (_specialDiceSelection) _specialDiceSelection->Object().SetActive(false);
    StopBobbing();
    for (auto& state : {state1, state2, state3}) state->SetActive(false);
    for (auto& item : diceItems) item->Object().SetActive(false);
    UpdateTips(Localization::GetText("UIBindDice.text02"));
}

// Three lines are smaller, so that they end above the figures' heads, and four also closer, so that they end
// above the panel with smart dice.
void UIBindDice::UpdateTips(const std::string& tips) {
    const auto breaks = std::ranges::count(tips, '\n');
    chargingtips->SetFontSize(breaks > 2 ? 34 : breaks > 1 ? 44 : 60);
    chargingtips->SetLineSpacing(breaks > 2 ? 1.1f : 1.25f);
    chargingtips->SetText(tips);
}

void UIBindDice::PointTo(int slot) {
    for (int i = 0; i < static_cast<int>(arrows.size()); ++i) {
        arrows[i]->SetActive(i == slot);
        lights[i]->SetActive(i == slot);
    }
}

// Everybody looks at the die that it is about, or at where both of them are.
void UIBindDice::OnLateUpdate() {
    if (!param) return;
    const bool charges = placeDiceIndex < DiceCount && diceItems[placeDiceIndex]->Object().IsActiveSelf();
    for (auto& figure : crowd) {
        if (charges)
            LookAt(figure->Object(), diceItems[placeDiceIndex]->GetTransform().Position());
        else
            LookAt(figure->Object(),
                   (dice3DViews[0]->GetTransform().Position() + dice3DViews[1]->GetTransform().Position()) /
                       2.0f);
    }
}

// --- Charging.

bool UIBindDice::TakesDice() const {
    return !_usingSpecialDice && !_chargeCompletionPending && placeDiceIndex < DiceCount;
}

void UIBindDice::AskForDie() {
    UpdateTips(Localization::GetText(placeDiceIndex == 0 ? "UIBindDice.text02" : "UIBindDice.text05"));
    PointTo(placeDiceIndex);
}

// Something lies on the charger, and nobody knows yet what.
void UIBindDice::OnDevicePlaced(const DevicePlaceChargeEvent&) {
    if (!TakesDice() || _chargingDiceIndex >= 0) return;
    UpdateTips(Localization::GetText("UIBindDice.text01"));
    PointTo(-1);
    isSensed_ = true;
    for (auto& item : diceItems) item->ShowState2(placeDiceIndex, SensedPower, SensedSeconds);
}

// It is a piece, whose turn comes later.
void UIBindDice::OnBatteryLevel(const BatteryLevelChanged& event) {
    if (event.type == Piece && isSensed_) ResetChargingSlot();
}

void UIBindDice::OnDicePlaced(const DicePlaceChargeEvent& event) {
    if (!TakesDice()) return;
    _chargingDiceIndex = event.index;
    isSensed_ = false;
    UpdateTips(Localization::GetText("UIBindDice.text01"));
    PointTo(-1);
    for (auto& item : diceItems) {
        if (item->index == placeDiceIndex)
            item->BindChargingDice(event.index, event.initPower);
        else
            item->ShowState2(placeDiceIndex, event.initPower, 0);
    }
}

void UIBindDice::OnDiceDone(const DiceChargeDoneEvent& event) {
    if (!TakesDice() || event.index != _chargingDiceIndex) return;
    _chargingDiceIndex = -1;
    _chargeCompletionPending = true;
    diceItems[placeDiceIndex]->CompleteCharging(WhileShown([this] {
        if (!_usingSpecialDice && std::exchange(_chargeCompletionPending, false))
            ContinueAfterChargePresentation();
    }));
}

void UIBindDice::ContinueAfterChargePresentation() {
    const auto control = GameControlMgr::Instance();
    if (++placeDiceIndex == DiceCount) {
        for (auto& item : diceItems) item->Object().SetActive(false);
        PleasePickUpDice();
        return control->SwitchBindDiceProcedure(BindDiceProcedure::StartTestDice);
    }
    AskForDie();
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseChargeDice2);
    LedTool::SetPcdLight(LedTool::ChargeHere);
    diceItems[placeDiceIndex]->ShowState1();
    control->SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
    MessageProcessor::Instance()->ResumeDiceChargeBinding();
}

void UIBindDice::OnDiceCanceled(const DiceChargeCanceledEvent& event) {
    if (event.index == _chargingDiceIndex) ResetChargingSlot();
}

void UIBindDice::OnDeviceRemoved(const DeviceRemovedChargeEvent& event) {
    if (event.type == Die || _chargingDiceIndex < 0) ResetChargingSlot();
}

// The charged one came back while the other is awaited.
void UIBindDice::OnDuplicate(const DuplicateDiceChargeEvent&) {
    if (!TakesDice()) return;
    ResetChargingSlot();
    UpdateTips(Localization::GetText("UIBindDice.text05"));
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseChargeDice2);
}

void UIBindDice::ResetChargingSlot() {
    if (!TakesDice()) return;
    _chargingDiceIndex = -1;
    isSensed_ = false;
    diceItems[placeDiceIndex]->ShowState1();
    AskForDie();
}

// --- Smart dice are paired instead.

engine::Routine UIBindDice::WaitForSpecialDice() {
    for (auto& item : diceItems) item->Object().SetActive(false);
    if (!_specialDiceSelection)
        _specialDiceSelection = &SpecialDiceSelectionView::Create(Object(), chargingtips.Get());
    _specialDiceSelection->Show();
    while (SpecialDiceMgr::IsEnabled() && !SpecialDiceMgr::IsSelectionConfirmed()) {
        UpdateTips(
            SpecialDiceMgr::ConnectionStatus() + "\n" +
            InBoth("Find the two lit dice, then press Continue", "找到两颗常亮骰子后，请点击继续后续流程"));
        co_await engine::NextFrame();
    }
    if (!SpecialDiceMgr::IsEnabled()) {
        Begin();
        co_return;
    }
    _specialDiceSelection->Object().SetActive(false);
    SpecialDiceMgr::PrepareBindingMotion();
    while (SpecialDiceMgr::IsEnabled() && SpecialDiceMgr::IsReady() && !SpecialDiceMgr::IsMotionPrepared()) {
        UpdateTips(InBoth("Preparing dice motion detection...", "正在准备骰子动作检测…"));
        co_await engine::NextFrame();
    }
    if (!SpecialDiceMgr::IsEnabled() || !SpecialDiceMgr::IsReady()) co_return;
    MessageProcessor::Instance()->ResetDice();
    placeDiceIndex = DiceCount;
    PleasePickUpDice();
    GameControlMgr::Instance()->SwitchBindDiceProcedure(BindDiceProcedure::StartTestDice);
}

void UIBindDice::OnSpecialDiceChanged() {
    const auto control = GameControlMgr::Instance();
    if (!IsActiveAndEnabled() || control->MainProcedure() != GameMainProcedure::BindDice) return;
    if (SpecialDiceMgr::IsEnabled() != _usingSpecialDice) {
        MessageProcessor::Instance()->ResetDice();
        control->SwitchBindDiceProcedure(BindDiceProcedure::None);
        return Begin();
    }
    if (MessageProcessor::Instance()->HasDiceResult() || !_usingSpecialDice || SpecialDiceMgr::IsReady())
        return;
    StopAllRoutines();
    ResetBindDiceView();
    control->SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
    StartRoutine(WaitForSpecialDice());
}

// --- The throw.

void UIBindDice::PleasePickUpDice() {
    for (auto& view : dice3DViews) view->ShowQuestion();
    UpdateTips(Localization::GetText("UIBindDice.text03"));
    state1->SetActive(true);
    StopBobbing();
    float start = BobHalfDistance;
    for (auto& slot : {state1_dice1, state1_dice2}) {
        engine::Transform& place = slot->GetTransform();
        const float middle = place.AnchoredPosition().y;
        place.SetAnchoredPosition({place.AnchoredPosition().x, middle + start});
        engine::Tween::MoveAnchoredY(place, middle - start, 1)
            .SetEase(engine::Ease::Linear)
            .SetLoops(-1, engine::Loops::BackAndForth);
        start = -start;
    }
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleasePickUpPiece);
}

void UIBindDice::StopBobbing() {
    int i = 0;
    for (auto& slot : {state1_dice1, state1_dice2}) {
        engine::Tween::KillOn(*slot);
        slot->GetTransform().SetAnchoredPosition(basePositions[i++]);
    }
}

void UIBindDice::ShowBindingMotionProgress(bool firstRolling, bool secondRolling, bool stoppedEarly) {
    if ((firstRolling && secondRolling) || !IsActiveAndEnabled()) return;
    std::string tips = stoppedEarly ? InBoth("Only one die was detected. Pick up both dice again.",
                                             "本次只检测到一颗骰子，请重新拿起两颗骰子。")
                                    : Localization::GetText("UIBindDice.text03");
    int i = 0;
    for (const bool rolling : {firstRolling, secondRolling})
        tips +=
            "\n" + SpecialDiceMgr::GetDiceLabel(i++) + ": " +
            (rolling ? InBoth("motion detected", "已检测到动作") : InBoth("waiting for motion", "等待动作"));
    UpdateTips(tips);
}

void UIBindDice::PleaseThrowOutDice() {
    if (resultPresentationPending || !IsActiveAndEnabled()) return;
    UpdateTips(Localization::GetText("UIBindDice.extra01"));
    StopBobbing();
    state1->SetActive(false);
    state2->SetActive(true);
    SetDiceStateLayout(0, dice1_rolling);
    SetDiceStateLayout(1, dice2_rolling);
    for (auto& view : dice3DViews) view->StartRolling();
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseThrowDice1);
}

void UIBindDice::SetDiceStateLayout(int die, Node slot) {
    dice3DViews[die]->SetPositionReference(slot, die == 0 ? -OutwardOffset : OutwardOffset);
}

void UIBindDice::OnThrowDiceResult(int dice1, int dice2) {
    if (!IsActiveAndEnabled() || std::exchange(resultPresentationPending, true)) return;
    StopBobbing();
    const int first = std::clamp(dice1, 1, 6), second = std::clamp(dice2, 1, 6);
    GameControlMgr::Instance()->GameControlData()->bindOrderDiceTotal = first + second;
    state1->SetActive(false);
    state2->SetActive(false);
    state3->SetActive(true);
    SetDiceStateLayout(0, state3_dice1);
    SetDiceStateLayout(1, state3_dice2);
    dice3DViews[0]->StopAt(first, 0);
    dice3DViews[1]->StopAt(second, 0);
    UpdateTips(GetActionOrderTips(first + second));
    StartRoutine(BindDone());
}

engine::Routine UIBindDice::BindDone() {
    co_await engine::Until([this] { return dice3DViews[0]->IsSettled() && dice3DViews[1]->IsSettled(); });
    for (auto& figure : crowd) {  // one after the other they cheer
        figure->Tracks().Set(0, "happy", false);
        figure->Tracks().Queue(0, "idle", true);
        co_await engine::Seconds(0.08);
    }
    co_await engine::Seconds(ResultHoldSeconds - 0.08 * static_cast<double>(crowd.size()));
    CloseSelf();
    GameControlMgr::Instance()->SwitchMainProcedure(GameMainProcedure::BindPiece);
}

std::string UIBindDice::GetActionOrderTips(int diceTotal) {
    if (diceTotal >= 2 && diceTotal <= 12)
        return Localization::GetText(engine::Format("UIBindDice.extra{0:D2}", diceTotal));
    engine::LogWarning("[UIBindDice] 无效的骰子总点数: {0}", diceTotal);
    return "";
}

void UIBindDice::Bind(engine::Binder& bind) {
    bind("diceItems", diceItems);
    bind("chargingtips", chargingtips);
    bind("arrows", arrows);
    bind("lights", lights);
    bind("crowd", crowd);
    bind("state1", state1);
    bind("state2", state2);
    bind("state3", state3);
    bind("views", views);
    bind("state1_dice1", state1_dice1);
    bind("state1_dice2", state1_dice2);
    bind("dice1_rolling", dice1_rolling);
    bind("dice2_rolling", dice2_rolling);
    bind("state3_dice1", state3_dice1);
    bind("state3_dice2", state3_dice2);
    bind("whiteDie", whiteDie);
    bind("blackDie", blackDie);
    bind("questionDiceAssets", questionDiceAssets);
    BindTrial(bind);
}

}  // namespace Zantor
