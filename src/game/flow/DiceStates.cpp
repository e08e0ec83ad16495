// From the moment a player may act until his piece stands on the board again.
#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/IdleVoiceReminder.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/GameStates.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/RoleChargeUtil.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/UIPrison.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {
namespace {

using engine::LogInfo;
using engine::Routine;

// Start of the wait for a card or a throw. If a pending forced move can be applied without dice,
// the turn has already gone another way, so neither the refresh nor the conversion of a pending
// charge may follow.
void BeginWaitingForCardsOrDice() {
    if (Control().TryAutoApplyPendingForcedMoveCardWithoutDice()) return;
    UIPanelMgr::RefreshMainUI();
    RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer();
}

// The dice are in someone's hand. While the prison panel is active they belong to it, and the main
// screen is left alone; otherwise the main screen is refreshed, and for a bot a rolling sound
// loops until the state is left.
class PickUpDicesState : public IGameState {
public:
    void OnEnter() override {
        auto ui = GameUIMgr::Instance();
        if (ui->IsActive("UIPrison")) {
            if (auto* prison = ui->GetPanel<UIPrison>()) prison->OnDicePickedUp();
            return;
        }
        UIPanelMgr::RefreshMainUI();
        if (!BotTurnRunner::IsBotTurn()) return;
        // People's dice roll on the board, and the message processor makes their sound.
        ownsBotRollingSound = true;
        SoundMgr::Instance()->PlayLoopShortSound(ShortSound::DiceRolling);
    }
    void OnExit() override {
        // The exchange clears the mark while reading it, so a second exit stops nothing. The
        // manager is asked for first because a state can also be left while the game shuts down.
        if (std::exchange(ownsBotRollingSound, false) && SoundMgr::haveInstance())
            SoundMgr::Instance()->StopLoopShortSound(ShortSound::DiceRolling);
    }

private:
    // True only between starting the loop here and stopping it, so that leaving the state never
    // cuts off a rolling sound which was started elsewhere.
    bool ownsBotRollingSound = false;
};

class DiceStoppingState : public IGameState {
public:
    void OnEnter() override { UIPanelMgr::RefreshMainUI(); }
    void OnExit() override {
        // The animation belongs to this state alone and must not run on into the next one. The
        // main panel may not exist, hence the test.
        if (auto* main = GameUIMgr::Instance()->GetPanel<UIMainUI>()) main->CancelDiceStoppingAnimation();
    }
};

// Announces the throw, waits a moment, lets the animation of a pending forced move play, and then
// leads on to the piece's move. The wait and the animation both end later, when the game may have
// moved on, so each entry has its own version and every late step checks it before acting.
class DiceResultState : public IGameState {
public:
    void OnEnter() override {
        UIPanelMgr::RefreshMainUI();
        const auto player = CurrentPlayer();
        // Has to come before the routine, which clears isTwiceSameDice once its wait is over.
        SoundMgr::Instance()->PlayDiceResultVoice(player->isExtraRound, player->isTwiceSameDice);
        // The first entry runs as version 1, leaving makes it 2, and the next entry runs as 3. A
        // callback left from the first still carries 1 and is ignored, although the same state
        // object is current again.
        resultRoutine = CoroutineCaller::Instance()->Call(CheckPathTrap(0.35, ++resultVersion, player));
    }
    void OnExit() override {
        // Stopping the routine ends only the wait. An animation that has already begun can still
        // call back, and the raised number is what turns that call away.
        ++resultVersion;
        std::exchange(resultRoutine, {}).Stop();
    }

private:
    // The version alone does not notice a change of player or of state made around OnExit, so all
    // three must still match.
    bool IsCurrentResult(int version, const std::shared_ptr<PlayerData>& player) const {
        return version == resultVersion && StateMachine->CurrentState().get() == this &&
               player == CurrentPlayer();
    }

    // The player is taken by value: the routine goes on after OnEnter has returned, and a
    // reference to its local pointer would dangle.
    Routine CheckPathTrap(double waitTime, int version, std::shared_ptr<PlayerData> player) {
        co_await engine::Seconds(waitTime);
        // Let go before anything below can leave the state, since OnExit would otherwise stop the
        // routine from within itself.
        resultRoutine = {};
        if (!IsCurrentResult(version, player)) co_return;
        // Read and cleared in one step, so the flag counts for this result only. The callback
        // works with the copy, because the player's own flag is already false by then.
        const bool twiceSameDice = std::exchange(player->isTwiceSameDice, false);
        // The animation may outlast this state, and its machine.
        player->MovementService().PlayPendingForcedMoveCardTriggerAnim(
            [weak = weak_from_this(), version, player, twiceSameDice] {
                // The pointer is weak so that a pending animation does not keep the state alive;
                // if the state is gone, the callback does nothing.
                const auto self = std::static_pointer_cast<DiceResultState>(weak.lock());
                if (!self || !self->IsCurrentResult(version, player)) return;
                if (twiceSameDice)
                    Control().ChangeGameState(PlayGameProcedure::WaitMovePiece);
                else
                    player->MovementService().ContinueAfterDiceResultMove();
            });
    }

