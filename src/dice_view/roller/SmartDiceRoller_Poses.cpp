// Where the die is, and how it is turned, at each moment of its way.
#include "dice_view/roller/DiceMath.h"
#include "dice_view/roller/DiceRemap.h"
#include "dice_view/roller/DiceShadow.h"
#include "dice_view/roller/SmartDiceRoller.h"

namespace Zantor {

using Dice::Clamp01, Dice::Lerp, Dice::Slerp, Dice::Smooth, Dice::Turn;

namespace {

constexpr float SeamDuration = 0.18f;  // the longest blend between two motions
constexpr int SeamFrames = 12;         // at either end of the hand loop

}  // namespace

void SmartDiceRoller::Pose(Vector3 position, Quaternion rotation, float scale) {
    squashPivot->GetTransform().SetLocalPosition({position.x, 0, position.z});
    squashPivot->GetTransform().SetLocalScale(Vector3(scale));
    body->GetTransform().SetLocalPosition({0, position.y, 0});
    body->GetTransform().SetLocalRotation(rotation);
    if (!shadow) return;
    const float height = std::max(position.y - 0.5f, 0.0f);
    Dice::PlaceShadow(*shadow, shadowRenderer.Get(), position, shadowLightDir,
                      scale * (1 + 0.23f * height) * shadowRadius * 4, shadowAlpha / (1 + 0.9f * height));
}

void SmartDiceRoller::CapturePose() {
    const Vector3 floor = squashPivot->GetTransform().LocalPosition();
    fromPos_ = body->GetTransform().LocalPosition() + Vector3(floor.x, 0, floor.z);
    fromRot_ = body->GetTransform().LocalRotation();
}

engine::Quaternion SmartDiceRoller::ShownRotation() const {
    return body->GetTransform().LocalRotation() * remap->GetTransform().LocalRotation();
}

void SmartDiceRoller::ShowDie(bool visible) {
    squashPivot->SetActive(visible);
    if (shadow) shadow->SetActive(visible);
}

void SmartDiceRoller::ShakeStep() {
    const DiceShakeLibrary& library = *shakeLibrary_;
    Vector3 position;
    Quaternion rotation;
    library.Sample(shakeVariant_, shakeDieIndex, t_ * std::max(shakePlaybackSpeed, 0.01f), position,
                   rotation);
    const float lift =
        Clamp01(t_ * static_cast<float>(library.fps) / static_cast<float>(std::max(library.liftFrames, 1)));
    const float arc = std::sin(glm::pi<float>() * lift) * library.liftArc;
    Pose(Lerp(fromPos_, position, Smooth(lift)) + Vector3(0, arc, 0), Slerp(fromRot_, rotation, Smooth(lift)),
         1);
}

void SmartDiceRoller::SampleHandLoop(float time, Vector3& position, Quaternion& rotation) const {
    const SyncShake& hand = *lib_->shake;
    const auto length = static_cast<float>(hand.frames - SeamFrames);
    const float passed = static_cast<float>(lib_->fps) * time;
    const float frame = SeamFrames + std::clamp(passed - std::floor(passed / length) * length, 0.0f, length);
    DiceSyncLibrary::Sample(hand.pos, hand.rot, frame, position, rotation);
    if (frame < length) return;
    // Its end goes over into its beginning.
    Vector3 startPosition;
    Quaternion startRotation;
    DiceSyncLibrary::Sample(hand.pos, hand.rot, frame - length, startPosition, startRotation);
    const float part = Smooth((frame - length) / SeamFrames);
    position = Lerp(position, startPosition, part);
    rotation = Slerp(rotation, startRotation, part);
}

void SmartDiceRoller::HandLoopStep() {
    Vector3 position, unused;
    Quaternion rotation, unusedRotation;
    SampleHandLoop(t_ + rollingPhaseOffset, position, unusedRotation);
    SampleHandLoop(rollingPhaseOffset + t_ * rollingRotationSpeed, unused, rotation);
    const float lift = Smooth(t_ / liftTime);
    Pose(Lerp(fromPos_, position + restPos_, lift), Slerp(fromRot_, rotation, lift), 1);
}

// It tumbles in place, with its lowest corner on the floor.
void SmartDiceRoller::RollStep() {
    const Quaternion rotation = fromRot_ * Dice::Turns(Vector3(95, 130, 70) * t_);
    const float height = 0.5f * (std::abs((rotation * Dice::Right).y) + std::abs((rotation * Dice::Up).y) +
                                 std::abs((rotation * Dice::Forward).y));
    const float wobble = t_ + rollingPhaseOffset;
    const Vector3 target(0.08f * std::sin(3 * wobble), height, 0.06f * std::sin(2.3f * wobble));
    Pose(Lerp(fromPos_, target, Smooth(t_ / SeamDuration)), rotation, 1);
}

void SmartDiceRoller::ThrowStep() {
    if (t_ < throwStartDelay) return;
    ShowDie(true);
    const float progress = Clamp01((t_ - throwStartDelay) / std::max(throwDuration, 0.1f));
    const auto start = static_cast<float>(clip_->startFrame);
    frame_ = start + progress * (static_cast<float>(RollStartFrame()) - start);
    Vector3 position;
    Quaternion rotation;
    DiceSyncLibrary::Sample(clip_->pos, clip_->rot, frame_, position, rotation);
    // It drops in from above the recorded way.
    const float drop = frame_ / std::max(0.7f * static_cast<float>(clip_->firstLand), 1.0f);
    Pose(position + Vector3(0, 4 * (1 - Smooth(drop)), 0), rotation, 1);
    ReportHits(clip_->hits, 1, 0.5f);
    if (progress < 1 || state_ != Phase::Throw) return;
    t_ = 0;
    state_ = Phase::Roll;
    CapturePose();
    if (pendingResult_ != 0)
        StartSettle(pendingResult_);
    else
        OnWaiting.Tell();
}

void SmartDiceRoller::ReportHits(const std::vector<int>& hits, float first, float later) {
    while (nextHit_ < hits.size() && frame_ >= static_cast<float>(hits[nextHit_]))
        OnHit.Tell(nextHit_++ == 0 ? first : later, body->GetTransform().Position());
}

void SmartDiceRoller::EnterBranch() {
    const SyncBranch& branch = *branch_;
    CapturePose();
    const Quaternion shown = ShownRotation();
    result_ = std::exchange(pendingResult_, 0);
    const Vector3 end = DiceSyncLibrary::P(branch.pos, branch.frames - 1);
    const Quaternion endRotation = DiceSyncLibrary::Q(branch.rot, branch.frames - 1);
    settleYaw_ = 0;
    if (preserveLandingPose) {
        slideXZ_ = {std::min(std::max(end.x, LandingXLimits.x), LandingXLimits.y) - end.x, 0, 0};
    } else {
        slideXZ_ = {-end.x, 0, -end.z};
        // A level edge comes to lie as in the rest pose, a quarter turn more or less.
        Vector3 edge = Dice::Right;
        for (const Vector3 axis : {Dice::Forward, Dice::Up, Dice::Right})
            if (const Vector3 turned = endRotation * axis; std::abs(turned.y) < 0.5f) edge = turned;
        const float missing = 45 - glm::degrees(std::atan2(edge.z, edge.x));
        const float within = missing - 90 * std::floor(missing / 90);
        settleYaw_ = within > 45 ? 90 - within : -within;
    }
    ApplyRemap(result_, Turn(settleYaw_, Dice::Up) * endRotation);
    loopOffset_ = fromPos_ - DiceSyncLibrary::P(branch.pos, 0);
    loopRotation_ =
        shown * glm::inverse(DiceSyncLibrary::Q(branch.rot, 0) * remap->GetTransform().LocalRotation());
    loopBlendAge_ = 0;
    smoothStopping_ = false;
    state_ = Phase::Settle;
    nextHit_ = 0;
    t_ = frame_ = 0;
    SettleStep();
    OnSettling.Tell();
}

void SmartDiceRoller::SettleStep() {
    const SyncBranch& branch = *branch_;
    ReportHits(branch.hits, 0.35f, 0.35f);
    if (branch_ != &branch) return;
    const auto frames = static_cast<float>(branch.frames);
    const float settled = Smooth(frame_ / (frames * 0.72f));
    Vector3 position;
    Quaternion rotation;
    DiceSyncLibrary::Sample(branch.pos, branch.rot, frame_, position, rotation);
    position += slideXZ_ * settled;
    rotation = Turn(settleYaw_ * settled, Dice::Up) * rotation;
    const float seam = 1 - Smooth(loopBlendAge_ / std::min(settleSeconds_ * 0.6f, SeamDuration));
    position += loopOffset_ * seam;
    rotation = Slerp(Dice::NoTurn, loopRotation_, seam) * rotation;
    Pose(position, rotation, 1);
    if (frame_ < frames - 1) return;
    restPos_ = position;
    restRot_ = rotation;
    Settled();
}

void SmartDiceRoller::SmoothStopStep() {
    const float left = 1 - Clamp01(t_ / settleSeconds_), eased = 1 - left * left * left;
    Pose(Lerp(fromPos_, restPos_, eased), Slerp(fromRot_, restRot_, eased), 1);
    if (left == 0) Settled();
}

void SmartDiceRoller::PopStep() {
    const float x = (t_ - popDelay) / popTime;
    float scale = 1;
    if (x >= 0 && x < 1) {
        const float y = x - 1, eased = 1 + 3.2f * y * y * y + 2.2f * y * y;
        scale = 1 + popScale * std::sin(glm::pi<float>() * std::min(0.999f * eased, 1.0f));
    }
    Pose(restPos_, restRot_, scale);
    if (x >= 0 && !std::exchange(popped_, true)) OnPop.Tell(result_);
}

void SmartDiceRoller::ApplyRemap(int face, Quaternion rotation) {
    remap->GetTransform().SetLocalRotation(
        Dice::RemapToTop(*body, *remap, faceAnchors, face, rotation, GetTransform().Up()));
}

}  // namespace Zantor
