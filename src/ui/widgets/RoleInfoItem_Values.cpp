// How a player's card shows that his cash or his skill's charge has changed.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/core/Format.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/effects/EffectMath.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/widgets/Motion.h"
#include "ui/widgets/RoleInfoItem.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {
namespace {

constexpr float CashSeconds = 2, CountingStart = 0.8f, CashAnimDuration = 1.2f;
constexpr float ChargeSeconds = 1.85f;
constexpr float SeenSeconds = 0.6f;  // then everybody has read what has changed

// Starts fast and arrives gently.
float Arrive(float x) {
    return 1 - std::pow(1 - std::min(x, 1.0f), 3.0f);
}

// The change jumps out of the coin, can be read, and is swallowed; then the coin gives back the new amount.
float CashScale(float t) {
    if (t < 0.22f) return 1.15f * Arrive(t / 0.22f);
    if (t < 0.36f) return 1.15f - 0.15f * SmoothStep((t - 0.22f) / 0.14f);
    if (t < 0.61f) return 1;
    if (t < 0.67f) return 1 + 0.06f * SmoothStep((t - 0.61f) / 0.06f);
    if (t < CountingStart) return 1.06f * (1 - SmoothStep((t - 0.67f) / 0.13f));
    if (t < 1) return 1.1f * Arrive((t - CountingStart) / 0.2f);
    return 1.1f - 0.1f * SmoothStep((t - 1) / 0.16f);
}

// A rising charge goes a little too far, falls back, and settles.
float RisingProgress(float p) {
    if (p < 0.72f) return 1.06f * Arrive(p / 0.72f);
    if (p < 0.88f) return 1.06f - 0.075f * SmoothStep((p - 0.72f) / 0.16f);
    return 0.985f + 0.015f * SmoothStep((p - 0.88f) / 0.12f);
}
float RisingGlow(float t) {
    return t < 0.85f ? SmoothStep(t / 0.22f) : 1 - SmoothStep((t - 0.85f) / 0.65f);
}
// It is pressed like a spring, and up again.
float RisingHeight(float t) {
    return 1 - 0.18f * std::sin(std::numbers::pi_v<float> * std::clamp(t / 0.85f, 0.0f, 1.0f));
}

int ChargeLimit(const std::shared_ptr<PlayerData>& player) {
    return std::max(1, RoleChargeUtil::GetChargeLimit(player));
}

}  // namespace

void RoleInfoItem::RecordCashReward(int earlierCash) {
    if (!playerData) return;
    RecordCashChange(earlierCash, playerData->cash);
    observedCash = playerData->cash;
    if (!playingCashChange) RefreshCashText();
}

void RoleInfoItem::PlayCashChangeAnim(int change) {
    if (change != 0 && playerData) playerData->FinanceService().UpdateCash(change);
}

void RoleInfoItem::PlayCashBalanceAnimation(int fromCash, int toCash, const Action& onComplete) {
    ObserveCash();
    if (onComplete) onComplete();
}

void RoleInfoItem::PlaySkillChargeRewardAnim(int from, int to, int limit, const Action& onComplete) {
    ObserveSkillCharge();
    if (onComplete) onComplete();
}

void RoleInfoItem::OnCash(const UpdateCashEvent& event) {
    if (event.roleId == RoleId()) ObserveCash();
}
void RoleInfoItem::OnRoleCharge(const UpdateRoleChargeEvent& event) {
    if (event.roleId == RoleId()) ObserveSkillCharge();
}

void RoleInfoItem::ObserveCash() {
    if (!playerData) return;
    const int before = std::exchange(observedCash, playerData->cash);
    RecordCashChange(before, playerData->cash);
    if (!playingCashChange) RefreshCashText();
}

void RoleInfoItem::ObserveSkillCharge() {
    if (!playerData) return;
    const int before = std::exchange(observedSkillCharge, playerData->roleChargeProgress);
    const int limitBefore = std::exchange(observedSkillChargeLimit, ChargeLimit(playerData));
    RecordSkillChargeChange(before, limitBefore, observedSkillCharge, observedSkillChargeLimit);
    RefreshSkillDesc();
    RefreshSkillCharge();
}

