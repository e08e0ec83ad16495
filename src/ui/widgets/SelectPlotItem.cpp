#include "ui/widgets/SelectPlotItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "led/engine/BoardLedController.h"
#include "led/engine/LedMgr.h"
#include "ui/effects/UIPlotCardShadow.h"
#include "ui/widgets/ItemAppearance.h"
#include "ui/widgets/PlotCardInnerFrames.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"

namespace Zantor {

ZANTOR_CLASS(SelectPlotItem, "SelectPlotItem");

namespace {

constexpr engine::Color FreeLight = {1, 244 / 255.0f, 220 / 255.0f, 1};

// The chosen square is lit in the colour of who chooses, as it is on the board.
engine::Color ChosenLight() {
    const auto player = GameControlMgr::Instance()->CurPlayerData();
    const std::size_t number = player ? player->roleId - 1 : GameConst::PlayerTexColors.size();
    return number < GameConst::PlayerTexColors.size() ? GameConst::PlayerTexColors[number] : FreeLight;
}

}  // namespace

void SelectPlotItem::Init(int itemIndex, const std::shared_ptr<PlotData>& plot, bool toRise, bool toFall,
                          bool showPassiveWa) {
    ItemAppearance::Prepare(Object(), AnimationState);
    index = itemIndex;
    plotData = plot;
    isQianFangUp = toRise;
    isQianFangDown = toFall;
    _showPassiveWa = showPassiveWa;
    SetPassiveWaOffset(0);

    ShowSquare();
    UIPlotCardShadow::Attach(plotImage.Get());
    warningImg->SetActive(plot->IsHasNonBombDuckPlaceTrap() || plot->tourismSeasonRound > 0 ||
                          plot->tourismOffSeasonRound > 0 || plot->xieYeRound > 0 ||
                          plot->streetDoubleRound > 0);
    Select(false);
}

// Some have a picture of their own in English.
void SelectPlotItem::ShowSquare() {
    if (!plotData) return;
    const std::string address = GameUtil::GetPlotIocnPathById(plotData->id);
    ResourceMgr::Instance()->SetSpriteSync(address, plotImage, &Object());
    PlotArtChanged(*plotImage, address);
    plotName->SetText(plotData->Config() ? plotData->Config()->LocalizedName() : "");
}

void SelectPlotItem::SetPassiveWaOffset(int offset) {
    _passiveWaOffset = offset;
    RefreshPassiveWaTips();
}

// The duck's mine counts more than the frog's step.
void SelectPlotItem::RefreshPassiveWaTips() {
    if (!plotData) return;
    const char* key = _passiveWaOffset == -1  ? "SelectPlotItem.frogBackOne"
                      : _passiveWaOffset == 1 ? "SelectPlotItem.frogForwardOne"
                                              : nullptr;
    const bool mined = plotData->IsHasBombDuckSpecialTrap();
    passive_wa_tips->SetText(key ? Localization::GetText(key) : "");
    passive_dandanya->SetActive(mined);
    passive_wa->SetActive(!mined && _showPassiveWa && key);
}

bool SelectPlotItem::IsCanSelect() const {
    const bool hasLevels = plotData->CanUpOrDownType() && plotData->owner != 0;
    if (isQianFangUp) return hasLevels && plotData->level < PlotData::MaxLevel;
    if (isQianFangDown) return hasLevels && plotData->level > 0;
    return true;
}

void SelectPlotItem::Refresh(int selectedIndex) {
    const bool can = IsCanSelect();
    mask->SetActive(!can);
    if (light) light->Object().SetActive(can);
    Select(can && selectedIndex == index);
}

void SelectPlotItem::Select(bool selected) {
    const float scale = selected ? SelectedScale : 1;
    Object().GetOrAdd<UIMainCardSelectedMotion>().SetSelected(selected);
    GetTransform().SetLocalScale({scale, scale, 1});
    for (auto& mark : selectedMarks) mark->SetActive(selected);
    if (light) light->SetColor(selected ? ChosenLight() : FreeLight);
}

void SelectPlotItem::PlayAnim() {
    ItemAppearance::Play(*this, AnimationState);
}
void SelectPlotItem::StopAnim() {
    ItemAppearance::Stop(Object());
}
bool SelectPlotItem::IsAnimationPlaying() const {
    return ItemAppearance::IsPlaying(Object(), AnimationState);
}

void SelectPlotItem::OnEnabled() {
    languageListener = Localization::AddLanguageChanged([this] {
        ShowSquare();
        RefreshPassiveWaTips();
    });
    RefreshPassiveWaTips();
}

void SelectPlotItem::OnDisabled() {
    Localization::RemoveLanguageChanged(languageListener);
    StopAnim();
    Select(false);
}

void SelectPlotItem::OnClose() {
    StopAnim();
    Select(false);
    if (!plotData) return;
    auto& lights = LedMgr::Instance()->BoardLedController();
    lights.StopPlotAnim(plotData->id);
    lights.SetPlotTrapColor(plotData);
}

void SelectPlotItem::PlotArtChanged(engine::Image& image, const std::string& address) {
    if (&image != plotImage.Get()) return;
    _usePlotsLayout = PlotOverlayLayout::IsPlotsPath(address);
    ApplyPlotLayout();
}

// Both marks fill the lower part of the picture's window.
void SelectPlotItem::ApplyPlotLayout() {
    engine::Vector3 edges;
    const bool framed = _usePlotsLayout && plotImage &&
                        PlotCardInnerFrames::TryGetBottomEdges(plotImage->GetSprite().get(), edges);
    const auto lay = [&](PlotOverlayLayout& layout, const engine::Ref<engine::SceneObject>& mark) {
        if (!mark) return;
        layout.anchor = {0.4941f, 0.0596f};
        layout.sizeInCardWidths = {0.835f, 0.4267f};
        const auto* image = mark->Get<engine::Image>();
        if (framed && image && image->GetSprite()) {
            const float width = edges.y - edges.x;
            const engine::Vector2 picture = image->GetSprite()->Size();
            layout.anchor = {(edges.x + edges.y) / 2, edges.z};
            layout.sizeInCardWidths = {width, width * picture.y / picture.x};
        } else if (_usePlotsLayout) {
            layout.anchor = {0.501f, 0.0511f};
            layout.sizeInCardWidths = {0.85f, 0.4343f};
        }
        layout.Apply(mark.Get(), true);
    };
    lay(waLayout, passive_wa);
    lay(duckLayout, passive_dandanya);
}

void SelectPlotItem::Bind(engine::Binder& bind) {
    bind("plotImage", plotImage);
    bind("plotName", plotName);
    bind("warningImg", warningImg);
    bind("passive_wa", passive_wa);
    bind("passive_wa_tips", passive_wa_tips);
    bind("passive_dandanya", passive_dandanya);
    bind("mask", mask);
    bind("selectedMarks", selectedMarks);
    bind.Optional("light", light);
}

}  // namespace Zantor
