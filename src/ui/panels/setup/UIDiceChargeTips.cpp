#include "ui/panels/setup/UIDiceChargeTips.h"

#include "board_link/MessageProcessor.h"
#include "devices/SpecialDiceMgr.h"
#include "dice_view/views/LuckyWheelDice3DView.h"
#include "engine/core/Log.h"
#include "engine/ui/Image.h"
#include "foundation/GameEventMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/GameUtil.h"
#include "game/model/GameEvents.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIDiceChargeTips, "UIDiceChargeTips");

constexpr int Die = 1;  // the type of device in the events
constexpr float InTheAir = 80, OnTheCharger = -45;

}  // namespace

std::shared_ptr<UIDiceChargeTipsParam> UIDiceChargeTips::Otherwise() {
    return std::make_shared<UIDiceChargeTipsParam>();
}

void UIDiceChargeTips::Show() {
    isComplete_ = _finishingCharge = false;
    _pendingDicePower.reset();
    chargingIndex = -1;
    chargeDoneList.clear();
    if (SpecialDiceMgr::IsEnabled()) return OnUpdate();

    GameEventMgr::AddListener(this, &UIDiceChargeTips::OnPower);
    GameEventMgr::AddListener(this, &UIDiceChargeTips::OnRemoved);
    if (restPositions_.empty())
        for (auto& place : diceRect) restPositions_.push_back(place->GetTransform().AnchoredPosition());
    InitView();
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PleaseChargeDice);
    MessageProcessor::Instance()->ReplayCurrentChargePower();
}

void UIDiceChargeTips::InitView() {
    ShowStaticDice();
    for (auto& slider : powerSlider) slider->SetValue(0);
    Refresh();
}

void UIDiceChargeTips::Hide() {
    GameEventMgr::RemoveListener(this, &UIDiceChargeTips::OnPower);
    GameEventMgr::RemoveListener(this, &UIDiceChargeTips::OnRemoved);
    power_.Kill();
    for (auto& place : diceRect) engine::Tween::KillOn(*place);
}

// Closed by somebody else, it leads nowhere.
void UIDiceChargeTips::Answer(UIDiceChargeTipsParam& last) {
    if (isComplete_) last.Complete();
}

void UIDiceChargeTips::OnUpdate() {
    if (!param || !SpecialDiceMgr::IsEnabled()) return;
    isComplete_ = true;
    CloseSelf();
}

bool UIDiceChargeTips::IsDone(int die) const {
    return std::ranges::count(chargeDoneList, die) > 0;
}

bool UIDiceChargeTips::AcceptsChargePrompt(std::optional<int> index) const {
    return !_finishingCharge && (!index || (*index < static_cast<int>(diceRect.size()) && !IsDone(*index)));
}

void UIDiceChargeTips::ShowStaticDice() {
    for (std::size_t i = 0; i < diceRect.size(); ++i) {
        if (i >= dicePrefabs.size()) {
            engine::LogError("[UIDiceChargeTips] The template of the static 3D die {0} is missing.", i);
            continue;
        }
        auto& view = diceRect[i]->GetOrAdd<LuckyWheelDice3DView>();
        view.Initialize(dicePrefabs[i], diceRect[i], diceRect[i]);
        view.ShowStaticChargingPose();
        if (auto* flat = diceRect[i]->Get<engine::Image>()) flat->SetEnabled(false);
    }
}

void UIDiceChargeTips::Refresh() {
    for (int i = 0; i < static_cast<int>(diceRect.size()); ++i) {
        const bool charges = i == chargingIndex, waits = !charges && !IsDone(i);
        state1[i]->SetActive(waits);
        state2[i]->SetActive(charges);
        state3[i]->SetActive(!charges && !waits);

        engine::Transform& place = diceRect[i]->GetTransform();
        const engine::Vector2 docked = restPositions_[i] + engine::Vector2(0, OnTheCharger);
        engine::Tween::KillOn(*diceRect[i]);
        place.SetAnchoredPosition(waits ? restPositions_[i] + engine::Vector2(0, InTheAir) : docked);
        if (waits)
            engine::Tween::MoveAnchoredY(place, docked.y, 0.5)
                .SetEase(engine::Ease::Linear)
                .SetLoops(-1, engine::Loops::BackAndForth)
                .SetUnscaled();
    }
}

void UIDiceChargeTips::OnPower(const BatteryLevelChanged& event) {
    if (event.type == Die && event.power != BatteryPowerSlider::NoReading)
        TakePower(event.param, event.power);
}

void UIDiceChargeTips::TakePower(int die, int power) {
    if (die < 0 || die >= static_cast<int>(diceRect.size()) || IsDone(die)) return;
    if (_finishingCharge) {
        const bool keeps = _pendingDicePower && _pendingDicePower->die == die &&
                           GameUtil::IsBatteryPowerMax(_pendingDicePower->power);
        if (!keeps) _pendingDicePower = {die, power};
        return;
    }
    if (chargingIndex == -1) {
        chargingIndex = die;
        power_.Use(powerSlider[die]);
        power_.Begin();
        Refresh();
    }
    if (die != chargingIndex) return;
    GameUtil::IsBatteryPowerMax(power) ? CompleteDie() : power_.Update(power);
}

void UIDiceChargeTips::CompleteDie() {
    _finishingCharge = true;
    chargeDoneList.push_back(chargingIndex);
    power_.Complete(0.6f, 0.2f, [this] { FinishChargePresentation(); });
}

void UIDiceChargeTips::FinishChargePresentation() {
    _finishingCharge = false;
    chargingIndex = -1;
    if (chargeDoneList.size() >= diceRect.size()) {
        isComplete_ = true;
        return CloseSelf();
    }
    Refresh();
    if (const auto missed = std::exchange(_pendingDicePower, std::nullopt))
        TakePower(missed->die, missed->power);
}

void UIDiceChargeTips::OnRemoved(const DeviceRemovedChargeEvent& event) {
    if (event.type != Die) return;
    if (_pendingDicePower && _pendingDicePower->die == event.param &&
        !GameUtil::IsBatteryPowerMax(_pendingDicePower->power))
        _pendingDicePower.reset();
    if (_finishingCharge || chargingIndex == -1 || event.param != chargingIndex) return;
    power_.Kill();
    powerSlider[chargingIndex]->SetValue(0);
    ChargeMax();
}

void UIDiceChargeTips::ChargeMax() {
    chargingIndex = -1;
    power_.Begin();
    Refresh();
}

void UIDiceChargeTips::Bind(engine::Binder& bind) {
    bind("diceRect", diceRect);
    bind("state1", state1);
    bind("state2", state2);
    bind("state3", state3);
    bind("powerSlider", powerSlider);
    bind("dicePrefabs", dicePrefabs);
}

}  // namespace Zantor
