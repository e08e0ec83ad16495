// Where a move leads: the destinations, and taking the last one back.
#include "game/model/PlayerMovementService.h"

#include <cstdlib>

#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PetBarrierService.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RolePassiveUtil.h"
#include "led/engine/LedMgr.h"

namespace Zantor {
namespace {

// What an undo gives back to the player.
constexpr int PlayerData::* UndoneNumbers[] = {
    &PlayerData::extraRound,
    &PlayerData::sameDiceCashRewardAmount,
    &PlayerData::cash,
    &PlayerData::WuGuiRound,
    &PlayerData::BananaRound,
    &PlayerData::ReturnWallRound,
    &PlayerData::StayRound,
    &PlayerData::nextDiceAddStep,
    &PlayerData::totalMoveStep,
    &PlayerData::curMoveStep,
    &PlayerData::passStartMoveStep,
    &PlayerData::passCardShopMoveStep,
};
constexpr bool PlayerData::* UndoneFlags[] = {
    &PlayerData::isExtraRound,
    &PlayerData::isTwiceSameDice,
    &PlayerData::isSameDiceCashReward,
    &PlayerData::ForceCurrentPlotSettlement,
    &PlayerData::ForceMoveCardBlockedThisRound,
    &PlayerData::activeLuZhang,
    &PlayerData::activeZhaYaoBao,
    &PlayerData::activeBanDao,
    &PlayerData::IsPassedStart,
    &PlayerData::IsPassedCardShop,
};

}  // namespace

PlayerMovementService::PlayerMovementService(std::shared_ptr<PlayerData> player)
    : _player(std::move(player)) {}

PlayerMovementService::~PlayerMovementService() = default;

int PlayerMovementService::NormalizePlotPos(int pos) {
    return ConfigMgr::PlotCount < 1 ? 0 : Ring::Wrap(pos);
}

int PlayerMovementService::GetCurrentDirectionStepCount(int fromPos, int normalizedToPos, int rawToPos,
                                                        bool clockwise) {
    const int distance = normalizedToPos - fromPos;
    const int steps = NormalizePlotPos(clockwise ? distance : -distance);
    return steps ? steps : std::abs(rawToPos - fromPos);
}

bool PlayerMovementService::IsCounterClockwiseShorter(int fromPos, int toPos) {
    if (NormalizePlotPos(fromPos) == CardShopPlotId && NormalizePlotPos(toPos) == StartPlotId) return false;
    return NormalizePlotPos(fromPos - toPos) < NormalizePlotPos(toPos - fromPos);
}

int PlayerMovementService::GetShortestPathStepCount(int fromPos, int toPos) {
    return std::min(NormalizePlotPos(fromPos - toPos), NormalizePlotPos(toPos - fromPos));
}

bool PlayerMovementService::TravelsClockwise() const {
    return _player->FanZhuanRound < 1;
}

bool PlayerMovementService::IsMoveCounterClockwise(int moveStep) const {
    return TravelsClockwise() == (moveStep < 0);
}

int PlayerMovementService::MoveStepInTravelDirection() const {
    return ledFanZhuan == TravelsClockwise() ? -_player->curMoveStep : _player->curMoveStep;
}

std::shared_ptr<PlotData> PlayerMovementService::CurrentPlot() const {
    return GameControlMgr::Instance()->PlotMgr().GetPlotData(_player->curPos);
}

bool PlayerMovementService::HasInitializedGameBoard() {
    return GameControlMgr::haveInstance() && GameSaveMgr::haveInstance() &&
           !GameControlMgr::Instance()->PlotMgr().PlotDatas().empty();
}

void PlayerMovementService::NotifyPlayerBuffChanged(const std::shared_ptr<PlayerData>& player) {
    if (player) GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(player->roleId));
}

int PlayerMovementService::GetCardEffectParam(CardType cardType, int defaultValue) {
    return PlayerCardService::GetCardEffectParam(cardType, defaultValue);
}

void PlayerMovementService::SetDice(int dice1, int dice2) {
    _player->dice1 = dice1;
    _player->dice2 = dice2;
}

int PlayerMovementService::GetDiceMoveStep() const {
    return std::max(0, _player->dice1 + _player->dice2);
}

