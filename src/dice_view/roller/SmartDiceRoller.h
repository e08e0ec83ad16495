// A die on the screen that follows a real one: it shakes while the hand shakes, flies when the hand lets go,
// and comes to rest with the right face up when the board knows it.
//
//     roller.NotifyMotion(-1);    somebody has it in the hand
//     roller.NotifyThrown();
//     roller.NotifyResult(5);
//
// Nothing is simulated here: every motion is a recorded one (DiceSyncLibrary, DiceShakeLibrary), turned so
// that the face that is wanted ends on top. SmartDiceRoller_Poses.cpp says where the die is at each moment.
//
//     Idle -> Shake -> Throw -> Roll, in place until the face is known -> Settle -> Result
//
// On its template: squashPivot carries the place on the floor and the size, body below it height and
// rotation, remap below that what brings the face to the top, and the model.
#pragma once
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "dice_view/roller/DiceShakeLibrary.h"
#include "dice_view/roller/DiceSyncLibrary.h"
#include "engine/core/Random.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Listeners.h"

namespace engine {
class Solid;
struct TextAsset;
}  // namespace engine

namespace Zantor {

class SmartDiceRoller : public engine::Component {
public:
    enum class Phase { Idle, Shake, Roll, Settle, Result, Throw };
    using Node = engine::Ref<engine::SceneObject>;

    // --- What the template and the views set.
    std::shared_ptr<engine::TextAsset> syncLibraryJson;   // required
    std::shared_ptr<engine::TextAsset> shakeLibraryJson;  // without it the other one's hand loop is used
    int shakeDieIndex = 0;                                // its track in the paired loops
    Node squashPivot, body, remap, shadow;
    std::vector<Node> faceAnchors;  // the middles of faces 1 to 6
    engine::Ref<engine::Solid> shadowRenderer;

    bool useUnscaledTime = false;
    float playbackSpeed = 1;         // back to 1 with every new motion
    float rollingSpeed = 1;          // in place, and in the hand without a shake library
    float rollingRotationSpeed = 1;  // of the latter's rotation
    float shakePlaybackSpeed = 1;
    float rollingPhaseOffset = 0;  // seconds, so that two dice move differently
    float throwStartDelay = 0, throwDuration = 0.38f;
    float liftTime = 0.15f;
    float popDelay = 0.1f, popTime = 0.32f, popScale = 0.12f;
    float rollTimeout = 6;
    float minSettleWait = 0;  // of the clip that must still pass before it may settle
    // Leaves the die where and how the recording ends, within these limits, in place of the middle.
    bool preserveLandingPose = false;
    engine::Vector2 LandingXLimits{-std::numeric_limits<float>::infinity(),
                                   std::numeric_limits<float>::infinity()};
    engine::Vector3 shadowLightDir{-0.2932f, 0.8377f, 0.4607f};
    float shadowRadius = 0.66f, shadowAlpha = 0.55f;

    // --- What the real die does. Each is heard only in the phases that it can follow.
    void Initialize();
    void NotifyMotion(int shakeVariant);  // negative: the next one
    void NotifyThrown();
    void NotifyResult(int face);                 // throws first when it has to
    void SettleWithin(float seconds);            // for the coming settle
    void StopSmoothly(int face, float seconds);  // turns it to rest, without a recording
    void ResetRoll();

    void Advance(float seconds);
    int PickNextShakeVariant();  // -1 without a shake library

    Phase State() const { return state_; }
    int Result() const { return result_; }  // the face it settles or lies on; 0 before
    int CurrentShakeVariant() const { return shakeVariant_; }
    float SettleProgress() const;
    int RollStartFrame() const { return clip_ ? clip_->firstLand + 6 : 0; }
    engine::Vector3 Hover() const { return restPos_; }

    // Strength 1 for the first hit of a throw, less for the later ones, and where.
    engine::Listeners<float, engine::Vector3> OnHit;
    engine::Listeners<> OnWaiting;  // it rolls in place, and nobody knows the face
    engine::Listeners<> OnSettling;
    engine::Listeners<int> OnSettled;
    engine::Listeners<int> OnPop;
    engine::Listeners<> OnRollTimeout;  // it goes on rolling

    void Bind(engine::Binder& bind) override;
    void OnCreated() override { Initialize(); }
    void OnUpdate() override;

private:
    using Vector3 = engine::Vector3;
    using Quaternion = engine::Quaternion;

    // Poses.
    void Pose(Vector3 position, Quaternion rotation, float scale);
    void CapturePose();
    Quaternion ShownRotation() const;  // of the model, the remapping included
    void ShowDie(bool visible);
    void SampleHandLoop(float time, Vector3& position, Quaternion& rotation) const;
    void ShakeStep();
    void HandLoopStep();
    void RollStep();
    void ThrowStep();
    void StartSettle(int face);
    void EnterBranch();
    void SettleStep();
    void SmoothStopStep();
    void PopStep();
    void ApplyRemap(int face, Quaternion rotation);
    void ReportHits(const std::vector<int>& hits, float first, float later);
    void Settled();

    // Draws that decide nothing of the game.
    static engine::RandomGenerator& Draws();

    std::shared_ptr<DiceSyncLibrary> lib_;
    std::shared_ptr<const DiceShakeLibrary> shakeLibrary_;
    std::vector<int> shakeOrder_;
    std::size_t shakeCursor_ = 0;
    int shakeVariant_ = -1;

    Phase state_ = Phase::Idle;
    int result_ = 0, pendingResult_ = 0;
    const SyncClip* clip_ = nullptr;
    const SyncBranch* branch_ = nullptr;  // only while it settles by one
    int lastClip_ = -1;
    float t_ = 0;      // since the phase began
    float frame_ = 0;  // of the clip or the branch
    std::size_t nextHit_ = 0;
    float waitElapsed_ = 0;
    bool timeoutReported_ = false;

    Vector3 fromPos_{0, 0.5f, 0}, restPos_{0, 0.5f, 0};
    Quaternion fromRot_, restRot_;
    float settleSeconds_ = 0.4f;
    bool smoothStopping_ = false;
    bool popped_ = false;
    // What the branch is moved and turned by, slowly, and what keeps its beginning where the die was.
    Vector3 slideXZ_{0, 0, 0}, loopOffset_{0, 0, 0};
    float settleYaw_ = 0, loopBlendAge_ = 1;
    Quaternion loopRotation_;
};

}  // namespace Zantor
