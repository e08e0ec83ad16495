#include "foundation/panels/GameUIMgr.h"

#include <algorithm>

#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/panels/Arrival.h"
#include "foundation/panels/Farewell.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/GameControlMgr.h"
#include "ui/panels/cards/UICardSpinePresentation.h"

namespace Zantor {
namespace {

constexpr int BandWidth = 1000;
// What the sorting orders of the overlay are above: those of all panels.
constexpr int OverlayOrder = 30000;
constexpr std::string_view LayerNames[] = {"Default", "UI"};

int LayerNumber(std::string_view name) {
    auto found = std::find(std::begin(LayerNames), std::end(LayerNames), name);
    return found == std::end(LayerNames) ? -1 : static_cast<int>(found - std::begin(LayerNames));
}

bool LoadsOverFrames(std::string_view panel) {
    return panel == "UIGameLauncher" || panel == "UICardSpinePresentation" ||
           panel == "UIWishCardPresentation";
}

engine::SceneObject& FindOrCreate(const std::string& name) {
    engine::Scene& scene = engine::Scene::App();
    engine::SceneObject* found = scene.Find(name, true);
    return found ? *found : scene.Create(name);
}

engine::Canvas& FindOrCreateCanvas(const std::string& name, int order) {
    engine::SceneObject& object = FindOrCreate(name);
    if (auto* canvas = object.Get<engine::Canvas>()) return *canvas;
    auto& canvas = object.Add<engine::Canvas>();
    canvas.SetSortingOrder(order);
    return canvas;
}

}  // namespace

void GameUIMgr::OnCreated() {
    cameraScaleCmp_ = &FindOrCreateCanvas("CanvasRoot", 0);
    uiRootNode_ = &cameraScaleCmp_->Object();
    uiOverlayNode_ = &FindOrCreateCanvas("CanvasOverlay", OverlayOrder).Object();
    uiMapNode_ = &FindOrCreate("MapRoot");
}

void GameUIMgr::ShowPanel(const std::string& panel, std::shared_ptr<PanelParam> uiParams) {
    StartRoutine(ShowPanelCoroutine(panel, std::move(uiParams)));
}

engine::Routine GameUIMgr::ShowPanelCoroutine(std::string panel, std::shared_ptr<PanelParam> uiParams) {
    if (GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsReturningToGameSelection()) co_return;
    engine::LogInfo("ShowPanel :   {0}", panel);

    if (PanelLoadInfo* info = mLoadedPanel.Find(panel); info && info->panelScript) {
        info->opentime = static_cast<int>(engine::Clock::RealTime());
        const engine::Ref<UIPanelBase> script = info->panelScript;
        BuildPanelDepth(script.Get(), info->depth, UIPanelMgr::Instance()->GetPanleModuleData(panel));
        Appear(script->Object(), info->depth, script->Object().IsActiveSelf());
        script->OnShow(uiParams);
        co_return;
    }
    // What somebody else destroyed is loaded anew.
    mLoadedPanel.Remove(panel);
    const int opening = opening_;
    // Nobody waits for a panel that can't be shown.
    auto answer = [this, uiParams, opening] {
        if (uiParams && opening == opening_) uiParams->Complete();
    };
    if (mLoadingPanel.Contains(panel)) {
        co_await engine::NextFrame();
        answer();
        co_return;
    }

    mLoadingPanel[panel] = uiParams;
    const double start = engine::Clock::RealTime();
    const std::string address = TemplateAddress(panel);
    engine::Ref<engine::SceneObject> object;
    if (standIn_) object = standIn_(panel);
    if (!object && LoadsOverFrames(panel)) {
        auto take = [&object](engine::SceneObject* loaded) { object = loaded; };
        co_await ResourceMgr::Instance()->InstantiateAsyncSceneObject(address, take, false);
    } else if (!object) {
        object = ResourceMgr::Instance()->InstantiateSyncSceneObject(address, false);
    }
    if (opening != opening_) {
        if (object) object->Destroy();
        co_return;
    }
    const double seconds = engine::Clock::RealTime() - start;
    if (panel == "UILoading") engine::LogInfo("[LoadingTiming] {0} loaded={1:F3}s", panel, seconds);
    if (panel == "UIWishCardPresentation")
        engine::LogInfo("[CardPresentation] card=Wish, prefab_load_and_instantiate={0:F3}s", seconds);

    if (OnTemplateLoaded(panel, object.Get())) co_return;

    mLoadingPanel.Remove(panel);
    if (object) object->Destroy();
    co_await engine::NextFrame();
    answer();
}

void GameUIMgr::DropOpening() {
    ++opening_;
    mLoadingPanel.clear();
}

// False, with the reason in the log, when the panel can't be shown.
bool GameUIMgr::OnTemplateLoaded(const std::string& panel, engine::SceneObject* object) {
    if (!object) {
        engine::LogError("UI {0} could not be loaded", panel);
        return false;
    }
    if (!uiRootNode_) {
        engine::LogError("[GameUIMgr.ShowPanelCoroutine] the root node is missing");
        return false;
    }
    const PanelModule* module = UIPanelMgr::Instance()->GetPanleModuleData(panel);
    if (!module) {
        engine::LogError("not register UI --> {0}", panel);
        return false;
    }
    object->SetName(panel);
    object->SetParent(uiRootNode_.Get(), false);
    if (engine::Transform& place = object->GetTransform(); place.HasRect()) {
        place.Stretch();
        place.SetLocalRotation({1, 0, 0, 0});
        place.SetLocalScale({1, 1, 1});
        place.SetAnchoredPosition3({0, 0, 0});
    }

    auto* script = object->Get<UIPanelBase>();
    if (!script) script = dynamic_cast<UIPanelBase*>(object->Add(module->component->name));
    if (!script) {
        engine::LogError("UI {0} missing panel script {1}", panel, module->component->name);
        return false;
    }

    const int depth = static_cast<int>(module->depth);
    BuildPanelDepth(script, depth, module);
    const auto uiParams = mLoadingPanel[panel];
    mLoadedPanel[panel] = {script, depth, static_cast<int>(engine::Clock::RealTime())};
    mLoadingPanel.Remove(panel);
    SetLayer(object, "UI");
    Appear(*object, depth, false);
    script->OnShow(uiParams);
    return true;
}

void GameUIMgr::Appear(engine::SceneObject& panel, int depth, bool wasOpen) {
    panel.GetOrAdd<Arrival>().Come(Farewell::MakeWay(panel, depth + BandWidth, wasOpen));
    panel.SetActive(true);
}

engine::Routine GameUIMgr::ShowPanelDelay(std::string panel, float delay,
                                          std::shared_ptr<PanelParam> uiParams) {
    co_await engine::Seconds(delay);
    ShowPanel(panel, uiParams);
}

void GameUIMgr::ClosePanel(const std::string& panelName) {
    engine::LogInfo("ClosePanel :   {0}", panelName);
    const PanelLoadInfo* info = mLoadedPanel.Find(panelName);
    if (!info || !info->panelScript || !info->panelScript->Object().IsActiveSelf()) return;
    const engine::Ref<UIPanelBase> script = info->panelScript;
    mClosedPanelInfos[panelName] = {panelName, static_cast<float>(engine::Clock::RealTime())};
    Farewell::Show(script->Object());
    script->Object().SetActive(false);
    if (script) script->OnClose();
}

void GameUIMgr::RemovePanel(const std::string& panelName, bool force) {
    const PanelLoadInfo* info = mLoadedPanel.Find(panelName);
    if ((!info && !force) || IsUnManaged(panelName)) return;
    // Its callbacks may open the same panel anew: nothing is touched after them.
    if (info && info->panelScript) return RemovePanel(info->panelScript.Get());
    mLoadedPanel.Remove(panelName);
    mClosedPanelInfos.Remove(panelName);
}

void GameUIMgr::RemovePanel(UIPanelBase* panel, bool force) {
    if (!panel) return;
    const std::string name = panel->Object().Name();
    if ((!mLoadedPanel.Contains(name) && !force) || IsUnManaged(name)) return;
    mLoadedPanel.Remove(name);
    mClosedPanelInfos.Remove(name);

    const engine::Ref<UIPanelBase> script = panel;
    if (panel->Object().IsActiveSelf()) {
        panel->Object().SetActive(false);
        panel->OnClose();
    }
    if (script) script->OnRemove();
    if (script) script->Object().Destroy();
}

void GameUIMgr::UnLoadUnActive() {
    std::vector<std::string> names;
    for (auto& [name, info] : mClosedPanelInfos)
        if (!IsActive(name) && !UIPanelMgr::Instance()->IsUnAutoLoad(name)) names.push_back(name);
    for (auto& name : names) RemovePanel(name);
}

void GameUIMgr::UnLoadAll() {
    UnLoadAll({});
    engine::Catalogue::UnloadUnused();
}

void GameUIMgr::UnLoadAll(const std::vector<std::string>& excpts) {
    std::vector<std::string> names;
    for (auto& [name, info] : mLoadedPanel)
        if (std::find(excpts.begin(), excpts.end(), name) == excpts.end()) names.push_back(name);
    for (auto& name : names) RemovePanel(name);
}

bool GameUIMgr::IsUnManaged(const std::string& panel) const {
    return std::find(mUnManagedPanel.begin(), mUnManagedPanel.end(), panel) != mUnManagedPanel.end();
}

bool GameUIMgr::IsActive(const std::string& panel) const {
    const UIPanelBase* script = GetPanel(panel);
    return script && script->IsActiveAndEnabled();
}

bool GameUIMgr::IsLoadingOrActive(const std::string& panel) const {
    return mLoadingPanel.Contains(panel) || IsActive(panel);
}

UIPanelBase* GameUIMgr::GetPanel(const std::string& panel) const {
    const PanelLoadInfo* info = mLoadedPanel.Find(panel);
    return info ? info->panelScript.Get() : nullptr;
}

float GameUIMgr::GetCloseTime(const std::string& panel) const {
    const PanelUnActiveInfo* info = mClosedPanelInfos.Find(panel);
    return info ? info->closeTime : 0;
}

const std::vector<PanelLoadInfo>& GameUIMgr::GetAllActivePanelInfo() {
    mTempPanelLoadInfoList.clear();
    for (auto& [name, info] : mLoadedPanel)
        if (info.panelScript && info.panelScript->Object().IsActiveInHierarchy())
            mTempPanelLoadInfoList.push_back(info);
    return mTempPanelLoadInfoList;
}

const std::vector<UIPanelBase*>& GameUIMgr::GetAllActivePanel() {
    mTempPanelBaseList.clear();
    for (auto& info : GetAllActivePanelInfo()) mTempPanelBaseList.push_back(info.panelScript.Get());
    return mTempPanelBaseList;
}

const std::vector<const PanelModule*>& GameUIMgr::GetAllActivePanelModuleInfos() {
    mTempPanelModuleList.clear();
    for (auto& info : GetAllActivePanelInfo())
        if (auto* module = UIPanelMgr::Instance()->GetPanleModuleData(info.panelScript->Object().Name()))
            mTempPanelModuleList.push_back(module);
    return mTempPanelModuleList;
}

// The panel comes to lie on top of its band; the canvases inside it keep their distance to its own.
void GameUIMgr::BuildPanelDepth(UIPanelBase* panel, int depth, const PanelModule* module) {
    if (!panel || !module || !uiRootNode_) return;
    auto* own = panel->Object().Get<engine::Canvas>();
    if (!own) {
        engine::LogWarning("UI {0} 没有组件 Canvas 将在运行时自动添加", panel->Object().Name());
        own = &panel->Object().Add<engine::Canvas>();
    }
    own->SetOverrideSorting(true);

    int height = 0;
    for (auto* canvas : panel->Object().GetAllInChildren<engine::Canvas>(true))
        height = std::max(height, canvas->SortingOrder() - own->SortingOrder());
    if (TopOffset(depth, panel) + 1 + height >= BandWidth) PackBand(depth, panel);
    MoveCanvases(*panel, depth + TopOffset(depth, panel) + 1);
}

void GameUIMgr::MoveCanvases(UIPanelBase& panel, int order) {
    const int distance = order - panel.Object().Get<engine::Canvas>()->SortingOrder();
    std::vector<std::pair<engine::Canvas*, int>> orders;
    for (auto* canvas : panel.Object().GetAllInChildren<engine::Canvas>(true))
        orders.emplace_back(canvas, canvas->SortingOrder() + distance);
    for (auto& [canvas, newOrder] : orders) canvas->SetSortingOrder(newOrder);
}

// The highest place in a band that is taken by others than the panel; 0 in an empty one.
int GameUIMgr::TopOffset(int depth, const UIPanelBase* except) const {
    int top = 0;
    for (auto* canvas : uiRootNode_->GetAllInChildren<engine::Canvas>())
        if (canvas->SortingOrder() / BandWidth * BandWidth == depth &&
            !canvas->Object().IsBelow(except->Object()))
            top = std::max(top, canvas->SortingOrder() % BandWidth);
    return top;
}

// Closes the gaps that closed panels have left in a band.
void GameUIMgr::PackBand(int depth, const UIPanelBase* except) {
    std::vector<UIPanelBase*> panels;
    for (auto& info : GetAllActivePanelInfo())
        if (info.depth == depth && info.panelScript != except) panels.push_back(info.panelScript.Get());
    auto order = [](UIPanelBase* panel) { return panel->Object().Get<engine::Canvas>()->SortingOrder(); };
    std::sort(panels.begin(), panels.end(), [&](auto* a, auto* b) { return order(a) < order(b); });

    int next = depth + 1;
    for (auto* panel : panels) {
        MoveCanvases(*panel, next);
        for (auto* canvas : panel->Object().GetAllInChildren<engine::Canvas>(true))
            next = std::max(next, canvas->SortingOrder() + 1);
    }
}

void GameUIMgr::OnUpdate() {
    Sweep();
    if (!engine::Input::App().KeyBegan(engine::KeyCode::Escape) ||
        (GameControlMgr::haveInstance() && GameControlMgr::Instance()->IsChargingInputBlocked()))
        return;
    if (auto* panel = PanelForBackKey()) panel->OnBack();
}

// Only what people open or watch for themselves. Everywhere else the key would cut a toll or a reward short.
UIPanelBase* GameUIMgr::PanelForBackKey() const {
    for (const char* panel : {"UIMenu", "UIPlayVideo"})  // from above to below
        if (IsActive(panel)) return GetPanel(panel);
    return nullptr;
}

void GameUIMgr::Sweep() {
    mUnLoadPanelTimeTemp += engine::Clock::Delta();
    if (mUnLoadPanelTimeTemp < mUnLoadPanelTimeInterval) return;
    mUnLoadPanelTimeTemp = 0;

    std::vector<std::string> names;
    for (auto& [name, info] : mClosedPanelInfos)
        if (!IsActive(name) && !UIPanelMgr::Instance()->IsUnAutoLoad(name) &&
            engine::Clock::RealTime() - info.closeTime > mUnLoadPanelTimeInterval)
            names.push_back(name);
    for (auto& name : names) RemovePanel(name);
}

void GameUIMgr::SetLayer(engine::SceneObject* go, int layer, int exceptionLayer) {
    if (!go || layer < 0) return;
    go->Visit(true, [&](engine::SceneObject& object) {
        if (exceptionLayer == -1 || object.Layer() != exceptionLayer) object.SetLayer(layer);
        return true;
    });
}

void GameUIMgr::SetLayer(engine::SceneObject* go, std::string_view layer, std::string_view excptionLayer) {
    SetLayer(go, LayerNumber(layer), LayerNumber(excptionLayer));
}

// Canvases fit the screen by themselves: what remains is to tell what they have to work with.
void GameUIMgr::AdjustUICamera() {
    auto canvases = engine::Scene::App().FindComponents<engine::Canvas>(true);
    const auto scalers =
        std::count_if(canvases.begin(), canvases.end(), [](auto* canvas) { return canvas->IsRoot(); });
    const engine::Vector2 size = engine::Screen::App().Size();
    engine::LogInfo(
        "[{0}] Device resolution: {1}x{2}, aspect: {3:F3}, UI reference: {4}x{5}, canvas scalers: {6}", TAG,
        static_cast<int>(size.x), static_cast<int>(size.y), size.y < 1 ? 0 : size.x / size.y,
        static_cast<int>(UIReferenceResolution.x), static_cast<int>(UIReferenceResolution.y), scalers);
}

engine::Routine GameUIMgr::PrewarmCardPresentations() {
    co_await UICardSpinePresentation::Prewarm(&Object(), &cardPresentationCache);
}

}  // namespace Zantor
