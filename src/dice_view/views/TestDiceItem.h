// A die's place where the dice are bound: a solid die above its charger, the bar that fills while it charges,
// and a check mark when it is full.
//
//     ShowState1        idle: the die bobs between the charger and the air above it
//     ShowState2        charging, in the slot whose turn it is; the other one waits
//     ShowState3        full
#pragma once
#include <functional>
#include <string>

#include "dice_view/views/BatteryPowerSlider.h"

namespace Zantor {

struct BatteryLevelChanged;
class LuckyWheelDice3DView;

class TestDiceItem : public engine::Component {
public:
    using Node = engine::Ref<engine::SceneObject>;

    engine::Ref<engine::Slider> fill;
    Node dice;  // its flat picture makes room for the solid die
    Node gou, baseGo;
    std::string diePrefab;
    int index = 0;
    bool isChargeMax = false;

    void ShowState1();
    // For the slot with this number; time 0: by the pace of the reports.
    void ShowState2(int slot, int initialPower, float time);
    void BindChargingDice(int deviceIndex, int power);
    void CompleteCharging(std::function<void()> onComplete);
    void ShowState3();
    void UpdatePowerSlide(int power, float animTime);
    void KillPowerTween() { power_.Kill(); }

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    void OnBatteryLevelChanged(const BatteryLevelChanged& event);
    void ShowStaticDie();
    void PlaceDice(float y);

    BatteryPowerSlider power_;
    engine::Ref<LuckyWheelDice3DView> staticDiceView;
    int _chargingDiceIndex = -1;  // among the board's dice
    bool _finishingCharge = false;
};

}  // namespace Zantor