void PlayerMovementService::BeginDestination() {
    _player->IsPassedStart = _player->IsPassedCardShop = false;
    cardShopHandledThisMove = false;
    destinationSettled = false;
}

void PlayerMovementService::SetNextPos(int dice1, int dice2, bool setDice, bool addMoveStep,
                                       bool checkExtraRound, bool checkPath,
                                       bool triggerBombDuckDileiWithoutStopping) {
    RecordLastSet();
    triggerBombDuckDileiWithoutStoppingForCurrentMove = triggerBombDuckDileiWithoutStopping;
    int moveStep = dice1 + dice2, sprint = 0;
    if (setDice) {
        ClearPendingMoveCardJumpFrogPassive();
        if (dice1 != 0) {
            _player->extraRound = _player->sameDiceCashRewardAmount = 0;
            _player->isExtraRound = _player->isTwiceSameDice = _player->isSameDiceCashReward = false;
        }
        SetDice(dice1, dice2);
        settleCollisionRestAfterMove = _player->nextMoveCollisionRestRound > 0;
        moveStep += sprint = TakeSprintSteps();
    }
    if (checkPath) {
        ClearPendingPathTrapState();
        if (!ShouldDeferPathTrapUntilSuiXinDestination(dice1, dice2, setDice) && CheckPath(moveStep)) return;
    }
    if (sprint > 0) RollJumpFrogPassiveForSprint(sprint);
    GoSteps(moveStep, addMoveStep);
}

int PlayerMovementService::TakeSprintSteps() {
    const int addStep = _player->nextDiceAddStep;
    if (addStep <= 0) return 0;
    _player->nextDiceAddStep = 0;
    NotifyPlayerBuffChanged(_player);
    GameSaveMgr::TrySaveGameData();
    engine::LogInfo("[冲刺卡] {0} 本次移动步数+{1}，最终步数={2}", _player->LogName(), addStep,
                    _player->dice1 + _player->dice2 + addStep);
    return addStep;
}

// Only now that no trap has stopped the sprint: there would be nothing to choose.
void PlayerMovementService::RollJumpFrogPassiveForSprint(int addStep) {
    if (!HasPriorityMoveCardSelection() && RolePassiveUtil::TryTriggerJumpFrogPassive(_player)) {
        pendingSprintJumpFrogAddStep = addStep;
        pendingSprintJumpFrogPassive = true;
    }
    jumpFrogPassiveRolledForMoveCard = true;
}

void PlayerMovementService::GoSteps(int moveStep, bool addMoveStep) {
    BeginDestination();
    CheckMisfortuneTransfer(moveStep);
    _player->totalMoveStep += moveStep;
    if (addMoveStep) {
        _player->passStartMoveStep += moveStep;
        _player->passCardShopMoveStep += moveStep;
    }
    _player->curMoveStep = moveStep;
    ledFanZhuan = !TravelsClockwise();
    if (!ledFanZhuan && _player->curPos + moveStep >= ConfigMgr::PlotCount)
        engine::LogInfo("{0}再次经过起点", _player->LogName());
    _player->nextPos = Ring::Step(_player->curPos, moveStep, !ledFanZhuan);
    EnsureCurrentMovePassPlotTriggers();
}

void PlayerMovementService::SetNextPosByCurrentDirection(int nextPos) {
    BeginDestination();
    ledFanZhuan = !TravelsClockwise();
    const int steps =
        GetCurrentDirectionStepCount(_player->curPos, NormalizePlotPos(nextPos), nextPos, !ledFanZhuan);
    _player->curMoveStep = ClampPetMoveSteps(steps, !ledFanZhuan);
    _player->nextPos = Ring::Step(_player->curPos, _player->curMoveStep, !ledFanZhuan);
    EnsureCurrentMovePassPlotTriggers();
}

void PlayerMovementService::SetNextPosByCurrentDirectionStep(int step) {
    RecordLastSet();
    ClearPendingPathTrapState();
    BeginDestination();
    ledFanZhuan = IsMoveCounterClockwise(step);
    _player->curMoveStep = ClampPetMoveSteps(std::abs(step), !ledFanZhuan);
    _player->nextPos = Ring::Step(_player->curPos, _player->curMoveStep, !ledFanZhuan);
    CheckMisfortuneTransfer(step < 0 ? -_player->curMoveStep : _player->curMoveStep);
    EnsureCurrentMovePassPlotTriggers();
}

