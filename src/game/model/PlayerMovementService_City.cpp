// Squares that can be owned: buy, raise, or pay the owner for all that he holds of the street.
#include <numeric>

#include "engine/core/Log.h"
#include "engine/core/Rounding.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Cards.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/property/UIBuyPlotParam.h"

namespace Zantor {
namespace {

void GoToNextPlayer() {
    GameControlMgr::Instance()->NextPlayer();
}

}  // namespace

bool PlayerMovementService::IsOwnerRentExemptPlot(const std::shared_ptr<PlotData>& plot) {
    return plot && plot->CanUpOrDownType();
}

bool PlayerMovementService::IsOwnerUnableToCollectRent(const std::shared_ptr<PlayerData>& owner) {
    return owner && (owner->needStayPrisonRound >= 1 || owner->TotalRestRound(false) > 0);
}

bool PlayerMovementService::TryHandleOwnerCannotCollectRent(const std::shared_ptr<PlotData>& plot) {
    if (!IsOwnerRentExemptPlot(plot) || plot->owner == 0 || plot->owner == _player->roleId) return false;
    const auto owner = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(plot->owner);
    if (!IsOwnerUnableToCollectRent(owner)) return false;
    const RoleItem* role = owner->RoleConfig();
    const std::string name =
        role ? role->LocalizedName() : Localization::GetText("PlayerMovementService.text04", owner->roleId);
    const std::string reason = Localization::GetText(
        owner->needStayPrisonRound > 0 ? "PlayerMovementService.text05" : "PlayerMovementService.text06");
    const bool city = plot->Config()->type == PlotType::City;
    UIPanelMgr::ShowGoodTipsPanle(Localization::GetText("PlayerMovementService.text07", name, reason),
                                  _player, [this, city] {
                                      if (city)
                                          ContinueAfterCityRent();
                                      else
                                          GoToNextPlayer();
                                  });
    return true;
}

void PlayerMovementService::ReachCity() {
    const auto plot = CurrentPlot();
    if (IsSpecialStreetPlot(plot)) {
        ReachSpecialStreet();
        return;
    }
    if (IsCanBuyOrUpgrade()) return;

    auto goOn = [this] { ContinueAfterCityRent(); };
    const auto owner = GameControlMgr::Instance()->PlayerMgr().GetPlayerDataByRoleId(plot ? plot->owner : 0);
    if (owner && owner->chaFengRound > 0) {
        UIPanelMgr::ShowUseCardAnim2Panel("block", goOn, owner, RoleSpineAnimation::Sad, {0, -215});
        CoroutineCaller::Instance()->Call(LedSequenceRunner::ChaFengTrigger(plot->id));
        return;
    }
    if (!owner || (owner->ownPlotStopRentRound <= 0 && !IsOwnerUnableToCollectRent(owner))) {
        if (!plot || plot->xieYeRound < 1) {
            const int country = plot && plot->Config() ? plot->Config()->contry : 0;
            ShowPassExpense(owner, GetRentPlotsForOwner(owner, country), goOn, false);
            return;
        }
        CoroutineCaller::Instance()->Call(LedSequenceRunner::XieYeTrigger(plot->id));
    }
    UIPanelMgr::ShowUseCardAnim2Panel("close", goOn);
}

void PlayerMovementService::ReachOwnable(PlayGameProcedure tollState) {
    if (IsSpecialStreetPlot(CurrentPlot()))
        ReachSpecialStreet();
    else if (!IsCanBuyOrUpgrade())
        GameControlMgr::Instance()->ChangeGameState(tollState);
}

void PlayerMovementService::ReachShoppingPlaza() {
    ReachOwnable(PlayGameProcedure::EnterShoppingPlaza);
}
void PlayerMovementService::ReachHotel() {
    ReachOwnable(PlayGameProcedure::EnterHotel);
}
void PlayerMovementService::ReachReturnStation() {
    ReachOwnable(PlayGameProcedure::EnterReturnStation);
}
void PlayerMovementService::ReachPropFactory() {
    ReachOwnable(PlayGameProcedure::EnterPropFactory);
}

bool PlayerMovementService::IsCanBuyOrUpgrade() {
    const auto plot = CurrentPlot();
    if (!plot || (plot->owner != 0 && plot->owner != _player->roleId)) return false;
    if (plot->owner == 0) {
        GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitBuy);
        OpenBuyPlotPanel();
    } else {
        TryUpgradeCurrentPlotAfterRent(plot);
    }
    return true;
}

void PlayerMovementService::TryUpgradeCurrentPlotAfterRent(const std::shared_ptr<PlotData>& currentPlot) {
    if (currentPlot->level >= PlotData::MaxLevel) {
        ShowMaxLevelPlotReward(currentPlot);
        return;
    }
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitUpgrade);
    OpenBuyPlotPanel();
}

