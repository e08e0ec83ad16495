/*
 * Shows a plot's name in its colour and, if there is a trap, a red background with a line about
 * it. Init keeps the shared plot data and UpdateView reads it anew at each call, so changes in the
 * data appear after the next call. While enabled, the item listens to three kinds of events. A
 * colour from PlotLedEvent goes straight to the background and lasts until UpdateView sets it
 * again.
 */
#include "ui/widgets/UIPlotItem.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/config/GameConst.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "game/model/GameEvents.h"
#include "game/model/PlotData.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotItem, "UIPlotItem");

void UIPlotItem::Init(const std::shared_ptr<PlotData>& plot) {
    plotData = plot;
    UpdateView();
}

void UIPlotItem::UpdateView() {
    if (!plotData) return;
    mName->SetText(plotData->Config() ? plotData->Config()->LocalizedName() : "");
    mName->SetColor(GameConst::GetPlotColor(plotData->id));
    const bool warning = plotData->IsHasTrap();
    // Red with a trap, black without one.
    mBg->SetColor({warning ? 1.0f : 0.0f, 0, 0, 1});
    plotInfo->Object().SetActive(warning);
    plotInfo->SetText(warning ? Describe(*plotData) : "");
}

// The first that holds.
std::string UIPlotItem::Describe(const PlotData& plot) {
    const CardItem* pet = ConfigMgr::Instance()->GetCardItem(static_cast<int>(CardType::Pet));
    // Rows without a number pass 0 to the text. A null key stands for the pet's name, and its row
    // holds only if the pet card exists and has a name; otherwise the next row describes the
    // barrier in general words.
    const struct {
        bool holds;
        const char* key;
        int number = 0;
    } marks[] = {
        {plot.teamMineRound >= 1, "UIPlotItem.extra01", plot.teamMineRound},
        {plot.isHasDilei || plot.IsHasBombDuckDiLei(), "UIPlotItem.text01"},
        {plot.HasPetBarrier() && pet && !pet->LocalizedName().empty(), nullptr},
        {plot.HasPetBarrier() || plot.isHasLuZhang, "UIPlotItem.text02"},
        {plot.isHasZhaYaoBao, "UIPlotItem.text03"},
        {plot.isHasZhaDanMaiRu, "UIPlotItem.text04"},
        {plot.teamGuidedBombTargetRoleId > 0, "UIPlotItem.extra02"},
        {plot.isHasTeamDrunkFogBomb, "UIPlotItem.extra03"},
        {plot.teamGuidedFogTargetRoleId >= 1, "UIPlotItem.extra04", plot.teamFogRound},
        {plot.teamFogRound >= 1, "UIPlotItem.extra05", plot.teamFogRound},
        {plot.tourismSeasonRound >= 1, "UIPlotItem.text05", plot.tourismSeasonRound},
        {plot.tourismOffSeasonRound >= 1, "UIPlotItem.text06", plot.tourismOffSeasonRound},
        {plot.streetDoubleRound >= 1, "UIPlotItem.text07", plot.streetDoubleRound},
        {plot.xieYeRound >= 1, "UIPlotItem.text08", plot.xieYeRound},
    };
    for (auto& mark : marks)
        if (mark.holds) return mark.key ? Localization::GetText(mark.key, mark.number) : pet->LocalizedName();
    return "";
}

void UIPlotItem::LedTest(const RGBColor& color) {
    // Brings 0 to 255 into 0 to 1: 128 becomes about 0.5.
    const auto part = [](std::uint32_t value) { return static_cast<float>(value) / 255; };
    mBg->SetColor({part(color.R), part(color.G), part(color.B), 1});
}

void UIPlotItem::OnLed(const PlotLedEvent& event) {
    // The event carries a plot's id, and items of other plots ignore it.
    if (plotData && event.plotId == plotData->id) LedTest(event.color);
}

void UIPlotItem::OnEnabled() {
    // What is added here has to be removed in OnDisabled with the same event and method, so a new
    // listener needs a line in both.
    GameEventMgr::AddListener<PlayerMoveEvent>(this, &UIPlotItem::OnMove);
    GameEventMgr::AddListener<PlotInfoChange>(this, &UIPlotItem::OnPlot);
    GameEventMgr::AddListener<PlotLedEvent>(this, &UIPlotItem::OnLed);
}
void UIPlotItem::OnDisabled() {
    GameEventMgr::RemoveListener<PlayerMoveEvent>(this, &UIPlotItem::OnMove);
    GameEventMgr::RemoveListener<PlotInfoChange>(this, &UIPlotItem::OnPlot);
    GameEventMgr::RemoveListener<PlotLedEvent>(this, &UIPlotItem::OnLed);
}

void UIPlotItem::Bind(engine::Binder& bind) {
    bind("mBg", mBg);
    bind("mName", mName);
    bind("plotInfo", plotInfo);
}

}  // namespace Zantor
