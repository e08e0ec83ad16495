/*
 * Owns the managers of players and squares and the machine of the turn's states, and decides which
 * change of state may happen. A request enters through ChangeGameState, where blocked input can
 * drop it, then passes CheckGuide, which may put a guide before or over the state, and ends in
 * EnterGameState. That last step brings the save data and the marks of the turn up to date before
 * the machine changes. The current player is looked up in the save each time, so without a save
 * there is none.
 */
#include "game/flow/GameControlMgr.h"

#include "cards/CardUseAfterEffect.h"
#include "cards/PlayerCardService.h"
#include "diagnostics/RuntimeCardDebugTool.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameStateMachine.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotMgr.h"

namespace Zantor {

using engine::LogInfo;

GameControlMgr::GameControlMgr()
    : playerMgr_(std::make_unique<Zantor::PlayerMgr>(*this)),
      plotMgr_(std::make_unique<Zantor::PlotMgr>(*this)),
      stateMachine_(std::make_shared<ZantorGameStateMachine>()) {
    RuntimeCardDebugTool::EnsureExists();
}

// Defined here, where the managers' headers are included: the unique pointers need complete types
// to delete what they own.
GameControlMgr::~GameControlMgr() = default;

void GameControlMgr::OnUpdate() {
    TryEndGameWithoutHumanPlayers();
}

std::shared_ptr<GameSave> GameControlMgr::GameSave() const {
    return GameSaveMgr::Instance()->gameSave;
}

std::shared_ptr<GameControlData> GameControlMgr::GameControlData() const {
    auto save = GameSave();
    return save ? save->gameControlData : nullptr;
}

GameControlMgr::Player GameControlMgr::CurPlayerData() const {
    auto save = GameSave();
    if (!save || !save->gameControlData) return nullptr;
    // The cast also deals with a negative index: -1 becomes a huge number, fails the comparison
    // with the size and gives no player.
    auto index = static_cast<std::size_t>(save->gameControlData->curPlayerIndex);
    return index < save->playerDatas.size() ? save->playerDatas[index] : nullptr;
}

PlayerCardService* GameControlMgr::CurCardService() const {
    auto player = CurPlayerData();
    // A plain pointer that does not keep the player alive, and null when there is none.
    return player ? &player->CardService() : nullptr;
}

PlayerMovementService* GameControlMgr::CurMovementService() const {
    auto player = CurPlayerData();
    return player ? &player->MovementService() : nullptr;
}

// --- The gate to the turn's states.

PlayGameProcedure GameControlMgr::GetCurrentState() const {
    return stateMachine_->GetCurrentStateType();
}

// Also in the moment that begins a game. A panel that is left from the game before leads nowhere.
bool GameControlMgr::HasTurns() const {
    return !isReturningToGameSelection_ && (mainProcedure_ == GameMainProcedure::PlayGame ||
                                            (mainProcedure_ == GameMainProcedure::BindPiece &&
                                             bindPieceProcedure_ == Zantor::BindPieceProcedure::StartGame));
}

// A request, not a command: each check returns without a word, so a caller cannot rely on the
// state having changed.
void GameControlMgr::ChangeGameState(PlayGameProcedure state) {
    using enum PlayGameProcedure;
    if (!HasTurns()) return;
    // These five are refused while the menu blocks input. Waiting for a card or for the move is
    // not among them and is held back only by charging: with the menu open, DiceResult is dropped
    // but WaitMovePiece gets through.
    const bool needsDiceOrPiece = state == SelectCard || state == PickUpDices || state == DiceResult ||
                                  state == PickUpPiece || state == DiceStopping;
    if (needsDiceOrPiece && IsMenuInputBlocked()) return;
    if ((needsDiceOrPiece || state == WaitUsePropOrThrowDice || state == WaitMovePiece) &&
        IsChargingInputBlocked())
        return;
    if (state == PickUpDices && GuideUtil::IsDiceInputBlockedByGuide()) return;
    if (state == SelectCard && GuideUtil::IsRoundIntroductionActive()) return;

    if (state == WaitMovePiece) {
        // A piece that is lifted again on its new square makes no move, and needs no charge for it.
        if (const auto* movement = CurMovementService(); movement && movement->IsDestinationSettled()) return;
        // True means that the move has to wait for a charge, so the state is not entered by this
        // call.
        if (TryWaitForMoveBatteryCharge()) return;
    }
    // Lifting the dice is what completes guides 1 and 2. It has to be done before CheckGuide,
    // which passes over completed guides.
    if (const auto data = GameControlData();
        state == PickUpDices && data && (data->curGuideId == 1 || data->curGuideId == 2))
        GuideUtil::TryCompleteCurrentGuide(data->curGuideId);
    if (CheckGuide(state)) return;
    EnterGameState(state);
}

// True means that the change has been taken care of, either entered already or put off until the
// guide closes, so the caller must not enter the state again. The first guide that is not
// completed and whose condition holds is taken, and one call starts no more than that one.
bool GameControlMgr::CheckGuide(PlayGameProcedure state) {
    if (!GuideUtil::IsGuideEnabled()) return false;
    const auto& guides = ConfigMgr::Instance()->ProcedureGuideDict;
    const auto found = guides.find(state);
    if (found == guides.end()) {
        LogInfo("流程{0} 没有配置引导", state);
        return false;
    }
    LogInfo("检查流程{0} 配置{1}条引导", state, found->second.size());
    const auto data = GameControlData();
    for (int id : found->second) {
        if (data && std::find(data->completedGuides.begin(), data->completedGuides.end(), id) !=
                        data->completedGuides.end())
            continue;
        const GuideItem* guide = ConfigMgr::Instance()->GetGuideItem(id);
        if (!GuideUtil::CheckGuideCondition(guide)) {
            LogInfo("引导 ：{0} 开启条件不满足", id);
            continue;
        }
        LogInfo("开始引导 ：{0}", id);
        GuideUtil::StartGuide(guide);
        const bool holdsState = ShouldResumeStateAfterGuide(guide);
        // Guide 2 is shown over its state, which is therefore entered before the panel opens.
        // Guide 4 holds it: the state is asked for only on closing, through ChangeGameState, so
        // all checks run again and a further guide of the list gets its turn. The closed guide
        // must count as completed by then, or it could start anew.
        if (!holdsState) EnterGameState(state);
        UIPanelMgr::ShowGuide(guide, holdsState ? [state] { Instance()->ChangeGameState(state); } : Action());
        return true;
    }
    return false;
}

// The first three are shown over the state; any other one holds it until it closes.
bool GameControlMgr::ShouldResumeStateAfterGuide(const GuideItem* guide) {
    return !guide || guide->id < 1 || guide->id > 3;
}

// Carries out a change that has passed the checks. The order matters: what is left from the state
// before is cleared away first, then the save data is adjusted, and the machine comes last, since
// entering a state may itself ask for another.
void GameControlMgr::EnterGameState(PlayGameProcedure state) {
    if (mainProcedure_ == GameMainProcedure::GameEnded) return;
    // Entering a round again for the same player compares equal, so the buttons are held only when
    // the turn has really passed on.
    if (state == PlayGameProcedure::EnterRound && buttonTurnPlayer_ != CurPlayerData()) {
        // Who still presses for the player before shall not press for this one.
        buttonTurnPlayer_ = CurPlayerData();
        HoldButtons();
    }
    if (moveChargePlayer_) EndMoveBatteryCharge();
    CardUseAfterEffect::StopAll();
    // From here the seat counts as played. The half turn begun now is closed further down, on
    // entering the next round or the wait for a card or a throw.
    if (state == PlayGameProcedure::WaitMovePiece || state == PlayGameProcedure::SuperSkip) {
        GameSaveMgr::Instance()->BeginHalfTurn();
        MarkSeatPlayed();
    }
    const auto data = GameControlData();
    // Back at the wait with a move already set up, the throw is undone: the next position is
    // reverted and the seat's stage returns to Begun. A stage of DueAndCountedDown also becomes
    // Begun, even when there is no move to revert.
    if (state == PlayGameProcedure::WaitUsePropOrThrowDice && data) {
        if (throwHasSetUpMove_)
            CurMovementService()->RevertNextPos();  // the throw is given up, and the seat has not played
        if (throwHasSetUpMove_ || data->seatTurnStage == SeatTurnStage::DueAndCountedDown)
            data->seatTurnStage = SeatTurnStage::Begun;
    }
    // Comes after the revert, so that a save made here does not hold the destination of a throw
    // that was given up. It is written only if a half turn was in fact open.
    if ((state == PlayGameProcedure::WaitUsePropOrThrowDice || state == PlayGameProcedure::EnterRound) &&
        GameSaveMgr::Instance()->EndHalfTurn())
        GameSaveMgr::TrySaveGameData();
    // Cleared only after it was read above. From DiceStopping back to the wait, the move is
    // reverted; once DiceResult has been entered the mark is gone, and a later wait leaves the
    // position alone.
    if (state != PlayGameProcedure::DiceStopping) throwHasSetUpMove_ = false;
    ++botStateVersion_;
    // Set before the machine runs. SelectCard asks for WaitUsePropOrThrowDice while it is being
    // entered; written afterwards, this line would put SelectCard over the newer state.
    if (data) data->playGameProcedure = state;
    const auto machine = stateMachine_;  // the state may end the game, and the machine with it
    machine->ChangeState(state);
}

void GameControlMgr::ReplaceStateMachine() {
    const auto machine = stateMachine_;  // its code may be on the stack
    // The old machine is dropped without a change of state, so its last state is left by hand.
    // Otherwise its looping sound, reminder or waiting routine would not be stopped.
    if (const auto state = machine->CurrentState()) state->OnExit();
    stateMachine_ = std::make_shared<ZantorGameStateMachine>();
}

}  // namespace Zantor
