// What lies on the way: the start and the card shop, traps that cut a move short, and the players whom it
// passes.
#include "engine/core/Lists.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/PrefsName.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlayerServices.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UIBaoZhaParam.h"

namespace Zantor {
namespace {

// In the order in which they are taken from a square: one stops the move, the others stay.
constexpr struct {
    bool PlotData::* onPlot;
    bool PlayerData::* active;
} PathTraps[] = {
    {&PlotData::isHasLuZhang, &PlayerData::activeLuZhang},
    {&PlotData::isHasBanDao, &PlayerData::activeBanDao},
    {&PlotData::isHasZhaYaoBao, &PlayerData::activeZhaYaoBao},
};

}  // namespace

bool PlayerMovementService::HasClockwisePathTouchedStart(int from, int moveStep) {
    const int toStart = NormalizePlotPos(StartPlotId - from);
    return ConfigMgr::PlotCount > 0 && moveStep > 0 && moveStep >= (toStart ? toStart : ConfigMgr::PlotCount);
}

bool PlayerMovementService::ShouldTriggerStartReward(int fromPos, int toPos, bool clockwise, int moveStep) {
    if (NormalizePlotPos(toPos) == StartPlotId && NormalizePlotPos(fromPos) != StartPlotId) return true;
    return clockwise && HasClockwisePathTouchedStart(fromPos, moveStep);
}

bool PlayerMovementService::HasClockwisePathTouchedCardShop(int from, int moveStep) {
    const int toShop = NormalizePlotPos(CardShopPlotId - from);
    return moveStep >= (toShop ? toShop : ConfigMgr::PlotCount);
}

bool PlayerMovementService::ShouldTriggerPassedCardShop(int fromPos, int toPos, bool clockwise,
                                                        int moveStep) const {
    return IsPassCardShopEnabled() && !cardShopHandledThisMove && moveStep > 0 && clockwise &&
           NormalizePlotPos(toPos) != CardShopPlotId && HasClockwisePathTouchedCardShop(fromPos, moveStep);
}

bool PlayerMovementService::IsPassCardShopEnabled() {
    return engine::GamePreferences::GetBool(PrefsName::passoOpenCardShop, true);
}

void PlayerMovementService::MarkPassedStart() {
    _player->IsPassedStart = true;
    _player->passStartMoveStep = std::max({_player->passStartMoveStep, 1, _player->curMoveStep});
}

void PlayerMovementService::MarkPassedCardShopIfNeeded() {
    const int steps = _player->curMoveStep;
    if (!ShouldTriggerPassedCardShop(_player->curPos, _player->nextPos, !ledFanZhuan, steps)) return;
    _player->IsPassedCardShop = true;
    _player->passCardShopMoveStep = std::max({_player->passCardShopMoveStep, 1, steps});
}

void PlayerMovementService::EnsureCurrentMovePassPlotTriggers() {
    if (ShouldTriggerStartReward(_player->curPos, _player->nextPos, !ledFanZhuan, _player->curMoveStep))
        MarkPassedStart();
    MarkPassedCardShopIfNeeded();
}

void PlayerMovementService::SyncCardShopPassTriggerWithCurrentSetting() {
    _player->IsPassedCardShop = false;
    MarkPassedCardShopIfNeeded();
}

// Nothing is sold to those who pass.
void PlayerMovementService::PassCardShop(const char* stage) {
    _player->IsPassedCardShop = false;
    _player->passCardShopMoveStep = 0;
    cardShopHandledThisMove = true;
    LedSequenceRunner::LogMovementState(stage, engine::Format("roleId={0}", _player->roleId));
}

void PlayerMovementService::ChangeToWaitMovePieceAfterPassCardShop() {
    SyncCardShopPassTriggerWithCurrentSetting();
    if (_player->IsPassedCardShop) {
        auto& panels = *GameUIMgr::Instance();
        if (panels.IsActive("UICardShop") || panels.IsActive("UIBuyCard")) return;
        PassCardShop("PassCardShop.SkipBuyCardBeforeMove");
    }
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitMovePiece);
}

// The piece stands on its new square, and its player still where he came from.
void PlayerMovementService::ContinuePassPlotTriggers() {
    if (SettlePendingCollisionRestAfterMove([this] { ContinuePassPlotTriggers(); })) return;
    if (_player->IsPassedStart) {
        pendingPassStartRewards.push_back(_player->nextPos == StartPlotId);
        _player->IsPassedStart = false;
        _player->passStartMoveStep = 0;
        LedSequenceRunner::LogMovementState(
            "PassStart.DeferUntilDestinationSettled",
            engine::Format("roleId={0}, target={1}", _player->roleId, _player->nextPos));
    }
    if (_player->IsPassedCardShop) PassCardShop("PassCardShop.SkipBuyCard");
    MovePiece();
}

bool PlayerMovementService::TryShowPassStartRewardAfterDestination() {
    if (presentingPassStartReward) return true;
    if (pendingPassStartRewards.empty()) return false;
    passStartRewardLandedOnStart = pendingPassStartRewards.front();
    pendingPassStartRewards.pop_front();
    presentingPassStartReward = true;
    PassBankGetSalary();
    return true;
}

void PlayerMovementService::PassBankGetSalary() {
    _player->IsPassedStart = false;
    _player->passStartMoveStep = 0;
    LedSequenceRunner::LogMovementState("PassStart.EnterSalary",
                                        engine::Format("roleId={0}", _player->roleId));
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::PassStartGetSalary);
}

