#include "foundation/panels/UIPanelMgr.h"

#include <algorithm>
#include <initializer_list>

#include "devices/UIDisconnectBLEParam.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/cards/UIBaoZhaParam.h"
#include "ui/panels/cards/UIBombAnimParam.h"
#include "ui/panels/cards/UIBombUseAnimParam.h"
#include "ui/panels/cards/UIBuyCardParam.h"
#include "ui/panels/cards/UIDanDanYaExplodeParam.h"
#include "ui/panels/cards/UISelectRoleParam.h"
#include "ui/panels/cards/UIUseCardAnimParam.h"
#include "ui/panels/cards/UIUseCardAnimParam2.h"
#include "ui/panels/cards/UIYunShiAnimParam.h"
#include "ui/panels/cards/UseCardParam.h"
#include "ui/panels/events/UIEventGenerateParam.h"
#include "ui/panels/events/UIPrisonAnimParam.h"
#include "ui/panels/events/UIWinParam.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/property/UIAllTipsParam.h"
#include "ui/panels/property/UIGiveMoneyParam.h"
#include "ui/panels/property/UIPlotAnimParam.h"
#include "ui/panels/property/UIPlotChangeParam.h"
#include "ui/panels/property/UIReardParam.h"
#include "ui/panels/property/UISpecialExpenseParam.h"
#include "ui/panels/property/UITipsParam.h"
#include "ui/panels/setup/UIErrorTips.h"
#include "ui/panels/setup/UIGameLauncher.h"
#include "ui/panels/setup/UIGuideParam.h"
#include "ui/panels/setup/UIPlayVideoParam.h"
#include "ui/panels/setup/UISetting.h"

