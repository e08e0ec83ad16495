#include "ui/panels/property/UIAllBadTips.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIAllBadTips, "UIAllBadTips");

using engine::Ease;
using engine::Tween;

namespace {

constexpr float FirstMove = 0.35f;

}  // namespace

void UIAllBadTips::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("desc", desc);
    bind("figures", figures);
}

void UIAllBadTips::Show() {
    desc->SetText(param->tips);
    SetSpriteSync(param->isBad ? "Assets/Arts/UI/common/bg_bad.png" : "Assets/Arts/UI/common/bg_good.png",
                  bg.Get());
    ShowFigures();
    if (param->onShow) param->onShow();
    CloseWithDelay(param->durationSeconds);
}

void UIAllBadTips::ShowFigures() {
    const auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
    const bool isCrowded = players.size() > 3;
    const float apart = isCrowded ? 318 : 350;
    for (std::size_t i = 0; i < figures.size(); ++i) {
        RoleSpinePlayer& figure = *figures[i];
        const bool stands =
            i < players.size() && figure.SetPlayerData(players[i], param->isBad ? RoleSpineAnimation::Sad
                                                                                : RoleSpineAnimation::Happy2);
        figure.Object().SetActive(stands);
        if (!stands) continue;
        engine::Transform& place = figure.GetTransform();
        const float fromMiddle = static_cast<float>(i) - static_cast<float>(players.size() - 1) / 2;
        place.SetAnchoredPosition({fromMiddle * apart, place.AnchoredPosition().y});
        const float scale = (isCrowded ? 0.68f : 0.74f) * RoleSpinePlayer::EvenScale(players[i]->roleId);
        place.SetLocalScale({scale, scale, 1});
        param->isBad ? TurnRound(place, i) : Hop(place, i);
    }
}

// One after the other, so that a wave runs along the row.
void UIAllBadTips::Hop(engine::Transform& figure, std::size_t place) {
    Tween::MoveAnchoredY(figure, figure.AnchoredPosition().y + 46, 0.15)
        .SetEase(Ease::OutQuad)
        .SetDelay(FirstMove + 0.15 * static_cast<double>(place))
        .SetLoops(2, engine::Loops::BackAndForth);
}

void UIAllBadTips::TurnRound(engine::Transform& figure, std::size_t place) {
    const engine::Vector3 scale = figure.LocalScale();
    Tween::Scale(figure, {-scale.x, scale.y, 1}, 0.15).SetDelay(FirstMove + 0.1 * static_cast<double>(place));
}

void UIAllBadTips::Hide() {
    if (Action onHide = std::exchange(param->onHide, nullptr)) onHide();
}

}  // namespace Zantor
