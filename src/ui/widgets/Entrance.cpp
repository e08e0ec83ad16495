#include "ui/widgets/Entrance.h"

#include "engine/animation/UiTweens.h"

namespace Zantor {

ZANTOR_CLASS(Entrance, "Entrance");

// In unscaled time: the game may stand still behind a panel.
void Entrance::OnEnabled() {
    auto& group = Object().GetOrAdd<engine::CanvasGroup>();
    GetTransform().SetLocalScale(scale_ * from);
    group.SetAlpha(0);
    engine::Sequence coming;
    coming.Append(engine::Tween::Scale(GetTransform(), scale_, duration).SetEase(engine::Ease::OutBack));
    coming.Join(engine::Fade(group, 1, duration));
    coming_ = coming.SetDelay(delay).SetUnscaled().SetTarget(*this);
}

void Entrance::Finish() {
    if (!coming_.IsActive()) return;
    coming_.Kill();
    GetTransform().SetLocalScale(scale_);
    Object().GetOrAdd<engine::CanvasGroup>().SetAlpha(1);
}

void Entrance::Bind(engine::Binder& bind) {
    bind("delay", delay);
    bind("duration", duration);
    bind("from", from);
}

}  // namespace Zantor