namespace Zantor {
namespace {

struct Band {
    PanelDepth depth;
    std::initializer_list<const char*> panels;
};

const Band Bands[] = {
    {PanelDepth::ErrorTips, {"UIErrorTips", "UIDisconnectBLE"}},
    {PanelDepth::UpdateApp, {"UIGameLauncher"}},
    {PanelDepth::Loading, {"UILoading", "UIBadTips", "UIGoodTips", "UIAllBadTips", "UIPriceUp"}},
    {PanelDepth::Depth_9, {"UISetting", "UIMenu"}},
    {PanelDepth::Depth_8, {"UIEnterRoundTips", "UIAddCardAnim", "UIPlayVideo"}},
    {PanelDepth::Depth_7, {"UIGuide"}},
    {PanelDepth::Depth_6,
     {"UIPassiveActive", "UIDiceChargeTips", "UIPieceChargeTips", "UISelectGame", "UIRoleSkill",
      "UISwipeCardTips"}},
    {PanelDepth::Depth_1,
     {"UIFirewareUpdate",
      "UIAssetAllocation",
      "UIBaoHuZhao",
      "UIBaoZha",
      "UIBaoZang",
      "UICardSpinePresentation",
      "UIBaoFeng",
      "UIFateCoin",
      "UICompass",
      "UIMagic",
      "UIDog",
      "UILongJuanFeng",
      "UIDanGong",
      "UIDanDanYaExplode",
      "UIBuyPlot",
      "UIBuySpecialPlot",
      "UIUpSpecailPlot",
      "UICardShop",
      "UIChangeWuGui",
      "UICommonMessage",
      "UIMsg",
      "UISelectPlot",
      "UIMainUI",
      "UIEventGenerate",
      "UIGoBroke",
      "UILuZhang",
      "UIPassExpense",
      "UISpecialExpense",
      "UIPassStart",
      "UIPlaceStart",
      "UISelectRobot",
      "UIGuideSwitch",
      "UIPlotDown",
      "UISelectGamesave",
      "UIBindRole",
      "UIBindPiece",
      "UISelectRole",
      "UIWin",
      "UIPlayAgain",
      "UIExchangeCard",
      "UIUseCard",
      "UIZhaDan",
      "UISelectPlotTransmit",
      "UIPlotChange",
      "UIGiveCard",
      "UICollectCard",
      "UICollectMoney",
      "UISelectCard",
      "UIReward",
      "UIBindDice",
      "UILuckyWheel",
      "UIGiveMoney",
      "UIQiangMaiPlot",
      "UIQiangMaiAnim",
      "UIAssetRank",
      "UIInvestSettment",
      "UIDaoDanAnim",
      "UIBombAnim",
      "UIBombUseAnim",
      "UIUseCardAnim",
      "UIUseCardAnim2",
      "UIYunShiAnim",
      "UITouZhiZhaDan",
      "UIPlotAnim",
      "UIPrisonAnim",
      "UIChongFeng",
      "UIBuyCard",
      "UILoseCard",
      "UIPrison",
      "UISelectDiceCount"}},
};

void Show(const std::string& panel, std::shared_ptr<PanelParam> param) {
    GameUIMgr::Instance()->ShowPanel(panel, std::move(param));
}

// The panel as its class, opened first when it is not open.
template <class Panel>
Panel* Opened() {
    auto& panels = *GameUIMgr::Instance();
    const std::string& panel = engine::ClassOf<Panel>().name;
    if (!panels.IsActive(panel)) panels.ShowPanel(panel);
    return panels.GetPanel<Panel>();
}

}  // namespace

void UIPanelMgr::RegisterAllPanels() {
    for (const Band& band : Bands)
        for (const char* name : band.panels) RegisterPanel(name, {name, band.depth, engine::FindClass(name)});
    // The wish card's presentation is the same panel on a template of its own.
    RegisterPanel("UIWishCardPresentation", {"UIWishCardPresentation", PanelDepth::Depth_1,
                                             engine::FindClass("UICardSpinePresentation")});
}

void UIPanelMgr::RegisterPanel(const std::string& uiname, PanelModule data) {
    if (mPanelScripts.Contains(uiname))
        engine::LogWarning("{0} has registered!", uiname);
    else
        mPanelScripts[uiname] = std::move(data);
}

const PanelModule* UIPanelMgr::GetPanleModuleData(const std::string& panelName) const {
    return mPanelScripts.Find(panelName);
}

bool UIPanelMgr::IsUnAutoLoad(const std::string& panel) const {
    return std::find(mUnAutoLoadPanel.begin(), mUnAutoLoadPanel.end(), panel) != mUnAutoLoadPanel.end();
}

bool UIPanelMgr::IsChargeTips() {
    auto& panels = *GameUIMgr::Instance();
    return panels.IsLoadingOrActive("UIDiceChargeTips") || panels.IsLoadingOrActive("UIPieceChargeTips");
}

void UIPanelMgr::ShowGuide(const GuideItem* guideItem, Action onClose) {
    auto param = std::make_shared<UIGuideParam>();
    param->config = guideItem;
    param->onClose = std::move(onClose);
    Show("UIGuide", param);
}

void UIPanelMgr::ShowUseCardAnim2Panel(const std::string& animName, Action onClose, Player playerData,
                                       RoleSpineAnimation roleAnim, engine::Vector2 pos) {
    auto param = std::make_shared<UIUseCardAnimParam2>();
    param->animName = animName;
    param->onClose = std::move(onClose);
    param->Player = std::move(playerData);
    param->roleSpineAnim = roleAnim;
    param->rolePos = pos;
    Show("UIUseCardAnim2", param);
}

void UIPanelMgr::ShowUseCardAnimPanel(const std::string& animName, const std::string& animName2,
                                      Action onClose, Players playerData) {
    auto param = std::make_shared<UIUseCardAnimParam>();
    param->animName = animName;
    param->animName2 = animName2;
    param->onClose = std::move(onClose);
    param->Players = std::move(playerData);
    Show("UIUseCardAnim", param);
}

void UIPanelMgr::ShowBombCardAnimPanel(const std::string& animName, const std::string& animName2,
                                       Action onClose, bool anim2Loop) {
    auto param = std::make_shared<UIBombUseAnimParam>();
    param->animName = animName;
    param->animName2 = animName2;
    param->anim2Loop = anim2Loop;
    param->onClose = std::move(onClose);
    Show("UIBombUseAnim", param);
}

void UIPanelMgr::ShowPrisonAnimPanel(Player playerData, bool isEnterPrison, Action onClose) {
    auto param = std::make_shared<UIPrisonAnimParam>();
    param->Player = std::move(playerData);
    param->EnterOrOut = isEnterPrison ? 0 : 1;
    param->onClose = std::move(onClose);
    Show("UIPrisonAnim", param);
}

void UIPanelMgr::ShowBombTransferAnim(std::shared_ptr<UIBombAnimParam> param) {
    Show("UIBombAnim", std::move(param));
}

void UIPanelMgr::ShowPlayVideoPanel(Action onClose) {
    ShowPlayVideoPanel(std::shared_ptr<engine::VideoClip>(), std::move(onClose));
}

void UIPanelMgr::ShowPlayVideoPanel(std::shared_ptr<engine::VideoClip> videoClip, Action onClose, bool loop,
                                    bool closeOnFinished, Action onReadyToShow) {
    auto param = std::make_shared<UIPlayVideoParam>();
    param->videoClip = std::move(videoClip);
    param->onClose = std::move(onClose);
    param->loop = loop;
    param->closeOnFinished = closeOnFinished;
    param->onReadyToShow = std::move(onReadyToShow);
    Show("UIPlayVideo", param);
}

void UIPanelMgr::ShowPlayVideoPanel(const std::string& videoUrl, Action onClose, bool loop,
                                    bool closeOnFinished, Action onReadyToShow) {
    auto param = std::make_shared<UIPlayVideoParam>();
    param->videoUrl = videoUrl;
    param->onClose = std::move(onClose);
    param->loop = loop;
    param->closeOnFinished = closeOnFinished;
    param->onReadyToShow = std::move(onReadyToShow);
    Show("UIPlayVideo", param);
}

void UIPanelMgr::ShowUseCardPanle(std::shared_ptr<UseCardParam> param) {
    Show("UIUseCard", std::move(param));
}

void UIPanelMgr::ShowPlotsChangePanel(std::shared_ptr<UIPlotChangeParam> param) {
    Show("UIPlotChange", std::move(param));
}

void UIPanelMgr::ShowDanDanYaExplodePanel(std::shared_ptr<UIDanDanYaExplodeParam> param) {
    Show("UIDanDanYaExplode", std::move(param));
}

void UIPanelMgr::ShowSelectRolePanel(std::shared_ptr<UISelectRoleParam> param) {
    Show("UISelectRole", std::move(param));
}

void UIPanelMgr::ShowGiveMoneyPanle(std::shared_ptr<UIGiveMoneyParam> param) {
    Show("UIGiveMoney", std::move(param));
}

void UIPanelMgr::ShowPassExpensePanle(std::shared_ptr<PassExpenseData> param) {
    Show("UIPassExpense", std::move(param));
}

void UIPanelMgr::ShowSpecialExpensePanel(std::shared_ptr<UISpecialExpenseParam> param) {
    Show("UISpecialExpense", std::move(param));
}

void UIPanelMgr::ShowLosePanel(std::vector<RewardData> loseDatas, Action onClose) {
    auto param = std::make_shared<UIReardParam>();
    param->rewardDatas = std::move(loseDatas);
    param->onClose = std::move(onClose);
    Show("UILoseCard", param);
}

void UIPanelMgr::ShowRewardPanle(std::vector<RewardData> rewardDatas, Action onClose,
                                 float displayDurationSeconds, const std::string& title) {
    auto param = std::make_shared<UIReardParam>();
    param->rewardDatas = std::move(rewardDatas);
    param->onClose = std::move(onClose);
    param->displayDurationSeconds = displayDurationSeconds;
    param->title = title;
    Show("UIReward", param);
}

void UIPanelMgr::ShowAllBadTipsPanel(const std::string& tips, Action onClose, bool isBad) {
    auto param = std::make_shared<UIAllTipsParam>();
    param->tips = tips;
    param->onClose = std::move(onClose);
    param->isBad = isBad;
    Show("UIAllBadTips", param);
}

namespace {

void ShowTips(const std::string& panel, const std::string& tips, std::shared_ptr<PlayerData> playerData,
              Action onClose) {
    auto param = std::make_shared<UITipsParam>();
    param->tips = tips;
    param->playerData = std::move(playerData);
    param->onClose = std::move(onClose);
    Show(panel, param);
}

}  // namespace

void UIPanelMgr::ShowBadTipsPanel(const std::string& tips, Player playerData, Action onClose) {
    ShowTips("UIBadTips", tips, std::move(playerData), std::move(onClose));
}

void UIPanelMgr::ShowGoodTipsPanle(const std::string& tips, Player playerData, Action onClose) {
    ShowTips("UIGoodTips", tips, std::move(playerData), std::move(onClose));
}

void UIPanelMgr::ShowWinPanel(std::shared_ptr<UIWinParam> param) {
    Show("UIWin", std::move(param));
}

void UIPanelMgr::ShowEventGeneratePanel() {
    auto param = std::make_shared<UIEventGenerateParam>();
    param->randomEvent = std::exchange(Instance()->pendingTestEvent, nullptr);
    Show("UIEventGenerate", param);
}

void UIPanelMgr::ShowBaoZhaPanel(const std::string& tips, Players damages, Players baohuzhaos, Action onClose,
                                 BaoZhaCause cause) {
    if (damages.empty() && baohuzhaos.empty()) {
        if (onClose) onClose();
        return;
    }
    auto param = std::make_shared<UIBaoZhaParam>();
    param->tips = tips;
    param->damagePlayers = std::move(damages);
    param->baohuzhaoPlayers = std::move(baohuzhaos);
    param->cause = cause;
    param->onClose = std::move(onClose);
    Show("UIBaoZha", param);
}

void UIPanelMgr::ShowCardGain(const std::shared_ptr<UIAddCardAnimParam>& param, int roleId) {
    auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
    if (screen && screen->TryPlayCardGain(param, roleId)) return;
    if (param) param->Complete();
}

void UIPanelMgr::ShowSettingPanel(bool show) {
    auto* panel = Opened<UISetting>();
    if (!panel) return;
    if (show)
        panel->Show();
    else
        panel->Hide();
}

void UIPanelMgr::RefreshMainUI() {
    if (auto* panel = Opened<UIMainUI>()) panel->Refresh();
}

void UIPanelMgr::AnnounceTurn() {
    if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>()) screen->TryShowEnterRoundTips();
}

