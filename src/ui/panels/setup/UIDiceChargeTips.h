// Both dice have to be charged on the board, one after the other. Smart dice charge by themselves: with them
// it is over at once.
#pragma once
#include <optional>

#include "dice_view/views/BatteryPowerSlider.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/setup/UIDiceChargeTipsParam.h"

namespace Zantor {

struct BatteryLevelChanged;
struct DeviceRemovedChargeEvent;

// Dice are numbered as the board's processor has them.
class UIDiceChargeTips : public PanelAbout<UIDiceChargeTipsParam> {
public:
    // Whether a die on the charger, if it is known, is one that is waited for. One that is no die of this
    // game (-1) is to take the place of another.
    bool AcceptsChargePrompt(std::optional<int> index) const;
    bool IsDone(int die) const;  // it was full

    void OnBack() override {}
    void OnUpdate() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIDiceChargeTipsParam& last) override;
    std::shared_ptr<UIDiceChargeTipsParam> Otherwise() override;

private:
    using Node = engine::Ref<engine::SceneObject>;

    void InitView();
    void ShowStaticDice();
    void Refresh();
    void OnPower(const BatteryLevelChanged& event);
    void TakePower(int die, int power);
    void OnRemoved(const DeviceRemovedChargeEvent& event);
    void ChargeMax();  // no die charges any more
    void CompleteDie();
    void FinishChargePresentation();

    std::vector<Node> diceRect, state1, state2, state3;
    std::vector<engine::Ref<engine::Slider>> powerSlider;
    std::vector<std::string> dicePrefabs;

    BatteryPowerSlider power_;
    std::vector<engine::Vector2> restPositions_;
    int chargingIndex = -1;  // none
    std::vector<int> chargeDoneList;
    bool _finishingCharge = false;
    struct Report {
        int die, power;
    };
    std::optional<Report> _pendingDicePower;  // it came while a full die was shown
    bool isComplete_ = false;
};

}  // namespace Zantor
