// The bar of a battery that is being charged. The charger reports about once a second; the bar fills evenly
// from one report to the next, and never goes back.
//
//     slider.Use(fill);
//     slider.Begin();
//     slider.Update(45);                        in the time until the next report, as far as is known
//     slider.Complete(0.35f, 0.15f, [] { ... });
//
// All of it runs on real time.
#pragma once
#include <functional>

#include "engine/animation/Tween.h"
#include "engine/ui/Slider.h"

namespace Zantor {

class BatteryPowerSlider {
public:
    static constexpr int NoReading = 255;

    BatteryPowerSlider() = default;
    ~BatteryPowerSlider() { Kill(); }
    BatteryPowerSlider(const BatteryPowerSlider&) = delete;

    void Use(engine::Ref<engine::Slider> slider) { slider_ = slider; }

    // A new charge: forgets how often reports came.
    void Begin();
    // In so many seconds, or with 0 by the pace of the reports. One that is no real report isn't counted for
    // it.
    void Update(int power, float seconds = 0, bool isReport = true);
    // Fills it, waits, and tells.
    void Complete(float fillSeconds, float holdSeconds, std::function<void()> onComplete);
    void Kill() { tween_.Kill(); }

private:
    static constexpr float DefaultPowerSyncInterval = 1, PowerTweenOverlap = 0.15f;

    engine::Tween SlideTo(float value, float seconds);

    engine::Ref<engine::Slider> slider_;
    engine::Tween tween_;
    double lastPowerUpdateTime_ = -1;
    float powerSyncInterval_ = DefaultPowerSyncInterval;
};

}  // namespace Zantor
