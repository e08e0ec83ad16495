// The piece of a role has to be charged.
#pragma once
#include <cstdint>
#include <optional>

#include "dice_view/views/BatteryPowerSlider.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/setup/UIPieceChargeTipsParam.h"

namespace Zantor {

struct BatteryLevelChanged;
struct DeviceRemovedChargeEvent;
class RoleSpinePlayer;

class UIPieceChargeTips : public PanelAbout<UIPieceChargeTipsParam> {
public:
    // Whether a piece on the charger, if it is known, is the one that is waited for.
    bool AcceptsChargePrompt(std::optional<std::uint32_t> hardwareId) const;

    void OnBack() override {}
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIPieceChargeTipsParam& last) override;

private:
    using Node = engine::Ref<engine::SceneObject>;

    void ShowWaiting();
    void ShowChargingProgress();
    void OnPower(const BatteryLevelChanged& event);
    void OnRemoved(const DeviceRemovedChargeEvent& event);
    void CompleteCharging();

    engine::Ref<engine::Image> pieceImg, banner;
    engine::Ref<engine::Slider> powerSlider;
    Node state1, state2;
    Node asleep, tongue, fly, fleeing;  // what sleeps on a tired head, or on a long tongue
    engine::Ref<RoleSpinePlayer> owner;
    Node way;  // on which he comes in

    BatteryPowerSlider power_;
    bool _finishingCharge = false, isComplete_ = false;
};

}  // namespace Zantor
