#include "ui/widgets/UIStatusBubbleLoop.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "ui/effects/EffectMath.h"

namespace Zantor {

ZANTOR_CLASS(UIStatusBubbleLoop, "UIStatusBubbleLoop");

namespace {

float Between(float from, float to, float share) {
    return from + (to - from) * share;
}

}  // namespace

float UIStatusBubbleLoop::ScaleAt(float time) {
    if (const float in = time / InDuration; in < 0.65f)
        return 1.12f * (1 - std::pow(1 - in / 0.65f, 3.0f));
    else if (in < 0.85f)
        return Between(1.12f, 0.97f, SmoothStep((in - 0.65f) / 0.2f));
    else if (in < 1)
        return Between(0.97f, 1, SmoothStep((in - 0.85f) / 0.15f));
    const float out = (time - InDuration - HoldDuration) / OutDuration;
    if (out < 0) return 1;
    return out < 0.3f ? Between(1, 1.07f, out / 0.3f) : Between(1.07f, 0, SmoothStep((out - 0.3f) / 0.7f));
}

void UIStatusBubbleLoop::OnEnabled() {
    if (!captured) restingScale = GetTransform().LocalScale();
    captured = true;
    elapsed = 0;
    GetTransform().SetLocalScale({0, 0, 0});
}

void UIStatusBubbleLoop::OnUpdate() {
    elapsed = Repeat(elapsed + engine::Clock::UnscaledDelta(),
                     InDuration + HoldDuration + OutDuration + HiddenDuration);
    GetTransform().SetLocalScale(restingScale * ScaleAt(elapsed));
}

void UIStatusBubbleLoop::OnDisabled() {
    GetTransform().SetLocalScale(restingScale);
    elapsed = 0;
}

}  // namespace Zantor
