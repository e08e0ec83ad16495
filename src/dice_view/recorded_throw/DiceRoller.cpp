/*
 * Plays a recorded throw as a chain of phases: an optional wait, the throw, a short rest, a pop in
 * size, a hold and, if wanted, shrinking away. Roll picks the recording and turns the die within
 * its body so that the wanted face ends on top; OnUpdate then moves t_ on and steps the present
 * phase. t_ counts from the start of the phase, and what is left over passes to the next.
 * Listeners hear of hits, settling, the pop and the end.
 */
#include "dice_view/recorded_throw/DiceRoller.h"

#include <stdexcept>

#include "dice_view/roller/DiceMath.h"
#include "dice_view/roller/DiceRemap.h"
#include "dice_view/roller/DiceShadow.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/render/Solid.h"

namespace Zantor {

using engine::Vector3;

namespace {

ZANTOR_CLASS(DiceRoller, "DiceThrow.DiceRoller");

// Rises from 0 at x = 0 to 1 at x = 1 and goes above 1 on the way; a larger k goes further.
float EaseOutBack(float x, float k) {
    const float y = x - 1;
    return 1 + (k + 1) * y * y * y + k * y * y;
}

}  // namespace

void DiceRoller::OnCreated() {
    if (libraryJson) lib_ = DiceThrowLibrary::Load(*libraryJson);
    // Its alpha is this die's alone.
    if (shadowRenderer && shadowRenderer->Material())
        shadowRenderer->SetMaterial(shadowRenderer->Material()->Clone());
    SetVisible(false);
}

void DiceRoller::Roll(int result, int clipIndex) {
    // Covers a library that was assigned only after OnCreated.
    if (!lib_ && libraryJson) lib_ = DiceThrowLibrary::Load(*libraryJson);
    if (result < 1 || result > 6) throw std::out_of_range("result");
    const int count = ClipCount();
    if (clipIndex < 0) {
        clipIndex = engine::Random::Range(0, count);
        // With more than one recording, a random choice never repeats the last: it takes the next
        // one, and the first after the last. A clipIndex given by the caller may repeat, and at()
        // throws if it is too high.
        if (count > 1 && clipIndex == lastClip_) clipIndex = (clipIndex + 1) % count;
    }
    clip_ = &lib_->throws.at(clipIndex);
    lastClip_ = clipIndex;
    result_ = result;
    squashPivot->GetTransform().SetLocalScale(Vector3(1));
    // Only the node inside the body is turned, by the recording's final rotation, so the motion
    // stays as recorded whatever face is asked for.
    remap->GetTransform().SetLocalRotation(Dice::RemapToTop(
        *body, *remap, faceAnchors, result, clip_->Rot(clip_->frames - 1), GetTransform().Up()));
    t_ = 0;
    nextHit_ = 0;
    state_ = preDelay > 0 ? Phase::Waiting : Phase::Throwing;
    SetVisible(state_ == Phase::Throwing);
    // Poses the die at once, so that it does not appear where the previous throw left it.
    if (state_ == Phase::Throwing) Pose(0, 1);
}

int DiceRoller::CurrentTopFace() const {
    return Dice::TopFace(*body, faceAnchors, GetTransform().Up());
}

void DiceRoller::OnUpdate() {
    if (state_ == Phase::Idle) return;
    t_ += engine::Clock::Delta() * playbackSpeed;
    // Keeps the time beyond a phase's length. With a popDelay of 0.1 and t_ at 0.13, the pop
    // begins at 0.03, so slow frames do not add up to a longer show.
    auto passed = [this](float length) {
        if (t_ < length) return false;
        t_ -= length;
        return true;
    };
    switch (state_) {
        case Phase::Waiting:
            if (!passed(preDelay)) break;
            state_ = Phase::Throwing;
            SetVisible(true);
            ThrowStep();
            break;
        case Phase::Throwing:
            ThrowStep();
            break;
        case Phase::Settled:
            if (!passed(popDelay)) break;
            state_ = Phase::Pop;
            OnPop.Tell(result_);
            break;
        case Phase::Pop:
            PopStep();
            break;
        case Phase::Hold:
            if (!passed(holdTime)) break;
            if (hideAfterResult)
                state_ = Phase::Out;
            else
                End();
            break;
        case Phase::Out:
            OutStep();
            break;
        case Phase::Idle:
            break;
    }
}

void DiceRoller::ThrowStep() {
    const DiceThrowClip* const clip = clip_;
    // One long frame can pass several hits, and each is told once. This relies on the hits being
    // sorted by time.
    while (nextHit_ < clip->hits.size() && clip->hits[nextHit_].t <= t_)
        OnHit.Tell(clip->hits[nextHit_++].strength, body->GetTransform().Position());
    if (t_ < clip->duration) return Pose(t_, 1);
    Pose(clip->duration, 1);
    t_ -= clip->duration;
    // The phase is set before the listeners are told, so a Roll called by one of them is not
    // overwritten afterwards.
    state_ = Phase::Settled;
    OnSettled.Tell(result_);
}

void DiceRoller::PopStep() {
    const float part = Dice::Clamp01(t_ / popTime);
    float scale = 1;
    if (part >= 1) {
        t_ -= popTime;
        state_ = Phase::Hold;
    } else {
        // Half a sine wave: up to 1 + popScale and back to 1. The easing passes 1 at about 0.31 of
        // popTime, and from there the clamp keeps the size at 1.
        scale += popScale * std::sin(glm::pi<float>() * std::min(0.999f * EaseOutBack(part, 2.2f), 1.0f));
    }
    Pose(clip_->duration, scale);
}

void DiceRoller::OutStep() {
    const float part = Dice::Clamp01(t_ / outTime);
    Pose(clip_->duration, 1 - Dice::Smooth(part));
    if (part < 1) return;
    SetVisible(false);
    End();
}

void DiceRoller::End() {
    // Idle comes first for the same reason as in ThrowStep: a listener may start the next throw.
    state_ = Phase::Idle;
    OnFinished.Tell();
}

void DiceRoller::Pose(float clipTime, float scale) {
    Vector3 position;
    engine::Quaternion rotation;
    clip_->Sample(clipTime, position, rotation);
    float squash = 0;  // by the first two hits
    for (std::size_t i = 0; i < std::min<std::size_t>(clip_->hits.size(), 2); ++i) {
        const float since = clipTime - clip_->hits[i].t;
        if (since < 0 || since >= squashTime) continue;
        const float wave = std::sin(glm::pi<float>() * since / squashTime);
        squash = std::max(squash, squashAmount * clip_->hits[i].strength * wave);
    }
    const float wide = (1 + squash * squashBulge) * scale;
    // The pivot stays on the floor and the body carries the height, so scaling the pivot presses
    // the die towards the floor.
    squashPivot->GetTransform().SetLocalPosition({position.x, 0, position.z});
    // With the default values, a hit of strength 1 squashes most after 0.0375 s: squash is 0.1,
    // the height 0.9 and the width 1.045.
    squashPivot->GetTransform().SetLocalScale({wide, (1 - squash) * scale, wide});
    body->GetTransform().SetLocalPosition({0, position.y, 0});
    body->GetTransform().SetLocalRotation(rotation);
    PoseShadow(position, scale);
}

void DiceRoller::PoseShadow(Vector3 position, float scale) {
    if (!shadow) return;
    // Up to y = 0.5 the die counts as lying on the floor. At y = 1.5 the shadow is 1.23 times as
    // wide and its alpha is divided by 1.9.
    const float height = std::max(position.y - 0.5f, 0.0f);
    const float alpha = shadowAlpha * std::min(1.2f * scale, 1.0f);
    Dice::PlaceShadow(*shadow, shadowRenderer.Get(), position, shadowLightDir,
                      4 * shadowRadius * (1 + 0.23f * height) * scale, alpha / (1 + 0.9f * height));
}

void DiceRoller::SetVisible(bool visible) {
    if (squashPivot) squashPivot->SetActive(visible);
    if (shadow) shadow->SetActive(visible);
}

void DiceRoller::Bind(engine::Binder& bind) {
    bind("libraryJson", libraryJson);
    bind("squashPivot", squashPivot);
    bind("body", body);
    bind("remap", remap);
    bind("faceAnchors", faceAnchors);
    bind.Optional("shadow", shadow);
    bind.Optional("shadowRenderer", shadowRenderer);
    bind("preDelay", preDelay);
    bind("popDelay", popDelay);
    bind("popTime", popTime);
    bind("holdTime", holdTime);
    bind("outTime", outTime);
    bind("hideAfterResult", hideAfterResult);
    bind("playbackSpeed", playbackSpeed);
    bind("squashAmount", squashAmount);
    bind("squashTime", squashTime);
    bind("squashBulge", squashBulge);
    bind("popScale", popScale);
    bind("shadowLightDir", shadowLightDir);
    bind("shadowRadius", shadowRadius);
    bind("shadowAlpha", shadowAlpha);
}

}  // namespace Zantor
