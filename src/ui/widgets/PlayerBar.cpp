/*
 * Grows a player's bar from its shortest length while his amount counts up, then lets a medal land
 * on it. The two Init methods turn a player's figures into a length and a rank and hand them to
 * PlaySliderAnim. That one resets the bar and starts a single tween, which drives the length, the
 * tip and the amount together and ends in Finish. Disabling the bar kills the tween.
 */
#include "ui/widgets/PlayerBar.h"

#include <algorithm>

#include "engine/core/Rounding.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/GameConst.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "ui/panels/property/NewWeekRules.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(AssetsRankItem, "AssetsRankItem");
ZANTOR_CLASS(InvestSeetmentItem, "InvestSeetmentItem");

using engine::Ease;
using engine::Tween;

void PlayerBar::Bind(engine::Binder& bind) {
    bind("lies", lies);
    bind("sliderFillWidth", sliderFillWidth);
    bind("role", role);
    bind("sliderImg", sliderImg);
    bind("medal", medal);
    bind("tip", tip);
    bind("count", count);
}

// Half of the longest way, 140 of 280, takes 0.25 + 0.95 * 0.5 = 0.725 seconds. No way takes no
// time.
float PlayerBar::GetAnimDuration(float length) const {
    constexpr float Shortest = 0.25f, Longest = 1.2f;
    if (length <= 0) return 0;
    return Shortest + (Longest - Shortest) * std::clamp(length / sliderFillWidth, 0.0f, 1.0f);
}

void PlayerBar::PlaySliderAnim(const std::shared_ptr<PlayerData>& player, float length, int amount, Rank rank,
                               Action onComplete) {
    growing_.Kill();
    // A shortest_ of 0 means not measured yet. The size and the tip's place are taken once, before
    // SetLength changes them, or a second play would start from the grown bar.
    if (shortest_ == 0) {
        shortest_ = lies ? sliderImg->GetTransform().Size().x : sliderImg->GetTransform().Size().y;
        tipPlace_ = tip->GetTransform().AnchoredPosition();
    }
    const auto show = [this](const engine::Ref<engine::Image>& image, const std::string& address) {
        ResourceMgr::Instance()->SetSpriteSync(address, image, &Object());
    };
    show(sliderImg, GameUtil::GetRoleKitPath("column", player->roleId));
    show(medal, "Assets/Arts/UI/plotBg/icon_rank" + std::to_string(static_cast<int>(rank)) + ".png");
    // The medal stays hidden during the growth; Finish shows it.
    medal->Object().SetActive(false);
    role->SetPlayerData(player);
    count->Show(0);
    SetLength(0);

    const double seconds = GetAnimDuration(length);
    // The lambdas copy the length, the amount, the rank and the callback, because the growth goes
    // on after this call has returned.
    growing_ = Tween::Value([] { return 0.0f; },
                            [=, this](float part) {
                                SetLength(length * part);
                                count->Show(engine::RoundToInt(static_cast<float>(amount) * part));
                            },
                            1.0f, seconds)
                   .SetEase(Ease::OutCubic)
                   .SetTarget(*this)
                   .OnComplete([=, this] {
                       // Comes before the callback, so the caller finds the final amount and the
                       // medal in place.
                       Finish(amount, rank);
                       if (onComplete) onComplete();
                   });
}

void PlayerBar::SetLength(float length) {
    // Axis 0 is the width, for a bar that lies, and axis 1 the height. The tip moves by the same
    // length, so it keeps its distance from the bar's end.
    sliderImg->GetTransform().SetSizeAlong(lies ? 0 : 1, shortest_ + length);
    tip->GetTransform().SetAnchoredPosition(tipPlace_ +
                                            (lies ? engine::Vector2(length, 0) : engine::Vector2(0, length)));
}

// The medal lands.
void PlayerBar::Finish(int amount, Rank rank) {
    // Written from the integer once more: the growth goes through a float, which can't hold every
    // whole number above 16777216.
    count->Show(amount);
    medal->Object().SetActive(true);
    engine::Transform& place = medal->GetTransform();
    place.SetLocalScale({2.4f, 2.4f, 1});
    Tween::Scale(place, 1, 0.5);
    if (rank == Rank::First) role->Play(RoleSpineAnimation::Happy2);
    if (rank == Rank::Last) role->Play(RoleSpineAnimation::Sad);
}

void AssetsRankItem::Init(const std::shared_ptr<PlayerData>& player, int topAsset, int lastAsset,
                          Action onSliderComplete) {
    const int total = NewWeekRules::GetTotalAsset(*player);
    // The top is tested first, so when all have the same total, each of them is first and nobody
    // last.
    const Rank rank = total == topAsset ? Rank::First : total == lastAsset ? Rank::Last : Rank::Between;
    const auto most = static_cast<std::int64_t>(sliderFillWidth);
    // A total of 500 against a top of 1000 gives 500 * 280 / 1000 = 140. The product is taken in
    // 64 bits, as it could overflow an int, and a debt against a positive top gives 0.
    const std::int64_t length =
        topAsset == 0 ? 0 : std::clamp<std::int64_t>(total * most / topAsset, 0, most);
    PlaySliderAnim(player, static_cast<float>(length), total, rank, std::move(onSliderComplete));
}

void InvestSeetmentItem::Init(const std::shared_ptr<PlayerData>& player, int topInvest) {
    // A top gain below 1 makes nobody first and leaves the bar at its shortest. Otherwise 75 of
    // 100 gives 0.75 * 280 = 210. Nobody is ranked last here.
    const bool isTop = topInvest >= 1 && player->investAdd == topInvest;
    const float ratio =
        topInvest >= 1 ? static_cast<float>(player->investAdd) / static_cast<float>(topInvest) : 0;
    PlaySliderAnim(player, std::clamp(ratio, 0.0f, 1.0f) * sliderFillWidth, player->investAdd,
                   isTop ? Rank::First : Rank::Between, nullptr);
}

}  // namespace Zantor
