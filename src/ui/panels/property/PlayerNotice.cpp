#include "ui/panels/property/PlayerNotice.h"

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIGoodTips, "UIGoodTips");
ZANTOR_CLASS(UIBadTips, "UIBadTips");

using engine::Tween;

void PlayerNotice::Bind(engine::Binder& bind) {
    bind("isGood", isGood);
    bind("desc", desc);
    bind("roleSpine", roleSpine);
}

void PlayerNotice::Show() {
    desc->SetText(param->tips);
    CloseWithDelay(DisplaySeconds);
    SoundMgr::Instance()->PlaySystemVoice(isGood ? SystemVoice::Success : SystemVoice::Failed);
    roleSpine->Object().SetActive(roleSpine->SetPlayerData(
        param->playerData, isGood ? RoleSpineAnimation::Happy2 : RoleSpineAnimation::Sad));
    ShowWeather();
}

void UIGoodTips::Bind(engine::Binder& bind) {
    PlayerNotice::Bind(bind);
    bind("rainbow", rainbow);
}

void UIGoodTips::ShowWeather() {
    rainbow->SetFillAmount(0);
    Tween::Of<&engine::Image::FillAmount, &engine::Image::SetFillAmount>(*rainbow, 1, 0.4).SetDelay(0.15);
}

void UIBadTips::Bind(engine::Binder& bind) {
    PlayerNotice::Bind(bind);
    bind("rain", rain);
}

// Two showers take turns, so that it never stops.
void UIBadTips::ShowWeather() {
    constexpr double Fall = 0.6;
    for (std::size_t i = 0; i < rain.size(); ++i) {
        engine::Transform& shower = rain[i]->GetTransform();
        const double late = Fall * static_cast<double>(i) / static_cast<double>(rain.size());
        Tween::MoveAnchoredY(shower, shower.AnchoredPosition().y - 90, Fall)
            .SetEase(engine::Ease::Linear)
            .SetDelay(late)
            .SetLoops(-1);
        rain[i]->SetAlpha(0);
        engine::Fade(*rain[i], 1, Fall / 2).SetDelay(late).SetLoops(-1, engine::Loops::BackAndForth);
    }
}

}  // namespace Zantor
