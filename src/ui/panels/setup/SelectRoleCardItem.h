// A seat's card while the pieces are bound: somebody under a cloth waits for his piece, it charges, and then
// he is known and celebrates. It follows the binding by itself.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "dice_view/views/BatteryPowerSlider.h"
#include "engine/animation/Tween.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Image;
class SkeletonGraphic;
class Slider;
class Text;
}  // namespace engine

namespace Zantor {

struct AddPlayerEvent;
struct BindRoleEvent;
struct PieceChargeCanceledEvent;
struct PieceChargeDoneEvent;
struct PlayerData;
struct RemovePlayer;

class SelectRoleCardItem : public engine::Component {
public:
    using Action = std::function<void()>;

    int index = 0;   // the seat
    int roleId = 0;  // 0 until a piece has been put down for it

    void Init(int seat);
    void ShowBoundPlayer(const std::shared_ptr<PlayerData>& player);
    void ShowCharging(int role, int power);  // his piece lies on the charger
    // Something lies on the charger, and nobody knows yet what.
    void PlaceCharge();
    // It has gone, or it is no piece for this seat.
    void ForgetSensed();
    // In so many seconds, or with 0 by the pace of the reports.
    void UpdatePowerSlide(int power, float seconds);
    void CompleteCharging(Action onComplete = nullptr);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void Bind(engine::Binder& bind) override;

private:
    enum class Look { None, Waiting, Charging, Bound };

    void OnAddPlayer(const AddPlayerEvent& event);
    void OnBindRole(const BindRoleEvent& event);
    void OnChargeDone(const PieceChargeDoneEvent& event);
    void OnChargeCanceled(const PieceChargeCanceledEvent& event);
    void OnRemovePlayer(const RemovePlayer& event);
    void ShowAsOther(int seat);

    void Show(Look look);
    void ApplyRoleInfo(const std::shared_ptr<PlayerData>& player);
    void Unveil();

    engine::Ref<engine::SceneObject> state1, state2, state3, state1_piece, cloth;
    engine::Ref<engine::Slider> state2_slider;
    engine::Ref<engine::SkeletonGraphic> celebration;
    engine::Ref<engine::Image> roleBgIcon;
    engine::Ref<engine::Text> roleName, roleDesc;

    BatteryPowerSlider power_;
    bool _hasRealPower = false;
    bool _chargeCompletionPending = false, _chargePresentationComplete = false;
    std::vector<Action> _chargeCompletionCallbacks;
    engine::Vector2 pieceHome_, clothHome_;
};

}  // namespace Zantor