void RoleInfoItem::RecordCashChange(int from, int to) {
    if (auto& target = playingCashChange ? playingCashChange : pendingCashChange)
        target->toCash = to;
    else if (from != to)
        pendingCashChange = {from, to};
}

void RoleInfoItem::RecordSkillChargeChange(int from, int fromLimit, int to, int limit) {
    if (auto& target = playingSkillCharge ? playingSkillCharge : pendingSkillCharge) {
        target->to = to;
        target->limit = limit;
    } else if (from != to || fromLimit != limit) {
        pendingSkillCharge = {from, fromLimit, to, limit};
    }
}

void RoleInfoItem::ResetValuePresentations() {
    pendingCashChange.reset();
    pendingSkillCharge.reset();
    observedCash = playerData->cash;
    observedSkillCharge = playerData->roleChargeProgress;
    observedSkillChargeLimit = ChargeLimit(playerData);
    FinishCashPresentation();
    FinishSkillChargeAnimation();
}

// What has been seen isn't shown again: bots play so fast that it would never come to its end.
void RoleInfoItem::SuspendValuePresentations() {
    if (playingCashChange) {
        if (cashAnimationElapsed < SeenSeconds) pendingCashChange = playingCashChange;
        FinishCashPresentation();
    }
    if (playingSkillCharge) {
        if (skillChargeElapsed < SeenSeconds) pendingSkillCharge = playingSkillCharge;
        FinishSkillChargeAnimation();
    }
}

bool RoleInfoItem::CanAdvanceCashPresentation() const {
    if (!IsActiveAndEnabled()) return false;
    auto* mainUI = Object().GetInParents<UIMainUI>();
    return !mainUI || mainUI->CanPresentCashChanges();
}

void RoleInfoItem::OnLateUpdate() {
    OutlineCash();
    if (!playerData) return;
    if (playerData->roleChargeProgress != observedSkillCharge ||
        ChargeLimit(playerData) != observedSkillChargeLimit)
        ObserveSkillCharge();
    if (playerData->cash != observedCash)
        RecordCashChange(std::exchange(observedCash, playerData->cash), playerData->cash);

    if (!playingCashChange && !playingSkillCharge && !pendingCashChange && !pendingSkillCharge) return;
    if (!CanAdvanceCashPresentation()) return SuspendValuePresentations();
    AdvanceSkillCharge();
    AdvanceCashBalance();
}

// --- Cash

void RoleInfoItem::RefreshCashText() {
    if (playerData)
        ShowCash(std::to_string(pendingCashChange ? pendingCashChange->fromCash : playerData->cash), 1);
}

void RoleInfoItem::ShowCash(const std::string& text, float scale) {
    for (auto* label : {&smallCash, &bigCash}) {
        (*label)->SetText(text);
        (*label)->GetTransform().SetLocalScale({scale, scale, 1});
    }
}

void RoleInfoItem::AdvanceCashBalance() {
    if (!playingCashChange) {
        const auto change = std::exchange(pendingCashChange, std::nullopt);
        if (!change) return;
        if (change->fromCash == change->toCash) return RefreshCashText();
        playingCashChange = change;
        cashAnimationElapsed = 0;
    }
    const float t = cashAnimationElapsed;
    if (t >= CashSeconds) return FinishCashPresentation();

    const std::int64_t from = playingCashChange->fromCash, change = playingCashChange->toCash - from;
    std::string text;
    if (t < CountingStart) {
        text = change > 0 ? engine::Format("<color=#46E878>+{0}</color>", change)
                          : engine::Format("<color=#FF5364>{0}</color>", change);
    } else {
        const double share = std::clamp((t - CountingStart) / CashAnimDuration, 0.0f, 1.0f);
        text = std::to_string(std::llrint(from + change * share));
    }
    ShowCash(text, CashScale(t));
    cashAnimationElapsed += engine::Clock::UnscaledDelta();
}