    int resultVersion = 0;
    engine::RoutineHandle resultRoutine;
};

// Waits for the piece to be carried to its destination. A bot's move only gets its voice, and a
// move whose lifting and placing are already recorded gets no prompt at all; in the remaining case
// the voice, the reminder and the lights show the way.
class WaitMovePieceState : public IGameState {
public:
    void OnEnter() override {
        auto board = MessageProcessor::Instance();
        board->BeginPieceMoveWindow();
        UIPanelMgr::RefreshMainUI();
        LedSequenceRunner::StopActiveEnterRoundBreath(false);
        const auto player = CurrentPlayer();
        if (player->isBot) return SoundMgr::Instance()->PlayRobotGotoVoice(player, DestinationSound());
        if (board->HasCompletedDestinationSelectionMove()) {
            player->CardService().ConsumePendingPathTrapGotoVoice();  // no news of his next move
            return LogInfo("[选点移动] 已有完整拿放记录，跳过前往提示，等待处理到达。");
        }

        SayWhereTo(*player);
        // These functions capture nothing: state, guide and destination are looked up when they
        // are called, so they follow the game instead of the moment of entering.
        moveReminder.Start(
            CoroutineCaller::Instance().Get(), 6,
            [] { return Control().GetCurrentState() == PlayGameProcedure::WaitMovePiece; },
            [] {
                // With no guide running this holds at once; with guide 3 running, for instance, it
                // holds only while the guide's panel is active.
                return Control().GameControlData()->curGuideId == 0 ||
                       GameUIMgr::Instance()->IsActive("UIGuide");
            },
            [] { SoundMgr::Instance()->PlayGotoVoice(DestinationSound()); });
        // PickUpPieceState passes the same negated flag to its lights. Change both together, or
        // the two would disagree about the way.
        CoroutineCaller::Instance()->Call(LedSequenceRunner::GotoDestination(
            player->curPos, player->nextPos, !player->MovementService().ledFanZhuan, 0, player->curMoveStep));
    }
    void OnExit() override { moveReminder.Stop(); }

private:
    static std::string DestinationSound() {
        const PlotItem* plot = CurrentPlayer()->NextPosPlotConfig();
        return plot ? plot->sound : "";
    }

    // The tutorial's step about moving says it in its own words.
    static void SayWhereTo(PlayerData& player) {
        if (Control().GameControlData()->curGuideId == 3) return;
        // The guide replaces the voice only if it is really shown. If its condition fails or it
        // cannot be shown, the usual prompt below is spoken.
        if (GuideUtil::CheckGuideCondition(ConfigMgr::Instance()->GetGuideItem(3)) &&
            GuideUtil::TryShowGuide(3, nullptr))
            return;
        SoundMgr::Instance()->PlayGotoVoice(DestinationSound(),
                                            player.CardService().ConsumePendingPathTrapGotoVoice());
    }

    // A member, so that OnExit can stop what OnEnter started. The early returns of OnEnter leave
    // it unstarted, and it is stopped all the same.
    IdleVoiceReminder moveReminder;
};

class PickUpPieceState : public IGameState {
public:
    void OnEnter() override {
        const auto player = CurrentPlayer();
        LedSequenceRunner::PickUpPiece(player->curPos, player->nextPos,
                                       !player->MovementService().ledFanZhuan, player->curMoveStep);
    }
    void OnExit() override { LedSequenceRunner::CancelPickUpPiece(true, true); }
};

}  // namespace

void ZantorGameStateMachine::RegisterDiceStates() {
    using enum PlayGameProcedure;
    RegisterState(PickUpDices, std::make_shared<PickUpDicesState>());
    RegisterState(WaitUsePropOrThrowDice, std::make_shared<MarkerState>("WaitUsePropOrThrowDiceState", "", "",
                                                                        BeginWaitingForCardsOrDice));
    // Only a passage: entering it asks at once for WaitUsePropOrThrowDice. As this goes through
    // ChangeGameState, the checks for charging and guides apply to the second step too.
    RegisterState(SelectCard, std::make_shared<MarkerState>("SelectCardState", "", "", [] {
                      Control().ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
                  }));
    RegisterState(DiceResult, std::make_shared<DiceResultState>());
    RegisterState(DiceStopping, std::make_shared<DiceStoppingState>());
    RegisterState(WaitMovePiece, std::make_shared<WaitMovePieceState>());
    RegisterState(PickUpPiece, std::make_shared<PickUpPieceState>());
    RegisterState(UseCardDone, std::make_shared<MarkerState>("UseCardDoneState", "进入使用道具卡结束状态",
                                                             "退出使用道具卡结束状态"));
}

}  // namespace Zantor
