#include "dice_view/views/TestDiceItem.h"

#include "dice_view/views/LuckyWheelDice3DView.h"
#include "engine/animation/UiTweens.h"
#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "foundation/GameEventMgr.h"
#include "game/model/GameEvents.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(TestDiceItem, "TestDiceItem");

constexpr float InTheAir = 86, OnTheCharger = -60;

}  // namespace

void TestDiceItem::Bind(engine::Binder& bind) {
    bind("fill", fill);
    bind("dice", dice);
    bind("gou", gou);
    bind("baseGo", baseGo);
    bind("diePrefab", diePrefab);
    bind("index", index);
}

void TestDiceItem::OnCreated() {
    power_.Use(fill);
    fill->SetValue(0);
    fill->Object().SetActive(false);
    gou->SetActive(false);
    PlaceDice(InTheAir);
}

void TestDiceItem::OnEnabled() {
    ShowStaticDie();
    GameEventMgr::AddListener(this, &TestDiceItem::OnBatteryLevelChanged);
}

void TestDiceItem::OnDisabled() {
    GameEventMgr::RemoveListener(this, &TestDiceItem::OnBatteryLevelChanged);
    KillPowerTween();
    _finishingCharge = false;
}

void TestDiceItem::ShowStaticDie() {
    if (!staticDiceView) {
        if (diePrefab.empty() || !dice) {
            engine::LogError("[TestDiceItem] The template of the static 3D die or its slot is missing.");
            return;
        }
        staticDiceView = &Object().GetOrAdd<LuckyWheelDice3DView>();
        staticDiceView->Initialize(diePrefab, dice, dice);
        if (auto* flat = dice->Get<engine::Image>()) flat->SetEnabled(false);
    }
    staticDiceView->ShowStaticChargingPose();
}

// Ends its bobbing, too.
void TestDiceItem::PlaceDice(float y) {
    engine::Tween::KillOn(*dice);
    dice->GetTransform().SetAnchoredPosition({0, y});
}

void TestDiceItem::ShowState1() {
    _chargingDiceIndex = -1;
    _finishingCharge = false;
    Object().SetActive(true);
    KillPowerTween();
    isChargeMax = false;
    fill->SetValue(0);
    fill->Object().SetActive(false);
    gou->SetActive(false);
    baseGo->SetActive(true);
    PlaceDice(InTheAir);
    engine::Tween::MoveAnchoredY(dice->GetTransform(), OnTheCharger, 1)
        .SetLoops(-1, engine::Loops::BackAndForth);
}

void TestDiceItem::ShowState2(int slot, int initialPower, float time) {
    if (slot != index) {
        engine::Tween::KillOn(*dice);
        if (!isChargeMax) PlaceDice(InTheAir);
        return;
    }
    PlaceDice(OnTheCharger);
    fill->Object().SetActive(true);
    baseGo->SetActive(true);
    power_.Begin();
    UpdatePowerSlide(initialPower, time);
}

void TestDiceItem::BindChargingDice(int deviceIndex, int power) {
    _chargingDiceIndex = deviceIndex;
    ShowState2(index, power, 0);
}

void TestDiceItem::UpdatePowerSlide(int power, float animTime) {
    if (!_finishingCharge && !isChargeMax) power_.Update(power, animTime);
}

void TestDiceItem::CompleteCharging(std::function<void()> onComplete) {
    if (_finishingCharge) return;
    if (isChargeMax) {
        if (onComplete) onComplete();
        return;
    }
    _chargingDiceIndex = -1;
    _finishingCharge = true;
    fill->Object().SetActive(true);
    baseGo->SetActive(true);
    gou->SetActive(false);
    power_.Complete(0.35f, 0.15f, [this, onComplete = std::move(onComplete)] {
        ShowState3();
        if (onComplete) onComplete();
    });
}

void TestDiceItem::ShowState3() {
    _chargingDiceIndex = -1;
    _finishingCharge = false;
    KillPowerTween();
    fill->SetValue(1);
    fill->Object().SetActive(false);
    gou->SetActive(true);
    baseGo->SetActive(false);
    isChargeMax = true;
}

void TestDiceItem::OnBatteryLevelChanged(const BatteryLevelChanged& event) {
    const bool mine = event.type == 1 && event.param == _chargingDiceIndex;
    if (mine && !isChargeMax && fill->Object().IsActiveInHierarchy()) UpdatePowerSlide(event.power, 0);
}

}  // namespace Zantor
