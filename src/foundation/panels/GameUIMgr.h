// Opens, closes and destroys the panels, by name and with one parameter object.
//
//     auto param = std::make_shared<UIBuyPlotParam>();
//     param->plotData = plot;
//     param->onClose = [] { GameControlMgr::Instance()->NextPlayer(); };
//     GameUIMgr::Instance()->ShowPanel("UIBuyPlot", param);
//
// When ShowPanel returns, the panel is open and its OnShow has run; only "UIGameLauncher",
// "UICardSpinePresentation" and "UIWishCardPresentation" load over several frames. A closed panel is only
// hidden: it is shown again at once, and destroyed by a sweep when it stayed closed for more than ten
// seconds.
//
// Panels are drawn in bands, each above the one before; within a band, the panel shown last is on top.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/core/OrderedMap.h"
#include "foundation/panels/PanelParam.h"
#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace engine {
class Canvas;
class SkeletonData;
}  // namespace engine

namespace Zantor {

class UIPanelBase;
struct PanelModule;

struct PanelLoadInfo {
    engine::Ref<UIPanelBase> panelScript;
    int depth = 0;
    int opentime = 0;  // whole seconds of real time at the last showing
};

struct PanelUnActiveInfo {
    std::string uiName;
    float closeTime = 0;  // seconds of real time
};

using CardPresentationCache = std::map<CardType, std::shared_ptr<engine::SkeletonData>>;

class GameUIMgr : public SingletonMono<GameUIMgr> {
public:
    static constexpr const char* TAG = "GameUIMgr";
    static constexpr engine::Vector2 UIReferenceResolution{1920, 1080};
    static constexpr float mUnLoadPanelTimeInterval = 10;
    // For tests and tools: makes what stands in a panel's place, or none for the panel itself.
    using StandIn = std::function<engine::SceneObject*(const std::string& panel)>;
    static void SetStandIn(StandIn standIn) { standIn_ = std::move(standIn); }
    static std::string TemplateAddress(const std::string& panel) {
        return "Assets/Prefabs/Panels/" + panel + ".prefab";
    }

    // Nothing is shown, and nobody is answered, while the game returns to the selection.
    void ShowPanel(const std::string& panel, std::shared_ptr<PanelParam> uiParams = nullptr);
    engine::Routine ShowPanelCoroutine(std::string panel, std::shared_ptr<PanelParam> uiParams);
    engine::Routine ShowPanelDelay(std::string panel, float delay,
                                   std::shared_ptr<PanelParam> uiParams = nullptr);
    void ClosePanel(const std::string& panelName);
    // What is still loading will not open, and its opener hears nothing: the game that wanted it is over.
    void DropOpening();

    void RemovePanel(const std::string& panelName, bool force = false);
    void RemovePanel(UIPanelBase* panel, bool force = false);
    void UnLoadUnActive();
    void UnLoadAll();
    void UnLoadAll(const std::vector<std::string>& excpts);
    void RegisterUnManagedPanel(const std::string& panelName) { mUnManagedPanel.push_back(panelName); }

    bool IsActive(const std::string& panel) const;
    bool IsLoadingOrActive(const std::string& panel) const;
    UIPanelBase* GetPanel(const std::string& panel) const;  // open or closed; none when it is not loaded
    // Also none when something else stands in its place.
    template <class Panel>
    Panel* GetPanel() const {
        return dynamic_cast<Panel*>(GetPanel(engine::ClassOf<Panel>().name));
    }
    float GetCloseTime(const std::string& panel) const;
    bool HasOpenedAnyUI() const { return PanelForBackKey(); }  // of those that the back key reaches

    // The open panels, in the order in which they were loaded. The next call refills the same list.
    const std::vector<PanelLoadInfo>& GetAllActivePanelInfo();
    const std::vector<UIPanelBase*>& GetAllActivePanel();
    const std::vector<const PanelModule*>& GetAllActivePanelModuleInfos();

    void BuildPanelDepth(UIPanelBase* panel, int depth, const PanelModule* module);
    // With everything below, except what is on the other layer.
    static void SetLayer(engine::SceneObject* go, int layer, int exceptionLayer = -1);
    static void SetLayer(engine::SceneObject* go, std::string_view layer,
                         std::string_view excptionLayer = {});
    void AdjustUICamera();

    engine::Routine PrewarmCardPresentations();
    CardPresentationCache cardPresentationCache;

    engine::SceneObject* UIRootNode() const { return uiRootNode_.Get(); }
    engine::SceneObject* UIOverlayNode() const { return uiOverlayNode_.Get(); }
    engine::SceneObject* UIMapNode() const { return uiMapNode_.Get(); }
    engine::Canvas* CameraScaleCmp() const { return cameraScaleCmp_.Get(); }

    void OnCreated() override;
    void OnUpdate() override;

private:
    static inline StandIn standIn_;

    UIPanelBase* PanelForBackKey() const;
    void Sweep();
    bool OnTemplateLoaded(const std::string& panel, engine::SceneObject* object);
    static void Appear(engine::SceneObject& panel, int depth, bool wasOpen);
    bool IsUnManaged(const std::string& panel) const;
    static void MoveCanvases(UIPanelBase& panel, int order);
    int TopOffset(int depth, const UIPanelBase* except) const;
    void PackBand(int depth, const UIPanelBase* except);

    engine::OrderedMap<std::string, PanelLoadInfo> mLoadedPanel;  // open and closed ones
    engine::OrderedMap<std::string, std::shared_ptr<PanelParam>> mLoadingPanel;
    engine::OrderedMap<std::string, PanelUnActiveInfo> mClosedPanelInfos;
    int opening_ = 0;                          // rises when those that are loading are dropped
    std::vector<std::string> mUnManagedPanel;  // never destroyed
    float mUnLoadPanelTimeTemp = 0;            // game time since the last sweep

    std::vector<PanelLoadInfo> mTempPanelLoadInfoList;
    std::vector<UIPanelBase*> mTempPanelBaseList;
    std::vector<const PanelModule*> mTempPanelModuleList;

    engine::Ref<engine::SceneObject> uiRootNode_, uiOverlayNode_, uiMapNode_;
    engine::Ref<engine::Canvas> cameraScaleCmp_;
};

}  // namespace Zantor