void PlayerMovementService::OpenBuyPlotPanel() {
    ShowBuyPlotPanel(CurrentPlot(), GoToNextPlayer);
}

void PlayerMovementService::ShowBuyPlotPanel(const std::shared_ptr<PlotData>& plot, Action onClose) {
    auto param = std::make_shared<UIBuyPlotParam>();
    param->plotData = plot;
    param->onClose = std::move(onClose);
    GameUIMgr::Instance()->ShowPanel(GetBuyOrUpgradePanelName(plot), param);
}

std::string PlayerMovementService::GetBuyOrUpgradePanelName(const std::shared_ptr<PlotData>& plot) {
    if (!IsSpecialStreetPlot(plot)) return "UIBuyPlot";
    return plot->owner == 0 ? "UIBuySpecialPlot" : "UIUpSpecailPlot";
}

void PlayerMovementService::ShowMaxLevelPlotReward(const std::shared_ptr<PlotData>& plot) {
    ShowPlotMaxLevelRewardThen(plot, GoToNextPlayer);
}

void PlayerMovementService::ShowPlotMaxLevelRewardThen(const std::shared_ptr<PlotData>& plot,
                                                       Action onComplete) {
    const CardItem* card = GameUtil::RandomGetOneCardForPlayer(GetCardType::PlotReward, _player);
    if (!card) {
        engine::LogWarning("[满级地产奖励] 地块{0}没有可发放的奖励卡，请检查地产奖励池配置。", plot->id);
        if (onComplete) onComplete();
        return;
    }
    const RewardData reward = RewardData::GiveCard(_player, card->id);
    GameSaveMgr::TrySaveGameData();
    const PlotItem* config = plot->Config();
    UIPanelMgr::ShowRewardPanle(
        {reward}, std::move(onComplete), -1,
        Localization::GetText("PlayerMovementService.text10", config ? config->LocalizedName() : ""));
}

PlayerMovementService::Plots PlayerMovementService::GetRentPlotsForOwner(
    const std::shared_ptr<PlayerData>& owner, int country) {
    Plots plots = owner ? owner->PlotDatas() : Plots();
    std::erase_if(
        plots, [&](auto& plot) { return !PlotMgr::IsStreetPlot(plot) || plot->Config()->contry != country; });
    return plots;
}

std::vector<int> PlayerMovementService::BuildPassExpenseCounts(const Plots& plots,
                                                               bool combineAsSinglePayment) {
    std::vector<int> counts;
    for (auto& plot : plots)
        counts.push_back(GameControlMgr::Instance()->PlotMgr().GetCityPlotPassExpense(plot->id, true));
    const std::size_t shown = combineAsSinglePayment ? 1 : MaxPassExpenseDisplayCount;
    if (counts.size() <= shown) return counts;
    const auto last = counts.begin() + static_cast<std::ptrdiff_t>(shown) - 1;
    *last = engine::ClampToInt(std::accumulate(last, counts.end(), std::int64_t{0}));
    counts.resize(shown);
    return counts;
}

void PlayerMovementService::ShowPassExpense(const std::shared_ptr<PlayerData>& getPlayer, const Plots& plots,
                                            Action onClose, bool combineAsSinglePayment) {
    if (!getPlayer || plots.empty()) {
        if (onClose) onClose();
        return;
    }
    auto data = std::make_shared<PassExpenseData>();
    data->Count = BuildPassExpenseCounts(plots, combineAsSinglePayment);
    data->PlotDatas = plots;
    data->GetRole = getPlayer;
    data->GiveRole = _player;
    data->OnClose = onClose;
    if (_player->FreePassRound > 0 &&
        std::any_of(data->Count.begin(), data->Count.end(), [](int count) { return count > 0; })) {
        ShowFreePass(std::move(onClose));
        return;
    }
    ApplyNextRentIncrease(*data);
    for (int& count : data->Count) count = ApplyMisfortuneToSettlementToll(count, getPlayer, "普通地产");
    AttachRoleSkillRentAllPlayersIfNeeded(*data);
    data->InvokeBeforeShowContinuation([data] {
        GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::PayTheToll);
        UIPanelMgr::ShowPassExpensePanle(data);
    });
}

void PlayerMovementService::ShowFreePass(Action onClose) {
    UIPanelMgr::ShowUseCardAnim2Panel("free_car", [this, onClose] {
        UIPanelMgr::ShowGoodTipsPanle(Localization::GetText("PlayerMovementService.text08"), _player,
                                      onClose);
    });
}

void PlayerMovementService::ContinueAfterCityRent() {
    if (!_player->CardService().TryHandlePendingAirDropQiangMaiAfterRent(_player->curPos, GoToNextPlayer))
        GoToNextPlayer();
}

}  // namespace Zantor
