#include "dice_view/roller/UIIdleDiceMotion.h"

#include "engine/core/Clock.h"

namespace Zantor {

using engine::Ease;
using engine::Tween;

namespace {

ZANTOR_CLASS(UIIdleDiceMotion, "UIIdleDiceMotion");

constexpr double EnterDuration = 0.22, ExitAnticipationDuration = 0.07, ExitDuration = 0.18;
constexpr float EnterStartScale = 0.6f;

}  // namespace

void UIIdleDiceMotion::CacheScale() {
    if (!std::exchange(scaleCached, true)) authoredScale = GetTransform().LocalScale();
}

void UIIdleDiceMotion::SetVisible(bool visible, bool animate) {
    CacheScale();
    engine::SceneObject& image = Object();
    const bool wasActive = image.IsActiveSelf(), hadTarget = hasTarget;
    if (animate && hadTarget && targetVisible == visible &&
        (visibilityTween.IsActive() || wasActive == visible))
        return;
    visibilityTween.Kill();
    if (visible && !wasActive) shownIn = engine::Clock::Frame();
    if (!visible && shownIn == engine::Clock::Frame()) animate = false;  // nobody has seen it
    const engine::SceneObject* parent = image.Parent();
    if (!animate || (parent && !parent->IsActiveInHierarchy()) || (!visible && !wasActive)) {
        image.SetActive(visible);
        GetTransform().SetLocalScale(authoredScale);
    } else if (visible) {
        image.SetActive(true);
        if (!hadTarget || !wasActive) GetTransform().SetLocalScale(authoredScale * EnterStartScale);
        visibilityTween = Tween::Scale(GetTransform(), authoredScale, EnterDuration)
                              .SetEase({Ease::OutBack, 2})
                              .SetUnscaled();
    } else {
        engine::Sequence leaving;
        leaving.Append(
            Tween::Scale(GetTransform(), GetTransform().LocalScale() * 1.08f, ExitAnticipationDuration)
                .SetEase(Ease::OutQuad));
        leaving.Append(
            Tween::Scale(GetTransform(), authoredScale * 0.01f, ExitDuration).SetEase({Ease::InBack, 1.4f}));
        leaving.SetUnscaled().SetTarget(*this).OnComplete([this] {
            Object().SetActive(false);
            GetTransform().SetLocalScale(authoredScale);
        });
        visibilityTween = leaving;
    }
    targetVisible = visible;
    hasTarget = true;
}

void UIIdleDiceMotion::OnDisabled() {
    visibilityTween.Kill();
    if (scaleCached) GetTransform().SetLocalScale(authoredScale);
    hasTarget = false;
}

}  // namespace Zantor
