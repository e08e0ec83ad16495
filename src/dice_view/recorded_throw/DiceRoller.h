// A die that plays whole recorded throws: it flies, bounces, is squashed when it hits the floor, and shows
// the face that was asked for. It needs nobody: the views of the game use SmartDiceRoller.
//
//     roller.Roll(4, -1);    a throw chosen at random
#pragma once
#include <memory>

#include "dice_view/recorded_throw/DiceThrowLibrary.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Listeners.h"

namespace engine {
class Solid;
struct TextAsset;
}  // namespace engine

namespace Zantor {

class DiceRoller : public engine::Component {
public:
    enum class Phase { Idle, Waiting, Throwing, Settled, Pop, Hold, Out };
    using Node = engine::Ref<engine::SceneObject>;

    std::shared_ptr<engine::TextAsset> libraryJson;
    Node squashPivot, body, remap, shadow;
    std::vector<Node> faceAnchors;
    engine::Ref<engine::Solid> shadowRenderer;
    float preDelay = 0, popDelay = 0.1f, popTime = 0.32f, holdTime = 1.05f, outTime = 0.22f;
    bool hideAfterResult = false;
    float playbackSpeed = 1;
    float squashAmount = 0.1f, squashTime = 0.075f, squashBulge = 0.45f;
    float popScale = 0.12f;
    engine::Vector3 shadowLightDir{-0.2932f, 0.8377f, 0.4607f};
    float shadowRadius = 0.66f, shadowAlpha = 0.55f;

    // Throws std::out_of_range for no face of a die.
    void Roll(int result, int clipIndex);
    int ClipCount() const { return lib_ ? static_cast<int>(lib_->throws.size()) : 0; }
    int CurrentTopFace() const;

    Phase State() const { return state_; }
    int Result() const { return result_; }
    int LastClip() const { return lastClip_; }

    engine::Listeners<float, engine::Vector3> OnHit;
    engine::Listeners<int> OnSettled, OnPop;
    engine::Listeners<> OnFinished;

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnUpdate() override;

private:
    void SetVisible(bool visible);
    void Pose(float clipTime, float scale);
    void PoseShadow(engine::Vector3 position, float scale);
    void ThrowStep();
    void PopStep();
    void OutStep();
    void End();

    std::shared_ptr<const DiceThrowLibrary> lib_;
    const DiceThrowClip* clip_ = nullptr;
    Phase state_ = Phase::Idle;
    int result_ = 0, lastClip_ = -1;
    float t_ = 0;  // since the phase began
    std::size_t nextHit_ = 0;
};

}  // namespace Zantor
