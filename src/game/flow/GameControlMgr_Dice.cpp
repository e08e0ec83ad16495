// A throw, and the four cards that move a player without one.
#include "board_link/MessageProcessor.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMovementService.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/UIPrison.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

using engine::LogInfo;

// In the order in which pending ones are applied, one for each throw.
struct GameControlMgr::ForcedMove {
    int PlayerData::* counter;
    CardType card;
    int step;  // negative: against the direction of travel
};

const std::vector<GameControlMgr::ForcedMove>& GameControlMgr::ForcedMoves() {
    static const std::vector<ForcedMove> moves{
        {&PlayerData::BananaRound, CardType::Banana, DefaultBananaMoveStep},
        {&PlayerData::ReturnWallRound, CardType::ReturnWall, -DefaultReturnWallMoveStep},
        {&PlayerData::StayRound, CardType::TingLiu, 0},
        {&PlayerData::WuGuiRound, CardType::WuGui, DefaultWuGuiMoveStep},
    };
    return moves;
}

const GameControlMgr::ForcedMove* GameControlMgr::PendingForcedMove(const Player& player) {
    if (player)
        for (auto& move : ForcedMoves())
            if ((*player).*move.counter > 0) return &move;
    return nullptr;
}

bool GameControlMgr::CanHandleDiceResult(PlayGameProcedure currentState) const {
    return !IsGameplayInputBlocked() &&
           MessageProcessor::IsDiceInputAllowed(mainProcedure_, bindDiceProcedure_, currentState);
}

void GameControlMgr::MainProcedureDiceResult(int dice1, int dice2) {
    const PlayGameProcedure state = GetCurrentState();
    const Player player = CurPlayerData();
    if (IsGameplayInputBlocked() || InputHolds::Any() || mainProcedure_ != GameMainProcedure::PlayGame ||
        GuideUtil::IsDiceInputBlockedByGuide() || !CanHandleDiceResult(state) || !player)
        return;

    auto ui = GameUIMgr::Instance();
    if (ui->IsActive("UIPrison")) {
        LogInfo("{0} 监狱 投出骰子: {1}, {2}", player->LogName(), dice1, dice2);
        if (auto* prison = ui->GetPanel<UIPrison>()) prison->OnDiceResult(dice1, dice2);
        return;
    }
    LogInfo("主界面 {0}投出骰子：{1}, {2}", player->LogName(), dice1, dice2);
    GameSaveMgr::Instance()->BeginHalfTurn();
    PlayerMovementService& movement = player->MovementService();
    if (throwHasSetUpMove_) movement.RevertNextPos();  // the throw before this one no longer counts

    const bool rests = player->TotalRestRound(true) > 0;
    const ForcedMove* forced = rests ? nullptr : PendingForcedMove(player);
    if (rests)
        movement.SetDice(dice1, dice2);
    else if (forced)
        ApplyForcedMove(*forced, dice1, dice2);
    else
        movement.SetNextPos(dice1, dice2, true, true, true, true, false);
    throwHasSetUpMove_ = !rests;
    MarkSeatPlayed();

    const PlayGameProcedure result = rests ? PlayGameProcedure::DiceGetFree : PlayGameProcedure::DiceResult;
    const auto showResult = [result] {
        if (Instance()->GetCurrentState() == PlayGameProcedure::DiceStopping)
            Instance()->ChangeGameState(result);
    };
    auto* main = ui->GetPanel<UIMainUI>();
    if (state == PlayGameProcedure::DiceStopping) {
        main ? main->QuickStopDiceStoppingAnimation(showResult) : showResult();
    } else if (state == PlayGameProcedure::PickUpDices) {
        ChangeGameState(PlayGameProcedure::DiceStopping);
        main ? main->PlayDiceStoppingAnimation(showResult) : showResult();
    } else {
        ChangeGameState(result);
    }
}

void GameControlMgr::ApplyForcedMove(const ForcedMove& move, int dice1, int dice2) {
    const Player player = CurPlayerData();
    PlayerMovementService& movement = player->MovementService();
    GameSaveMgr::Instance()->BeginHalfTurn();
    movement.SetDice(dice1, dice2);
    if (move.card == CardType::ReturnWall)
        movement.SetNextPosByCurrentDirectionStep(move.step);
    else
        movement.SetNextPos(move.step, 0, false, false, true, true, false);
    movement.ArmCollisionRest();

    --((*player).*move.counter);
    if (move.card == CardType::WuGui) LedSequenceRunner::RefreshWuGuiActor(*player);
    if (move.card == CardType::TingLiu) player->ForceCurrentPlotSettlement = true;
    player->ForceMoveCardBlockedThisRound = true;
    movement.MarkPendingForcedMoveCardTriggerAnim(move.card);
    MarkSeatPlayed();
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(player->roleId));
    if (dice1 > 0)
        LogInfo("[{0}] {1} dice result ignored and forced move applied.", move.card, player->LogName());
    else
        LogInfo("[移动卡] {0} 触发{1}，无需投骰，移动{2}格", player->LogName(), move.card, move.step);
}

bool GameControlMgr::TryAutoApplyPendingForcedMoveCardWithoutDice() {
    const ForcedMove* move = PendingForcedMove(CurPlayerData());
    // Who can use a card may do so first; the forced move then takes the place of the throw. Behind the menu
    // nothing can be used, so that it doesn't tell.
    if (!move || IsMenuInputBlocked() || CurCardService()->HasUsableRoundAction()) return false;
    ApplyForcedMove(*move, 0, 0);
    // As if he had used the card just now: nobody throws while a trap on the way is shown.
    ChangeGameState(PlayGameProcedure::UseCardDone);
    StartForcedMove(nullptr);
    return true;
}

void GameControlMgr::StartSelfForcedMoveCard(CardType cardType, Action onStarted) {
    for (auto& move : ForcedMoves()) {
        if (move.card != cardType) continue;
        ApplyForcedMove(move, 0, 0);
        StartForcedMove(onStarted);
    }
}

// A trap on the way is shown first. It leads on by itself, and ends the use of the card.
void GameControlMgr::StartForcedMove(Action onStarted) {
    CurMovementService()->PlayPendingForcedMoveCardTriggerAnim([onStarted] {
        if (Instance()->CurCardService()->ActivePathTrap()) return;
        Instance()->ChangeGameState(PlayGameProcedure::WaitMovePiece);
        if (onStarted) onStarted();
    });
}

}  // namespace Zantor
