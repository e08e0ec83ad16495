// Who begins puts his piece on the charger, and learns who he is. Then the others follow (UIBindPiece).
#pragma once
#include "foundation/Localization.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/setup/BindingTrial.h"

namespace engine {
class SkeletonGraphic;
class Text;
}  // namespace engine

namespace Zantor {

struct AddPlayerEvent;
struct BatteryLevelChanged;
struct BindRoleEvent;
struct DevicePlaceChargeEvent;
struct DeviceRemovedChargeEvent;
struct PieceChargeCanceledEvent;
struct PieceChargeDoneEvent;
class SelectRoleCardItem;

class UIBindRole : public PanelAbout<> {
public:
    bool IsRevealing() const { return _isRevealing; }  // what lies on the charger doesn't matter meanwhile

    static std::string GetActionOrderTips(int diceTotal);
    static std::string ChargingTips() { return Localization::GetText("UIBindRole.extra01"); }
    static std::string BindSuccessTips() { return Localization::GetText("UIBindRole.extra02"); }

    void OnBack() override {}
    void OnLateUpdate() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;

private:
    void OnAddPlayer(const AddPlayerEvent& event);
    void OnDevicePlaced(const DevicePlaceChargeEvent& event);
    void OnBindRole(const BindRoleEvent& event);
    void OnBatteryLevel(const BatteryLevelChanged& event);
    void OnDeviceRemoved(const DeviceRemovedChargeEvent& event);
    void OnCanceled(const PieceChargeCanceledEvent& event);
    void AskForPiece();
    void OnChargeDone(const PieceChargeDoneEvent& event);
    void IntroduceRole();
    void OpenBindPiece();

    engine::Ref<SelectRoleCardItem> roleSelectCardItem;
    engine::Ref<engine::Text> title;
    std::vector<engine::Ref<engine::SkeletonGraphic>> crowd;  // by role
    std::vector<engine::Ref<engine::SceneObject>> joy;        // rays, while he is shown
    std::shared_ptr<PlayerData> _playerData;
    bool _isRevealing = false;
    BindingTrial trial;
};

}  // namespace Zantor