void PlayerMovementService::CompletePassStartRewardAfterDestination() {
    if (std::exchange(presentingPassStartReward, false)) GameControlMgr::Instance()->NextPlayer();
}

void PlayerMovementService::ClearPendingPathTrapState() {
    for (auto& trap : PathTraps) (*_player).*trap.active = false;
}

// Where the move leads is still to be chosen.
bool PlayerMovementService::ShouldDeferPathTrapUntilSuiXinDestination(int dice1, int dice2,
                                                                      bool setDice) const {
    return setDice && dice1 > 0 && dice2 > 0 && _player->DoubleStepRound < 1 && _player->GuanXingRound < 1 &&
           _player->ChooseDistinationRound > 0;
}

bool PlayerMovementService::CheckPath(int moveStep) {
    auto& plots = GameControlMgr::Instance()->PlotMgr();
    auto stopAfter = [this](int steps, bool PlayerData::* active) {
        triggerBombDuckDileiWithoutStoppingForCurrentMove = false;
        GoSteps(steps, true);
        (*_player).*active = true;
        ResetSuperSkipRemainRound();
    };
    for (int i = 1; i <= moveStep; ++i) {
        const int square = Ring::Step(_player->curPos, i, TravelsClockwise());
        if (auto owner = PetBarrierService::GetBlockingOwner(_player, square)) {
            stopAfter(i, &PlayerData::activeLuZhang);
            engine::LogInfo("[宠物截停] 角色{0}停在{1}，宠物主人{2}", _player->roleId, square, owner->roleId);
            return true;
        }
        const auto plot = plots.GetPlotData(square);
        if (!plot) continue;
        for (auto& trap : PathTraps) {
            if (!std::exchange((*plot).*trap.onPlot, false)) continue;
            stopAfter(i, trap.active);
            lastSet.takenTraps.emplace_back(plot, trap.onPlot);
            return true;
        }
    }
    return false;
}

void PlayerMovementService::ResolvePathTrapOrGotoWaitPickupPiece() {
    if (!_player->CardService().ActivePathTrap()) GotoWaitPickupPiece();
}

PlayerMovementService::Players PlayerMovementService::PlayersOnPath(int steps, bool clockwise) const {
    auto& control = *GameControlMgr::Instance();
    Players met;
    for (int i = 1; i <= steps; ++i) {
        const auto plot = control.PlotMgr().GetPlotData(Ring::Step(_player->curPos, i, clockwise));
        if (!plot) continue;
        for (int role : plot->playerRoles)
            if (auto other = control.PlayerMgr().GetPlayerDataByRoleId(role); other && other != _player)
                engine::AddOnce(met, other);
    }
    return met;
}

bool PlayerMovementService::SettlePendingCollisionRestAfterMove(Action onClose) {
    if (!std::exchange(settleCollisionRestAfterMove, false)) return false;
    ApplyCollisionRestToPath();
    return ShowPendingCollisionRestPanel(std::move(onClose));
}

void PlayerMovementService::ApplyCollisionRestToPath() {
    if (_player->curMoveStep < 1 || _player->nextMoveCollisionRestRound < 1) return;
    pendingCollisionRestRound = std::exchange(_player->nextMoveCollisionRestRound, 0);
    NotifyPlayerBuffChanged(_player);
    pendingCollisionRestPlayers = PlayersOnPath(_player->curMoveStep, !ledFanZhuan);
    for (auto& other : pendingCollisionRestPlayers) {
        other->restRoundByEvent += pendingCollisionRestRound;
        LedSequenceRunner::RefreshRestRoundActor(*other);
        NotifyPlayerBuffChanged(other);
        engine::LogInfo("[撞击卡] {0} 撞击 {1}，休息{2}回合", _player->LogName(), other->LogName(),
                        pendingCollisionRestRound);
    }
    GameSaveMgr::TrySaveGameData();
}

bool PlayerMovementService::ShowPendingCollisionRestPanel(Action onClose) {
    if (pendingCollisionRestPlayers.empty()) return false;
    UIPanelMgr::ShowBaoZhaPanel(
        Localization::GetText("PlayerMovementService.text01", std::exchange(pendingCollisionRestRound, 0)),
        std::exchange(pendingCollisionRestPlayers, {}), {}, std::move(onClose), BaoZhaCause::Crash);
    return true;
}

void PlayerMovementService::ClearPendingMisfortuneTransfer() {
    targetPlayer = nullptr;
    targetPlayerMisfortuneRemainRound = 0;
}

// A negative count goes against the player's direction of travel.
void PlayerMovementService::CheckMisfortuneTransfer(int moveStep) {
    ClearPendingMisfortuneTransfer();
    if (_player->misfortuneRemainRound < 1 || !HasInitializedGameBoard()) return;
    for (auto& other : PlayersOnPath(std::abs(moveStep), !IsMoveCounterClockwise(moveStep))) {
        if (other->misfortuneRemainRound >= 1) continue;
        targetPlayer = other;
        targetPlayerMisfortuneRemainRound = _player->misfortuneRemainRound;
        engine::LogInfo("霉运附身准备转移，来源={0}，目标={1}，剩余回合={2}", _player->LogName(),
                        other->LogName(), targetPlayerMisfortuneRemainRound);
        return;
    }
}

}  // namespace Zantor
