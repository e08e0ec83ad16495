// How a turn begins, and the turns that a player can't play.
#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/GameStates.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/RoleChargeUtil.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {
namespace {

using engine::LogInfo;
using engine::Routine;

UIMainUI* MainScreen() {
    return GameUIMgr::Instance()->GetPanel<UIMainUI>();
}

void GoTo(PlayGameProcedure state) {
    Control().ChangeGameState(state);
}

class EnterRoundState : public IGameState {
public:
    void OnEnter() override {
        LogInfo("进入回合状态");
        if (auto* main = MainScreen()) main->PrepareForRoundEntry();
        // It often ends this state within its first step: then the handle has nothing to stop any more.
        const int version = ++entryVersion;
        const auto routine = CoroutineCaller::Instance()->Call(WaitEnterBreathAnim(version));
        if (version == entryVersion) entryCoroutine = routine;
    }

    void OnExit() override {
        LogInfo("退出进回合状态");
        ++entryVersion;
        Control().EndRoundBatteryCharge();
        std::exchange(entryCoroutine, {}).Stop();
    }

private:
    Routine WaitEnterBreathAnim(int version) {
        // While the board is lost nobody would see whose turn it is.
        co_await engine::Until([] { return !GameUIMgr::Instance()->IsActive("UIDisconnectBLE"); });
        co_await Control().WaitForRoundBatteryCharge();
        if (version != entryVersion) co_return;
        if (CurrentPlayer()->pendingOutPrisonAnim) co_await ShowPendingOutPrisonAnim();
        if (version != entryVersion) co_return;
        // What he has laid under himself since is for others.
        const bool hadBegun = Control().GameControlData()->seatTurnStage == SeatTurnStage::Begun;
        Reset();
        const auto player = CurrentPlayer();
        CoroutineCaller::Instance()->Call(LedSequenceRunner::EnterRound(player->curPos));
        GameSaveMgr::Instance()->BeginHalfTurn();  // what goes off under him may ruin him
        // First comes what else the turn begins with: its banner, when the menu has closed, and a card.
        if (!hadBegun && player->MovementService().StandsOnTrap())
            co_await engine::Until([] {
                const auto* main = MainScreen();
                return !BotTurnRunner::IsPaused() &&
                       !(main && (main->IsBehindNotices() || main->IsCardGainPlaying()));
            });
        if (version != entryVersion) co_return;
        ContinueEnterRound(player, !hadBegun);
    }

    static Routine ShowPendingOutPrisonAnim() {
        const auto player = CurrentPlayer();
        player->pendingOutPrisonAnim = false;
        GameSaveMgr::TrySaveGameData();
        const auto closed = std::make_shared<bool>(false);
        UIPanelMgr::ShowPrisonAnimPanel(player, false, [closed] { *closed = true; });
        co_await engine::Until([closed] { return *closed; });
    }

    static void Reset() {
        const auto player = CurrentPlayer();
        MessageProcessor::Instance()->ResetDice();
        player->isTwiceSameDice = false;
        // A game that was closed during this turn has counted the effects down already.
        auto& stage = Control().GameControlData()->seatTurnStage;
        if (stage == SeatTurnStage::DueAndCountedDown || stage == SeatTurnStage::Begun)
            player->MovementService().BeginTurn();
        else
            player->EnterRound();
        if (stage != SeatTurnStage::Begun) stage = SeatTurnStage::DueAndCountedDown;
        if (auto* main = MainScreen()) main->PrepareRoundTips();
        UIPanelMgr::RefreshMainUI();
        RoleChargeUtil::TryConvertPendingChargeForCurrentPlayer();
    }

    static void ContinueEnterRound(const std::shared_ptr<PlayerData>& player, bool setsOffTraps) {
        using enum PlayGameProcedure;
        const auto robotVoice = [player] {
            if (player->isBot) SoundMgr::Instance()->PlayRobotRoundVoice(player);
        };
        auto& movement = player->MovementService();
        if (player->TotalRestRound(false) >= 1) {
            if (!setsOffTraps || !movement.ActiveBombDuckDileiEnterRound([] { GoTo(RestRound); }))
                GoTo(RestRound);
        } else if (player->needStayPrisonRound >= 1) {
            robotVoice();
            GoTo(InPrison);
        } else {
            const auto begin = [player, robotVoice] {
                if (player->TotalRestRound(false) >= 1) return GoTo(RestRound);
                robotVoice();
                GoTo(WaitUsePropOrThrowDice);
            };
            if (setsOffTraps)
                movement.ActiveDileiEnterRound(begin);
            else
                begin();
        }
    }

