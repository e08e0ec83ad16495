#include "thin_panels/ThinPanel.h"

#include <algorithm>

#include "engine/core/Reset.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "thin_panels/ThinAnswers.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(ThinPanel, "ThinPanel");

constexpr std::string_view StayOpen[] = {"UIGameLauncher", "UISelectGame",    "UIMainUI",
                                         "UIErrorTips",    "UIDisconnectBLE", "UISetting"};

engine::SceneObject* Make(const std::string& panel) {
    engine::SceneObject& object = engine::Scene::App().CreateRect(panel);
    object.Add<engine::Canvas>();
    object.Add<ThinPanel>();
    return &object;
}

const bool reset = engine::Reset::Also([] { ThinPanel::StandInForAll(false); });

template <class List>
bool Has(const List& list, std::string_view name) {
    return std::find(std::begin(list), std::end(list), name) != std::end(list);
}

}  // namespace

void ThinPanel::StandInForAllBut(std::vector<std::string> shown, bool all) {
    if (!all) return GameUIMgr::SetStandIn(nullptr);
    GameUIMgr::SetStandIn([shown = std::move(shown)](const std::string& panel) {
        return Has(shown, panel) ? nullptr : Make(panel);
    });
}

void ThinPanel::StandInForFilms() {
    GameUIMgr::SetStandIn(
        [](const std::string& panel) { return panel == "UIPlayVideo" ? Make(panel) : nullptr; });
}

void ThinPanel::StandInWhereNothingIsAsked() {
    StandInForAllBut({"UIMainUI", "UISelectDiceCount", "UISelectPlot", "UISelectPlotTransmit", "UISelectRole",
                      "UISelectCard", "UISelectObject", "UICardShop", "UIBuyCard", "UIAssetAllocation",
                      "UIBuyPlot", "UIBuySpecialPlot", "UIUpSpecailPlot", "UIMsg"});
}

void ThinPanel::OnShow(std::shared_ptr<PanelParam> uiParams) {
    UIPanelBase::OnShow(std::move(uiParams));
    OpenForOthers(Object().Name());
    if (!Has(StayOpen, Object().Name())) CloseAfter(engine::NextFrame());
}

void ThinPanel::OnClose() {
    const auto param = BotParameters();
    CloseForOthers(Object().Name(), param.get());
    UIPanelBase::OnClose();
    engine::Ref<GameControlMgr> control;
    GameControlMgr::TryGetExisting(control);
    if (control && control->IsReturningToGameSelection()) return;
    if (AnswerByRules(Object().Name(), param)) return;
    if (param)
        param->Complete();
    else if (control)
        EndTurnByRules(Object().Name());
}

}  // namespace Zantor
