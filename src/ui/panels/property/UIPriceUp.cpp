#include "ui/panels/property/UIPriceUp.h"

#include "engine/animation/UiTweens.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/sound/SoundPath.h"

namespace Zantor {

ZANTOR_CLASS(UIPriceUp, "UIPriceUp");

using engine::Ease;
using engine::Tween;

void UIPriceUp::Bind(engine::Binder& bind) {
    bind("desc", desc);
    bind("upArrow", upArrow);
}

void UIPriceUp::Show() {
    SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::PriceUpAppear, 0.65f);
    desc->SetText(Localization::GetText("UIPriceUp.extra01", param->upValue));
    // The words' place depends on them.
    engine::Layout::RebuildNow(Object());
    Enter(*upArrow, {.delay = 0, .duration = 0.48, .startScale = 0.58f, .rise = 90});
    Enter(desc->Object(), {.delay = 0.1, .duration = 0.5, .startScale = 0.78f, .rise = 32});
    CloseWithDelay(DisplaySeconds);
}

void UIPriceUp::Enter(engine::SceneObject& element, const Rise& rise) {
    engine::Transform& place = element.GetTransform();
    const engine::Vector2 at = place.AnchoredPosition();
    const engine::Vector3 scale = place.LocalScale();
    place.SetAnchoredPosition({at.x, at.y - rise.rise});
    place.SetLocalScale(scale * rise.startScale);
    auto& fade = element.GetOrAdd<engine::CanvasGroup>();
    fade.SetAlpha(0);

    Tween::MoveAnchored(place, at, rise.duration * 0.85)
        .SetEase(Ease::OutCubic)
        .SetDelay(rise.delay)
        .SetUnscaled();
    Tween::Scale(place, scale, rise.duration)
        .SetEase({Ease::OutBack, 1.9f})
        .SetDelay(rise.delay)
        .SetUnscaled();
    engine::Fade(fade, 1, 0.18).SetEase(Ease::OutQuad).SetDelay(rise.delay).SetUnscaled();
}

}  // namespace Zantor
