/*
 * Moves a slider towards each reported charge at a pace learned from the time between reports.
 * Update measures that time, then slides; Complete fills the rest and calls back after a wait.
 * Both keep their motion in the same tween, so a new one ends the one before.
 */
#include "dice_view/views/BatteryPowerSlider.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "game/GameUtil.h"

namespace Zantor {

using engine::Ease;

void BatteryPowerSlider::Begin() {
    lastPowerUpdateTime_ = -1;
    powerSyncInterval_ = DefaultPowerSyncInterval;
}

engine::Tween BatteryPowerSlider::SlideTo(float value, float seconds) {
    tween_.Kill();
    return tween_ = engine::Slide(*slider_, value, seconds).SetUnscaled();
}

void BatteryPowerSlider::Update(int power, float seconds, bool isReport) {
    if (!slider_ || power == NoReading) return;
    if (isReport) {
        const double now = engine::Clock::RealTime();
        const auto since = static_cast<float>(now - lastPowerUpdateTime_);
        // Half of the difference is taken over: from 1, a report after 1.4 seconds gives 1.2.
        // Shorter or longer gaps aren't learned from, but the next one is still measured from this
        // report.
        if (lastPowerUpdateTime_ >= 0 && since >= 0.2f && since <= 2.5f)
            powerSyncInterval_ += (since - powerSyncInterval_) * 0.5f;
        lastPowerUpdateTime_ = now;
    }
    // A reading below what the bar shows leaves it where it is.
    const float target = std::max(GameUtil::GetBatteryChargeProgress(power), slider_->Value());
    tween_.Kill();
    if (target - slider_->Value() < 0.001f) return slider_->SetValue(target);
    // A little longer than until the next report, which so takes over without a pause.
    const float pace = std::clamp(powerSyncInterval_ + PowerTweenOverlap, 0.35f, 1.5f);
    SlideTo(target, seconds != 0 ? seconds : pace).SetEase(Ease::Linear);
}

void BatteryPowerSlider::Complete(float fillSeconds, float holdSeconds, std::function<void()> onComplete) {
    if (!slider_) return onComplete();
    const engine::Tween filling = SlideTo(1, fillSeconds).SetEase(Ease::OutQuad);
    engine::Sequence whole;
    whole.Append(filling);
    whole.AppendInterval(holdSeconds);
    whole.SetUnscaled().SetTarget(*slider_).OnComplete(std::move(onComplete));
    // Kept whole, so that Kill reaches the wait as well as the filling.
    tween_ = whole;
}

}  // namespace Zantor