void UIPanelMgr::ShowErrorTips(const std::string& tips, bool isHide, bool isExit) {
    if (isHide)
        GameUIMgr::Instance()->ClosePanel("UIErrorTips");
    else if (auto* panel = Opened<UIErrorTips>())
        panel->ShowErrorTips(tips, isExit);
}

void UIPanelMgr::ShowDisconnectBLE(const std::string& tips, bool isHide, bool isExit) {
    if (isHide) {
        GameUIMgr::Instance()->ClosePanel("UIDisconnectBLE");
        return AnnounceTurn();
    }
    GameUIMgr::Instance()->ClosePanel("UIErrorTips");
    auto param = std::make_shared<UIDisconnectBLEParam>();
    param->Tips = tips;
    param->IsExit = isExit;
    Show("UIDisconnectBLE", param);
}

UIGameLauncher* UIPanelMgr::GetGameLauncherPanel() {
    return GameUIMgr::Instance()->GetPanel<UIGameLauncher>();
}

void UIPanelMgr::ShowGameLauncherUpdateError(const std::string& errorMsg) {
    if (auto* launcher = GetGameLauncherPanel()) launcher->UpdateError(errorMsg);
}

void UIPanelMgr::ShowGameLauncherProgress(float progress, const std::string& progressText) {
    if (auto* launcher = GetGameLauncherPanel()) launcher->UpdateAppProgress(progress, progressText);
}