void PlayerMovementService::SetNextPosByShortestPath(int nextPos) {
    RecordLastSet();
    ClearPendingPathTrapState();
    BeginDestination();
    _player->passCardShopMoveStep = 0;
    _player->nextPos = NormalizePlotPos(nextPos);
    ledFanZhuan = IsCounterClockwiseShorter(_player->curPos, _player->nextPos);
    _player->curMoveStep = GetShortestPathStepCount(_player->curPos, _player->nextPos);
    CheckMisfortuneTransfer(MoveStepInTravelDirection());
    EnsureCurrentMovePassPlotTriggers();
}

void PlayerMovementService::SetCardDestinationByShortestPath(int nextPos) {
    SetNextPosByShortestPath(nextPos);
    ArmCollisionRest();
}

void PlayerMovementService::ArmCollisionRest() {
    settleCollisionRestAfterMove = _player->curMoveStep >= 1 && _player->nextMoveCollisionRestRound > 0;
}

void PlayerMovementService::SetAdventureDestination(int nextPos) {
    SetCardDestinationByShortestPath(nextPos);
    if (ledFanZhuan && 0 < _player->curPos && _player->curPos < _player->curMoveStep) MarkPassedStart();
}

void PlayerMovementService::ReplacePreliminaryMoveStep(PlayerData& player, int preliminaryMoveStep,
                                                       int totalMoveStepBeforeRecalculation,
                                                       int passStartMoveStepBeforeRecalculation,
                                                       int passCardShopMoveStepBeforeRecalculation) {
    const int change = player.curMoveStep - preliminaryMoveStep;
    player.totalMoveStep = totalMoveStepBeforeRecalculation + change;
    player.passStartMoveStep = passStartMoveStepBeforeRecalculation + change;
    player.passCardShopMoveStep = passCardShopMoveStepBeforeRecalculation + change;
}

int PlayerMovementService::ClampPetMoveSteps(int moveStep, bool clockwise) {
    const int steps = PetBarrierService::ClampMoveSteps(_player, moveStep, clockwise);
    if (steps <= 0) return steps;
    const int square = Ring::Step(_player->curPos, steps, clockwise);
    if (auto owner = PetBarrierService::GetBlockingOwner(_player, square)) {
        _player->activeLuZhang = true;
        ResetSuperSkipRemainRound();
        engine::LogInfo("[宠物截停] 角色{0}停在{1}，宠物主人{2}", _player->roleId, square, owner->roleId);
    }
    return steps;
}

void PlayerMovementService::RecordLastSet() {
    const auto control = GameControlMgr::Instance()->GameControlData();
    lastSet = {std::make_shared<PlayerData>(*_player),
               control ? control->lastPlayerRoundSound : -1,
               cardShopHandledThisMove,
               ledFanZhuan,
               pendingCollisionRestPlayers,
               pendingCollisionRestRound,
               settleCollisionRestAfterMove,
               {}};
}

void PlayerMovementService::RevertNextPos() {
    if (!lastSet.player) return;
    for (auto number : UndoneNumbers) (*_player).*number = (*lastSet.player).*number;
    for (auto flag : UndoneFlags) (*_player).*flag = (*lastSet.player).*flag;
    if (auto control = GameControlMgr::Instance()->GameControlData())
        control->lastPlayerRoundSound = lastSet.lastPlayerRoundSound;
    cardShopHandledThisMove = lastSet.cardShopHandledThisMove;
    ledFanZhuan = lastSet.ledFanZhuan;
    pendingCollisionRestPlayers = lastSet.pendingCollisionRestPlayers;
    pendingCollisionRestRound = lastSet.pendingCollisionRestRound;
    settleCollisionRestAfterMove = lastSet.settleCollisionRestAfterMove;
    triggerBombDuckDileiWithoutStoppingForCurrentMove = false;

    for (auto& [plot, trap] : std::exchange(lastSet.takenTraps, {})) {
        (*plot).*trap = true;
        LedMgr::Instance()->BoardLedController().SetPlotTrapColor(plot);
    }
    GameEventMgr::BroadcastNow(UpdateCashEvent(_player->roleId));
    NotifyPlayerBuffChanged(_player);
}

}  // namespace Zantor
