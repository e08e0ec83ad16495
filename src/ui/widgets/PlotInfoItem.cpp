/*
 * Shows one square as a card with its picture, name, stars and, for some changes, its owner's
 * head. Init fills the card and leaves it invisible, PlayAnim lets it appear, and Refresh carries
 * out the level change and shows the result. OnClose ends the animations and gives the square's
 * lights on the board their usual colour back. The square's data is shared, so the stars are
 * always drawn from its present level.
 */
#include "ui/widgets/PlotInfoItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "led/engine/BoardLedController.h"
#include "led/engine/LedMgr.h"
#include "ui/effects/UIPlotCardShadow.h"
#include "ui/effects/UIPlotUpgradeFx.h"
#include "ui/panels/property/PlotChangeRules.h"
#include "ui/panels/property/UIPlotChange.h"
#include "ui/widgets/ItemAppearance.h"
#include "ui/widgets/PlotCardInnerFrames.h"

namespace Zantor {

ZANTOR_CLASS(PlotInfoItem, "PlotInfoItem");

void PlotInfoItem::Init(const std::shared_ptr<PlotData>& square, const PlotChangeOptions& how,
                        std::optional<int> levelChange) {
    // Hides the card before its content changes, so a card used again doesn't show the new square
    // too early.
    PrepareAnim();
    plot = square;
    options = how;
    // A level change handed in wins over the one the rules give for this kind of change.
    changeLevel = levelChange.value_or(PlotChangeRules::GetChangeLevel(plot, options.changeType));

    const std::string address = GameUtil::GetPlotIocnPathById(plot->id);
    ResourceMgr::Instance()->SetSpriteSync(address, bg, &Object());
    // Comes after the sprite is set, because the head's place depends on the name of the picture
    // shown.
    PlotArtChanged(*bg, address);
    UIPlotCardShadow::Attach(bg.Get());
    name->SetText(plot->Config() ? plot->Config()->LocalizedName() : "");

    // Hidden first, or a card used again would keep the head of an earlier owner.
    roleImage->Object().SetActive(false);
    if (options.changeType == UIPlotChangeType::AllGetPlot) ShowOwnerAvatar();
    const bool hasLevels = plot->owner != 0 || options.changeType == UIPlotChangeType::DownToZero;
    // The stars need an owned square or a fall to zero, and in both cases a change that isn't 0.
    levels->SetActive(hasLevels && changeLevel != 0);
    ShowStars();
}

void PlotInfoItem::Refresh() {
    // Read before the rules change the level, since the loop below needs the old one to know which
    // stars are new.
    const int before = plot->level;
    if (!PlotChangeRules::ChangeLevel(plot, changeLevel, options)) return;
    ShowStars();
    if (changeLevel < 0) return;
    // From level 1 to 3, stars 2 and 3 land. The loop goes by the level reached, not by the change
    // asked for.
    for (int level = before + 1; level <= plot->level; ++level) LandStar(level);
    if (Object().GetInParents<UIPlotChange>()) UIPlotUpgradeFx::Play(bg->Object());
}

void PlotInfoItem::ShowStars() {
    for (int i = 0; i < static_cast<int>(starFills.size()); ++i)
        starFills[i]->Object().SetActive(i < plot->level);
}

// Levels count from 1 and the list from 0, so level 3 lands starFills[2]. A level beyond the last
// star has nothing to land.
void PlotInfoItem::LandStar(int level) {
    if (level > static_cast<int>(starFills.size())) return;
    engine::Transform& star = starFills[level - 1]->GetTransform();
    // Ends an earlier landing on this star, which would otherwise pull at the same scale.
    engine::Tween::KillOn(star);
    star.SetLocalScale({2.4f, 2.4f, 1});
    engine::Tween::Scale(star, 1, 0.5).SetUnscaled(true);
}

void PlotInfoItem::ShowOwnerAvatar() {
    const auto owner =
        plot ? GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(plot->owner) : nullptr;
    const RoleItem* role = owner ? owner->RoleConfig() : nullptr;
    if (role)
        ResourceMgr::Instance()->SetSpriteSync("Assets/Arts/UI/common/role_" + role->icon + "_reward.png",
                                               roleImage, &Object());
    // Without an owner, or without his role's config, the head stays hidden.
    roleImage->Object().SetActive(role != nullptr);
}

// --- Its appearance

void PlotInfoItem::PrepareAnim() {
    UIPlotUpgradeFx::Stop(Object());
    // Hidden by alpha alone: the object stays active, and PlayAnim brings it back to 1.
    Object().GetOrAdd<engine::CanvasGroup>().SetAlpha(0);
    _appearanceStarted = false;
    ItemAppearance::Prepare(Object(), AnimationState);
}

void PlotInfoItem::PlayAnim() {
    _appearanceStarted = true;
    ItemAppearance::Play(*this, AnimationState);
    Object().GetOrAdd<engine::CanvasGroup>().SetAlpha(1);
}

void PlotInfoItem::StopAnim() {
    UIPlotUpgradeFx::Stop(Object());
    ItemAppearance::Stop(Object());
}

bool PlotInfoItem::IsAppearanceComplete() const {
    // Nothing is playing before the start either, so the flag tells a card that has yet to appear
    // from one that is done.
    return _appearanceStarted && !ItemAppearance::IsPlaying(Object(), AnimationState);
}

void PlotInfoItem::OnDisabled() {
    UIPlotUpgradeFx::Stop(Object());
}

void PlotInfoItem::OnClose() {
    StopAnim();
    // A card closed before any Init has no square, and so no lights to restore.
    if (!plot) return;
    auto& lights = LedMgr::Instance()->BoardLedController();
    // The light animation is stopped before the colour is set, so that it can't write over it.
    lights.StopPlotAnim(plot->id);
    lights.SetPlotTrapColor(plot);
}

// --- Where the owner's head lies

void PlotInfoItem::PlotArtChanged(engine::Image& image, const std::string& address) {
    // Only the card's own picture decides where the head lies.
    if (&image != bg.Get()) return;
    _usePlotsLayout = PlotOverlayLayout::IsPlotsPath(address);
    ApplyPlotLayout();
}

// In the corner of the picture's window.
void PlotInfoItem::ApplyPlotLayout() {
    engine::Transform& head = roleImage->GetTransform();
    const float cardWidth = head.Object().Parent()->GetTransform().Size().x;
    // Built once, with the head's size as a share of the card's width, before a layout is applied
    // to the head.
    if (!plotsRoleLayout)
        plotsRoleLayout.emplace(engine::Vector2(0.9f, 0.065f), engine::Vector2(1, 0),
                                head.Size() / cardWidth);
    plotsRoleLayout->Apply(&head.Object(), _usePlotsLayout);
    engine::Vector3 edges;
    // Any other kind of picture, or one without known edges, keeps the place that the layout has
    // just given.
    if (!_usePlotsLayout || !PlotCardInnerFrames::TryGetBottomEdges(bg->GetSprite().get(), edges)) return;
    const float inset = cardWidth * plotsRoleInsetInCardWidths;
    // Both anchors lie on the window's lower right corner, for "plot_bali" at (0.918, 0.057), so
    // the head keeps its size when the card grows.
    head.SetAnchors({edges.y, edges.z}, {edges.y, edges.z});
    // Moves the head left and up from that corner, by the same share of the card's width both
    // ways.
    head.SetAnchoredPosition({-inset, inset});
}

void PlotInfoItem::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("roleImage", roleImage);
    bind("name", name);
    bind("levels", levels);
    bind("starFills", starFills);
}

}  // namespace Zantor
