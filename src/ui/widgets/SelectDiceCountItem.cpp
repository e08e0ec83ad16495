#include "ui/widgets/SelectDiceCountItem.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/Ring.h"
#include "ui/effects/EffectMath.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"

namespace Zantor {

ZANTOR_CLASS(SelectDiceCountItem, "SelectDiceCountItem");

namespace {

constexpr float PopSeconds = 0.42f, PopDelay = 0.09f;

float PopScale(float u) {
    if (u < 0) return 0;
    if (u < 0.65f) return 1.14f * (1 - std::pow(1 - u / 0.65f, 3.0f));
    if (u < 0.85f) return 1.14f - 0.18f * SmoothStep((u - 0.65f) / 0.2f);
    return 0.96f + 0.04f * SmoothStep((u - 0.85f) / 0.15f);
}

}  // namespace

void SelectDiceCountItem::Init(int itemIndex, int selectedIndex) {
    index = itemIndex;
    Select(false);
    Refresh(selectedIndex);
}

void SelectDiceCountItem::Refresh(int selectedIndex) {
    const bool chosen = selectedIndex == index;
    if (chosen != isSelected) Select(chosen);
    RefreshPlotNames();
}

void SelectDiceCountItem::Select(bool chosen) {
    isSelected = chosen;
    selected->SetActive(chosen);
    for (auto& mark : selectedMarks) mark->SetActive(chosen);

    // Only what is seen grows; the row makes room for it.
    const float scale = chosen ? SelectedScale : 1;
    background->GetTransform().SetLocalScale({scale, scale, 1});
    background->Parent()->GetOrAdd<UIMainCardSelectedMotion>().SetSelected(chosen);
    auto& room = Object().GetOrAdd<engine::LayoutElement>();
    const float width = background->GetTransform().Size().x * scale;
    room.SetMin({width, -1});
    room.SetPreferred({width, -1});
    room.SetFlexible({0, -1});

    plotEntrance.Stop();
    ScalePlots(PopSeconds + PopDelay * static_cast<float>(plotNames.size()));
    if (chosen && IsActiveAndEnabled()) plotEntrance = StartRoutine(EnterPlots());
}

void SelectDiceCountItem::RefreshPlotNames() {
    const auto game = GameControlMgr::Instance();
    const auto player = game->CurPlayerData();
    for (int i = 0; i < static_cast<int>(plotNames.size()); ++i) {
        std::string name;
        if (player && i < 3) {
            const auto plot = game->PlotMgr().GetPlotData(
                Ring::Step(player->curPos, (i + 1) * (index + 1), player->FanZhuanRound < 1));
            if (plot && plot->Config()) name = plot->Config()->LocalizedName();
        }
        plotNames[i]->SetText(name);
    }
}

engine::Routine SelectDiceCountItem::EnterPlots() {
    const float total = PopSeconds + PopDelay * static_cast<float>(plotNames.size() - 1);
    for (float elapsed = 0; elapsed < total; elapsed += engine::Clock::UnscaledDelta()) {
        ScalePlots(elapsed);
        co_await engine::NextFrame();
    }
    ScalePlots(total);
}

void SelectDiceCountItem::ScalePlots(float elapsed) {
    for (std::size_t i = 0; i < plotNames.size(); ++i) {
        const float scale =
            PopScale(std::min((elapsed - PopDelay * static_cast<float>(i)) / PopSeconds, 1.0f));
        plotNames[i]->Object().Parent()->GetTransform().SetLocalScale({scale, scale, 1});
    }
}

void SelectDiceCountItem::Bind(engine::Binder& bind) {
    bind("selected", selected);
    bind("background", background);
    bind("plotNames", plotNames);
    bind("selectedMarks", selectedMarks);
}

}  // namespace Zantor
