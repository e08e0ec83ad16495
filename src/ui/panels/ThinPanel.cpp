#include "ui/panels/ThinPanel.h"

#include <algorithm>

#include "engine/assets/Catalogue.h"
#include "engine/core/Reset.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Template.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "ui/panels/ThinAnswers.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(ThinPanel, "ThinPanel");

constexpr std::string_view StayOpen[] = {"UIGameLauncher", "UISelectGame",    "UIMainUI",
                                         "UIErrorTips",    "UIDisconnectBLE", "UISetting"};

bool standsInForAll = false;
std::vector<std::string> shownAllTheSame;
const bool reset = engine::Reset::Also([] { standsInForAll = false; });

template <class List>
bool Has(const List& list, std::string_view name) {
    return std::find(std::begin(list), std::end(list), name) != std::end(list);
}

}  // namespace

void ThinPanel::StandInForAllBut(std::vector<std::string> shown, bool all) {
    standsInForAll = all;
    shownAllTheSame = std::move(shown);
}

bool ThinPanel::StandsInFor(const std::string& panel) {
    if (standsInForAll && !Has(shownAllTheSame, panel)) return true;
    const PanelModule* module = UIPanelMgr::Instance()->GetPanleModuleData(panel);
    return module && dynamic_cast<ThinPanel*>(module->component->make().get()) &&
           !engine::Catalogue::Exists<engine::Template>(GameUIMgr::TemplateAddress(panel));
}

engine::SceneObject& ThinPanel::CreateObject(const std::string& panel) {
    engine::SceneObject& object = engine::Scene::App().CreateRect(panel);
    object.Add<engine::Canvas>();
    if (standsInForAll) object.Add<ThinPanel>();
    return object;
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
