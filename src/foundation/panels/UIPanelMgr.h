// The registry of the panels, and the openers that spare the game from building parameter objects by hand.
//
//     UIPanelMgr::ShowRewardPanle(rewards, [] { GameControlMgr::Instance()->NextPlayer(); });
//
// A panel's class is found by its name: ZANTOR_CLASS(UIBuyPlot, "UIBuyPlot") stands in its source file.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "foundation/panels/PanelParam.h"
#include "foundation/SingletonMono.h"
#include "ui/widgets/RoleSpineAnimation.h"

namespace engine {
class VideoClip;
}

namespace Zantor {

enum class BaoZhaCause;
struct CardItem;
struct GuideItem;
struct PassExpenseData;
struct PlayerData;
struct RandomEvent;
struct RewardData;
struct UIAddCardAnimParam;
struct UIBombAnimParam;
struct UIDanDanYaExplodeParam;
struct UIGiveMoneyParam;
struct UIPlotChangeParam;
struct UISelectRoleParam;
struct UISpecialExpenseParam;
struct UIWinParam;
struct UseCardParam;
class UIGameLauncher;

// The lowest drawing order of each band.
enum class PanelDepth {
    Depth_1 = 5000,
    Depth_2 = 6000,
    Depth_3 = 7000,
    Depth_4 = 8000,
    Depth_5 = 9000,
    Depth_6 = 10000,
    Depth_7 = 11000,
    Depth_8 = 12000,
    Depth_9 = 13000,
    Loading = 20000,
    ChooseSaveData = 21000,
    UpdateApp = 22000,
    ErrorTips = 23000
};

struct PanelModule {
    std::string panelName;
    PanelDepth depth = PanelDepth::Depth_1;
    const engine::ClassInfo* component = nullptr;
};

class UIPanelMgr : public SingletonMono<UIPanelMgr> {
public:
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;

    // The first record of a name stays.
    void RegisterPanel(const std::string& uiname, PanelModule data);
    template <class Panel>
    void RegisterPanel(PanelDepth depth) {
        const engine::ClassInfo& type = engine::ClassOf<Panel>();
        RegisterPanel(type.name, {type.name, depth, &type});
    }
    const PanelModule* GetPanleModuleData(const std::string& panelName) const;
    const engine::OrderedMap<std::string, PanelModule>& Panels() const { return mPanelScripts; }
    bool IsUnAutoLoad(const std::string& panel) const;  // never swept away

    static bool IsChargeTips();

    static void ShowGuide(const GuideItem* guideItem, Action onClose = nullptr);
    static void ShowUseCardAnim2Panel(const std::string& animName, Action onClose = nullptr,
                                      Player playerData = nullptr,
                                      RoleSpineAnimation roleAnim = RoleSpineAnimation::None,
                                      engine::Vector2 pos = {0, 0});
    static void ShowUseCardAnimPanel(const std::string& animName, const std::string& animName2 = "",
                                     Action onClose = nullptr, Players playerData = {});
    static void ShowBombCardAnimPanel(const std::string& animName, const std::string& animName2 = "",
                                      Action onClose = nullptr, bool anim2Loop = false);
    static void ShowPrisonAnimPanel(Player playerData, bool isEnterPrison, Action onClose = nullptr);
    static void ShowBombTransferAnim(std::shared_ptr<UIBombAnimParam> param);
    static void ShowPlayVideoPanel(Action onClose = nullptr);
    static void ShowPlayVideoPanel(std::shared_ptr<engine::VideoClip> videoClip, Action onClose,
                                   bool loop = false, bool closeOnFinished = true,
                                   Action onReadyToShow = nullptr);
    static void ShowPlayVideoPanel(const std::string& videoUrl, Action onClose, bool loop = false,
                                   bool closeOnFinished = true, Action onReadyToShow = nullptr);
    static void ShowUseCardPanle(std::shared_ptr<UseCardParam> param);
    static void ShowPlotsChangePanel(std::shared_ptr<UIPlotChangeParam> param);
    static void ShowDanDanYaExplodePanel(std::shared_ptr<UIDanDanYaExplodeParam> param);
    static void ShowSelectRolePanel(std::shared_ptr<UISelectRoleParam> param);
    static void ShowGiveMoneyPanle(std::shared_ptr<UIGiveMoneyParam> param);
    static void ShowPassExpensePanle(std::shared_ptr<PassExpenseData> param);
    static void ShowSpecialExpensePanel(std::shared_ptr<UISpecialExpenseParam> param);
    static void ShowLosePanel(std::vector<RewardData> loseDatas, Action onClose);
    static void ShowRewardPanle(std::vector<RewardData> rewardDatas, Action onClose,
                                float displayDurationSeconds = -1, const std::string& title = "");
    static void ShowAllBadTipsPanel(const std::string& tips, Action onClose, bool isBad = true);
    static void ShowBadTipsPanel(const std::string& tips, Player playerData, Action onClose);
    static void ShowGoodTipsPanle(const std::string& tips, Player playerData, Action onClose);
    static void ShowWinPanel(std::shared_ptr<UIWinParam> param);
    static void ShowEventGeneratePanel();

    // Goes on at once when nobody was hit.
    static void ShowBaoZhaPanel(const std::string& tips, Players damages, Players baohuzhaos, Action onClose,
                                BaoZhaCause cause = {});
    // Plays it on the main screen. When that can't, the callbacks run at once.
    static void ShowCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId);
    static void ShowSettingPanel(bool show);
    static void RefreshMainUI();
    static void AnnounceTurn();  // unless it has been already: what has hidden the main screen is gone
    static void ShowErrorTips(const std::string& tips, bool isHide = false, bool isExit = false);
    static void ShowDisconnectBLE(const std::string& tips, bool isHide = false, bool isExit = false);

    // Told to the launcher screen while there is one.
    static UIGameLauncher* GetGameLauncherPanel();
    static void ShowGameLauncherUpdateError(const std::string& errorMsg);
    static void ShowGameLauncherProgress(float progress, const std::string& progressText);

    // For developers: the current player meets this event now. When it can't be, the error says why.
    static bool TryTriggerTestEvent(int eventId, std::string& error);

    void OnCreated() override { RegisterAllPanels(); }

private:
    void RegisterAllPanels();

    engine::OrderedMap<std::string, PanelModule> mPanelScripts;
    std::vector<std::string> mUnAutoLoadPanel;
    const RandomEvent* pendingTestEvent = nullptr;

public:
    // --- Uncalled: nothing in the game calls these.
    static bool IsSingleDiceJudge() { return false; }
    static bool SpecialPlotPanle();
    static void ShowPlotAnimPanel(const std::string& animName, Action onClose = nullptr);
    static void ShowPlotLevelAnimPanel(const std::string& animName, Action onClose = nullptr);
    static void ShowYunShiAnimPanel(Action onClose = nullptr);
    static void ShowAddCardAnimPanel(const CardItem* cardItem, Action onClose = nullptr);
    // Offers the current player a card; goes on at once when the shop has none.
    static void ShowBuyCardPanel(Action onClose);
    static void ShowGameLauncherFirmwareError(const std::string& message);
    static void ShowGameLauncherFirmwareOffer(const std::string& message, Action onStart);
    static void ShowGameLauncherFirmwareProgress(float progress, const std::string& message);
};

}  // namespace Zantor
