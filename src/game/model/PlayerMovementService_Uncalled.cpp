// What nothing in the game calls, in the order of the header.
#include "foundation/config/ConfigMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "game/model/Ring.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/property/UICollectMoneyParam.h"

namespace Zantor {

void PlayerMovementService::SetReturnPos(int returnStep) {
    destinationSettled = false;
    ledFanZhuan = true;
    _player->nextPos = Ring::Step(_player->curPos, returnStep, false);
}

int PlayerMovementService::GetClockwiseDistanceToStart() const {
    return ConfigMgr::PlotCount - _player->curPos;
}

int PlayerMovementService::GetClockwiseDistanceToCardShop() const {
    const int distance = NormalizePlotPos(CardShopPlotId - _player->curPos);
    return distance ? distance : ConfigMgr::PlotCount;
}

bool PlayerMovementService::IsNextPosCardShopPlot() const {
    return ConfigMgr::Instance()->GetPlotTypeByPos(_player->nextPos) == PlotType::CardShop;
}

std::string PlayerMovementService::GetPlotNamesText(const Plots& plots) {
    std::string names;
    for (auto& plot : plots)
        if (const PlotItem* config = plot ? plot->Config() : nullptr)
            names += (names.empty() ? "" : "+") + config->LocalizedName();
    return names;
}

engine::Routine PlayerMovementService::PlayGuanXingUseThenSelect(int startSquare, int diceTarget,
                                                                 std::vector<int> candidateTargets,
                                                                 std::function<int()> getSelectedTarget,
                                                                 bool clockwise) {
    co_await LedSequenceRunner::GuanXingUseCard(startSquare, diceTarget, candidateTargets, clockwise);
    LedSequenceRunner::GuanXingSelectTarget(diceTarget, candidateTargets, getSelectedTarget(), clockwise);
}

engine::Routine PlayerMovementService::PlaySuiXinUseThenSelect(int startSquare,
                                                               std::vector<int> candidateTargets,
                                                               std::function<int()> getSelectedTarget,
                                                               bool clockwise) {
    co_await LedSequenceRunner::SuiXinUseCard(startSquare, candidateTargets, clockwise);
    LedSequenceRunner::SetSelectPlotCandidateState(candidateTargets, getSelectedTarget());
}

void PlayerMovementService::ShowRoleSkillCollectMoneyPanel(const std::shared_ptr<PlayerData>& owner,
                                                           int rentAmount, Action onContinue) {
    auto param = std::make_shared<UICollectMoneyParam>();
    if (owner && rentAmount > 0)
        for (auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas())
            if (player->roleId > 0 && player != owner) param->targets.push_back({player, rentAmount});
    if (param->targets.empty()) {
        if (onContinue) onContinue();
        return;
    }
    param->title = Localization::GetText("UICollectMoney.extra01");
    param->GetRole = owner;
    param->OnClose = std::move(onContinue);
    GameUIMgr::Instance()->ShowPanel("UICollectMoney", param);
}

void PlayerMovementService::CollectRoleSkillExtraRent(const std::shared_ptr<PlayerData>& owner,
                                                      int rentAmount) {
    if (!owner || rentAmount <= 0) return;
    for (auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas())
        if (player->roleId > 0 && player != owner) TransferAvailableCashAndInvest(player, owner, rentAmount);
    GameSaveMgr::TrySaveGameData();
}

void PlayerMovementService::ContinueAfterSpecialStreetRent() {
    auto& control = *GameControlMgr::Instance();
    if (!control.PlayerMgr().GetPlayerDataByRoleId(_player->roleId)) return;
    if (!IsCanBuyOrUpgrade()) control.NextPlayer();
}

void PlayerMovementService::ReachBank() {
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::EnterBank);
}
void PlayerMovementService::ReachRandomEvent() {
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::EnterEventPlot);
}
void PlayerMovementService::ReachPrison() {
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::EnterPrisonPlot);
}
void PlayerMovementService::ReachLuckyWheel() {
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::EnterLuckyWheel);
}

}  // namespace Zantor
