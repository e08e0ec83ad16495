// One die in the place of a slot of a panel: it shakes, and stops smoothly on a face, or stands still on a
// charger.
//
//     view.Initialize("Assets/Prefabs/Dice/WhiteDie.prefab", *questionSlot);
//     view.StartRolling();
//     view.StopAt(4, 0.7f);
//     view.ShowQuestion();        the slot's own "?" is seen again
#pragma once
#include <optional>
#include <string>

#include "dice_view/roller/SmartDiceRoller.h"
#include "dice_view/views/DiePicture.h"

namespace Zantor {

class UpDownAnim;

class LuckyWheelDice3DView : public engine::Component {
public:
    using Node = engine::Ref<engine::SceneObject>;

    // Once; nothing without a slot or a die. The picture hangs on the parent given, or beside the slot. A
    // slot that bobs is followed in the middle of its way, or at the neutral height given.
    void Initialize(const std::string& die, Node questionSlot, Node displayParent = nullptr,
                    std::optional<float> neutralY = std::nullopt);

    bool IsSettled() const;
    void ShowQuestion();
    // The middle of another rectangle, moved by the offset; none to follow the slot again.
    void SetPositionReference(Node slot, float offsetX = 0, float offsetY = 0);
    // Still and near, with 2 on top and 1 at the left front. For as long as the view lives.
    void ShowStaticChargingPose();
    void StartRolling();
    // So that it has been at rest for a moment when the time is over; without a time as it looks best.
    void StopAt(int face, float displayDuration);

    void OnLateUpdate() override;
    void OnDisabled() override { ShowQuestion(); }
    void OnDestroyed() override;

private:
    bool PlaceImage();

    Node rig, image;
    engine::Ref<SmartDiceRoller> die;
    DiePicture picture;
    Node reference, positionReference;
    engine::Vector2 positionOffset{0, 0};
    engine::Ref<UpDownAnim> floating;
    std::optional<float> neutralAnchoredY;
    int requestedFace = 0;
    bool dirty = false, staticPose = false;
};

}  // namespace Zantor