void RoleInfoItem::FinishCashPresentation() {
    playingCashChange.reset();
    cashAnimationElapsed = 0;
    RefreshCashText();
}

// On its light plate the large amount has an outline only while it is coloured.
void RoleInfoItem::OutlineCash() {
    const auto outline = [](engine::Text& label, float width) {
        label.SetOutline(width * label.MaxSize() / 2, {0, 0, 0, 1});
    };
    outline(*smallCash, 0.08f);
    outline(*bigCash, playingCashChange && cashAnimationElapsed < CountingStart ? 0.16f : 0);
}

// --- Charge

float RoleInfoItem::SkillChargePresentation::Start() const {
    return std::clamp(static_cast<float>(from) / static_cast<float>(fromLimit), 0.0f, 1.0f);
}
float RoleInfoItem::SkillChargePresentation::End() const {
    return std::clamp(static_cast<float>(to) / static_cast<float>(limit), 0.0f, 1.0f);
}

void RoleInfoItem::RefreshSkillCharge() {
    if (playingSkillCharge || !playerData) return;
    // The part that was full before, on the new scale.
    const int limit = pendingSkillCharge ? pendingSkillCharge->limit : ChargeLimit(playerData);
    const float value = pendingSkillCharge ? pendingSkillCharge->Start() * static_cast<float>(limit)
                                           : static_cast<float>(playerData->roleChargeProgress);
    SetAnimatedSkillCharge(value, static_cast<float>(limit));
    ShowNewEnergy(0, 1);
}

void RoleInfoItem::SetAnimatedSkillCharge(float value, float limit) {
    for (auto* slider : {&skillSlider, &smallSkillSlider})
        if (*slider) {
            (*slider)->SetLimits(0, limit);
            (*slider)->SetValue(value);
        }
    if (sweepLight && sweepLight->IsSweepActive() != (value >= limit))
        sweepLight->SetSweepActive(value >= limit);
}

void RoleInfoItem::AdvanceSkillCharge() {
    if (!playingSkillCharge) {
        playingSkillCharge = std::exchange(pendingSkillCharge, std::nullopt);
        if (!playingSkillCharge) return;
        skillChargeElapsed = 0;
        if (NearlyEqual(playingSkillCharge->Start(), playingSkillCharge->End()))
            return FinishSkillChargeAnimation();
    }
    const float t = skillChargeElapsed;
    if (t >= ChargeSeconds) return FinishSkillChargeAnimation();

    const float start = playingSkillCharge->Start(), end = playingSkillCharge->End();
    const auto limit = static_cast<float>(playingSkillCharge->limit);
    const bool rising = end > start;
    const float p = std::clamp((t - 0.15f) / 1.2f, 0.0f, 1.0f);
    const float progress = rising ? RisingProgress(p) : SmoothStep(p);
    SetAnimatedSkillCharge(std::clamp(start + (end - start) * progress, 0.0f, 1.0f) * limit, limit);
    ShowNewEnergy(rising ? RisingGlow(t) : 0, rising ? RisingHeight(t) : 1);
    skillChargeElapsed += engine::Clock::UnscaledDelta();
}

// The light lies on all that is full.
void RoleInfoItem::ShowNewEnergy(float glow, float height) {
    const auto show = [&](const engine::Ref<engine::Slider>& slider,
                          const engine::Ref<engine::Image>& light) {
        if (!slider) return;
        slider->GetTransform().SetLocalScale({1, height, 1});
        if (!light) return;
        light->Object().SetActive(glow > 0);
        light->SetFillAmount(slider->Fraction());
        light->SetColor({1, 1, 1, glow});
    };
    show(skillSlider, bigNewEnergy);
    show(smallSkillSlider, smallNewEnergy);
}

void RoleInfoItem::FinishSkillChargeAnimation() {
    playingSkillCharge.reset();
    RefreshSkillDesc();
    RefreshSkillCharge();
}

}  // namespace Zantor