    int entryVersion = 0;
    engine::RoutineHandle entryCoroutine;
};

class RestRoundState : public IGameState {
public:
    void OnEnter() override {
        LogInfo("进入跳过回合状态");
        MessageProcessor::Instance()->ResetDice();
        auto sound = SoundMgr::Instance();
        sound->StopLoopShortSound(ShortSound::DiceRolling);
        UIPanelMgr::RefreshMainUI();
        AfterVoice(
            [](auto heard) { SoundMgr::Instance()->PlayRequiredRoleNameVoice(CurrentPlayer(), heard); },
            [] {
                AfterVoice(
                    [](auto heard) { SoundMgr::Instance()->PlaySystemVoice(SystemVoice::SkipRound, heard); },
                    SkipRestRound);
            });
    }
    void OnExit() override { LogInfo("退出跳过回合状态"); }

private:
    static void SkipRestRound() {
        const auto player = CurrentPlayer();
        GameSaveMgr::Instance()->BeginHalfTurn();
        player->SkipRound();
        LedSequenceRunner::RefreshRestRoundActor(*player);
        Control().MarkSeatPlayed();
        Control().NextPlayer();
    }
};

class DiceOutPrisonState : public IGameState {
public:
    void OnEnter() override {
        UIPanelMgr::RefreshMainUI();
        const auto player = CurrentPlayer();
        if (player->dice1 == player->dice2) {
            player->ClearRestRound();
            player->MovementService().SetNextPos(player->dice1, player->dice2, true, true, false, true,
                                                 false);
            SoundMgr::Instance()->PlaySystemVoice(SystemVoice::DiceSameFree);
            UIPanelMgr::ShowPrisonAnimPanel(player, false,
                                            [] { CurrentMovement().ContinueAfterDiceResultMove(); });
            return;
        }
        const int stay = player->needStayPrisonRound;
        player->SkipRound();
        if (stay > 0 && player->needStayPrisonRound == 0) player->pendingOutPrisonAnim = true;
        AfterVoice(
            [](auto heard) { SoundMgr::Instance()->PlaySystemVoice(SystemVoice::DiceDifferent, heard); },
            [] { Control().NextPlayer(); });
    }
};

void EnterSuperSkip() {
    const auto player = CurrentPlayer();
    --player->SuperSkipRemainRound;
    auto& movement = player->MovementService();
    movement.SetNextPos(player->SuperSkipStep, 0, false, false, true, true, true);
    movement.ArmCollisionRest();
    if (!player->CardService().ActivePathTrap()) movement.ChangeToWaitMovePieceAfterPassCardShop();
}

}  // namespace

void ZantorGameStateMachine::RegisterRoundStates() {
    using enum PlayGameProcedure;
    const auto mark = [this](PlayGameProcedure key, const char* name, const char* entering = "",
                             const char* leaving = "", std::function<void()> enter = nullptr) {
        RegisterState(key, std::make_shared<MarkerState>(name, entering, leaving, std::move(enter)));
    };
    RegisterState(EnterRound, std::make_shared<EnterRoundState>());
    RegisterState(RestRound, std::make_shared<RestRoundState>());
    RegisterState(DiceGetFree, std::make_shared<DiceOutPrisonState>());
    mark(SuperSkip, "SuperSkipState", "", "", EnterSuperSkip);
    mark(InPrison, "InPrisonState", "", "", [] { UIPanelMgr::RefreshMainUI(); });
    mark(WuGuiRound, "WuGuiRoundState", "", "", [] {
        UIPanelMgr::RefreshMainUI();
        GoTo(WaitUsePropOrThrowDice);
    });
    mark(DileiRest, "DileiRestState", "进入被地雷炸休息状态", "退出被地雷炸休息状态");
    mark(ZhaDanRest, "ZhaDanRestState", "进入被炸弹炸休息状态", "退出被炸弹炸休息状态");
    RegisterState(FirstAlloctAsset, std::make_shared<FirstAlloctAssetState>());
    mark(Guide, "GuideState");
}

void FirstAlloctAssetState::OnFirstAlloctAssetDone() {
    CurrentPlayer()->isFirstAssetAlloctDone = true;
    if (auto* main = MainScreen()) main->RequestSwitchBackAnimationOnNextEnterRound();
    GoTo(PlayGameProcedure::EnterRound);
}

}  // namespace Zantor