// --- Uncalled

bool UIPanelMgr::SpecialPlotPanle() {
    auto& panels = *GameUIMgr::Instance();
    return panels.IsActive("UIHotel") || panels.IsActive("UIReturnStation") ||
           panels.IsActive("UIShoppingPlaza") || panels.IsActive("UIPropFactory");
}

void UIPanelMgr::ShowPlotAnimPanel(const std::string& animName, Action onClose) {
    auto param = std::make_shared<UIPlotAnimParam>();
    param->animName = animName;
    param->onClose = std::move(onClose);
    Show("UIPlotAnim", param);
}

void UIPanelMgr::ShowPlotLevelAnimPanel(const std::string& animName, Action onClose) {
    ShowPlotAnimPanel(animName, std::move(onClose));
}

void UIPanelMgr::ShowYunShiAnimPanel(Action onClose) {
    auto param = std::make_shared<UIYunShiAnimParam>();
    param->onClose = std::move(onClose);
    Show("UIYunShiAnim", param);
}

void UIPanelMgr::ShowBuyCardPanel(Action onClose) {
    const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::CardShop,
                                                               GameControlMgr::Instance()->CurPlayerData());
    if (!card) {
        engine::LogWarning("[ShowBuyCardPanel] CardShop 卡池为空，跳过购买");
        if (onClose) onClose();
        return;
    }
    auto param = std::make_shared<UIBuyCardParam>();
    param->cardItem = card;
    param->onClose = std::move(onClose);
    Show("UIBuyCard", param);
}

void UIPanelMgr::ShowAddCardAnimPanel(const CardItem* cardItem, Action onClose) {
    auto param = std::make_shared<UIAddCardAnimParam>();
    param->cardItem = cardItem;
    param->onClose = std::move(onClose);
    auto player = GameControlMgr::Instance()->CurPlayerData();
    ShowCardGain(param, player ? player->roleId : -1);
}

void UIPanelMgr::ShowGameLauncherFirmwareError(const std::string& message) {
    if (auto* launcher = GetGameLauncherPanel()) launcher->ShowFirmwareCompatibilityError(message);
}

void UIPanelMgr::ShowGameLauncherFirmwareOffer(const std::string& message, Action onStart) {
    if (auto* launcher = GetGameLauncherPanel())
        launcher->ShowFirmwareUpgradeOffer(message, std::move(onStart));
}

void UIPanelMgr::ShowGameLauncherFirmwareProgress(float progress, const std::string& message) {
    if (auto* launcher = GetGameLauncherPanel()) launcher->ShowFirmwareUpgradeProgress(progress, message);
}

}  // namespace Zantor
