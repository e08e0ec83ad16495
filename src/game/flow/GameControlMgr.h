// The game controller: where the app and the turn are, whose turn it is, and the managers of the running
// game. Whoever may run without a game asks haveInstance() first.
//
// The app goes through main procedures; while it plays, a turn goes through the states of the state machine.
// Every wish for another state passes ChangeGameState, which drops what must not happen now.
//
// Work that goes on later (timers, routines, callbacks of panels) keeps the value of a counter and does
// nothing when that has moved on. A new game, the return to game selection and the end of a game move all of
// them.
//
// A failed save never stops the game: it is logged, and the next save tries again.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace Zantor {

struct GameControlData;
struct GameSave;
struct GuideItem;
struct PlayerData;
struct RandomEvent;
class GameStateMachine;
class PlayerCardService;
class PlayerFinanceService;
class PlayerMgr;
class PlayerMovementService;
class PlotMgr;

class GameControlMgr : public SingletonMono<GameControlMgr> {
public:
    using Action = std::function<void()>;
    using Player = std::shared_ptr<PlayerData>;
    using Players = std::vector<Player>;
    using Events = std::vector<const RandomEvent*>;

    static inline bool LogRandomEventSelection = true;
    static constexpr int DefaultBananaMoveStep = 3, DefaultReturnWallMoveStep = 2, DefaultWuGuiMoveStep = 1;
    static constexpr const char* RoundPriceIndexUpConfigKey = "roundPriceIndexUp";

    GameControlMgr();
    ~GameControlMgr() override;

    // --- The record that the saved-game manager holds now, and its parts. None before there is one.
    std::shared_ptr<Zantor::GameSave> GameSave() const;
    std::shared_ptr<Zantor::GameControlData> GameControlData() const;
    Player CurPlayerData() const;
    PlayerCardService* CurCardService() const;
    PlayerMovementService* CurMovementService() const;
    Zantor::PlayerMgr& PlayerMgr() { return *playerMgr_; }
    Zantor::PlotMgr& PlotMgr() { return *plotMgr_; }

    // --- Main procedures, and the life of a game.
    GameMainProcedure MainProcedure() const { return mainProcedure_; }
    void SetMainProcedure(GameMainProcedure procedure) {
        mainProcedure_ = procedure;
    }  // with nothing that goes with it
    void SwitchMainProcedure(GameMainProcedure procedure, bool isOldData = false);

    void NewGame(bool keepBoundDice = false, bool allBotMatch = false);
    void NewAllBotGame();
    void NewRobotGame(int robotCount);
    void StartNextGame();  // the same again, after a finished one
    void ReturnToGameSelection();
    bool IsReturningToGameSelection() const { return isReturningToGameSelection_; }
    void PrepareStartingPlayers();

    // --- Binding dice and pieces.
    Zantor::BindDiceProcedure BindDiceProcedure() const { return bindDiceProcedure_; }
    Zantor::BindPieceProcedure BindPieceProcedure() const { return bindPieceProcedure_; }
    void SwitchBindDiceProcedure(Zantor::BindDiceProcedure procedure);
    void SwitchBindPieceProcedure(Zantor::BindPieceProcedure procedure);
    int PlacedStartCount = 0;  // pieces put on the start square

    // --- Going on with the saved game. Devices that may have lost their charge are charged first.
    void LoadOldGame();
    bool IsPreparingResume() const { return resumeChargePending_ || resumeLoadingPending_; }

    // --- The turn's state.
    virtual PlayGameProcedure GetCurrentState() const;
    virtual void ChangeGameState(PlayGameProcedure state);  // what is refused is dropped without a trace
    // Rises with every entry of a state, at the end of a game and on the return to game selection.
    int BotStateVersion() const { return botStateVersion_; }

    // --- Waits for empty batteries, and what they and the menu hold back.
    bool IsChargingInputBlocked() const;
    bool IsMenuInputBlocked() const;
    bool IsGameplayInputBlocked() const;
    // For a moment the buttons do nothing: the next question has come, and a press may still be for the last.
    void HoldButtons();
    bool IsTurnSwitchButtonBlocked() const;
    engine::Routine WaitForRoundBatteryCharge();
    void EndRoundBatteryCharge();
    void PrepareMoveBatteryCharge(const Player& player);  // holds his move until another state is entered
    bool IsWaitingForMovePieceCharge(int hardwareId) const;
    void OnDiceBatteryLevelLow();
    void OnPieceBatteryLevelLow(int roleId);

    // --- The throw, with faces 1 to 6.
    void MainProcedureDiceResult(int dice1, int dice2);
    bool CanHandleDiceResult(PlayGameProcedure currentState) const;
    // A forced move (banana, return wall, stay, tortoise) that needs no throw, when no card could be used
    // first.
    bool TryAutoApplyPendingForcedMoveCardWithoutDice();
    void StartSelfForcedMoveCard(CardType cardType, Action onStarted);

    // --- The end of a turn, rounds.
    virtual void NextPlayer();
    void HandleSettlement();
    bool TryGetRoundPriceIndexUpPercent(int round, int& priceIndexUpPercent) const;
    // The seat has had its turn: a resumed game goes on behind it.
    void MarkSeatPlayed();

    // --- Bankruptcy and the end of the game.
    virtual void BeginBankruptcy(const Player& player);
    void GoBroke(Player player);
    bool TryEndGameWithoutHumanPlayers();
    Player GetPlayerDataByRoleIdIncludingGoBroke(int roleId) const;
    bool IsAfterTwoPlayersEliminated() const;

    // --- Random events.
    const RandomEvent* GetRandomEvent();  // none when none could happen
    int GetWeightPhase() const;
    void RecordRandomEventOccurrence(const RandomEvent* event);
    bool HasAtLeastUnownedProperties(int minimumCount) const;
    bool CanTriggerSkyDeed() const { return HasAtLeastUnownedProperties(4); }
    bool CanCurrentRoleCharge() const;

    void OnUpdate() override;

private:
    struct ForcedMove;

    static void RemoveSavedGame();
    void DropWaits();  // all that a running game may be waiting for
    void ReplaceStateMachine();
    void HandleCheckGameSave();
    void HandleEnterPlayGame(bool isOldData);
    void StartAllBotMatch();
    void OnBindPieceProcedureChanged(Zantor::BindPieceProcedure procedure);
    engine::Routine WaitAddPlayer();

    void ChargeNextPieceBeforeResume(std::vector<int> roleIds, std::size_t index, int version);
    void ShowLoadingBeforeResume(int version);
    void CompleteLoadOldGame();

    bool HasTurns() const;
    void EnterGameState(PlayGameProcedure state);
    bool CheckGuide(PlayGameProcedure state);
    static bool ShouldResumeStateAfterGuide(const GuideItem* guide);
    bool IsChargeWaiting() const;
    void PrepareRoundBatteryCharge(const Player& player, bool diceLow);
    bool TryWaitForMoveBatteryCharge();
    engine::Routine WaitForMoveBatteryCharge(Player player, int version);
    bool IsCurrentMoveCharge(const Player& player, int version) const;
    void EndMoveBatteryCharge();

    static const std::vector<ForcedMove>& ForcedMoves();
    static const ForcedMove* PendingForcedMove(const Player& player);
    void ApplyForcedMove(const ForcedMove& move, int dice1, int dice2);
    void StartForcedMove(Action onStarted);

    engine::Routine SettleTimeBombAndFinishTurn(Player endingPlayer, int version);
    void SaveWholeTurn();  // the half turn has become one
    void FinishCurrentPlayerTurn();
    void AdvanceToNextPlayer();
    void EnterNewRound();
    void SetCurRound(int round);
    void ShowPriceIndexSettlement(int percent, Action onComplete);

    enum class Fallen { Another, Current, CurrentOnLastSeat };
    void ContinueAfterGoBroke(Fallen fallen);
    void ShowGoBrokeAllPlotUp(const std::string& roleName, Action onComplete);
    void ShowGameEndMessage(const Player& brokePlayer);
    bool BeginGameEnd();

    Events FilterInvalidEvents(Events events) const;
    const RandomEvent* SelectEventByWeight(const Events& events) const;

    GameMainProcedure mainProcedure_ = GameMainProcedure::EnterGame;
    std::unique_ptr<Zantor::PlayerMgr> playerMgr_;
    std::unique_ptr<Zantor::PlotMgr> plotMgr_;
    Zantor::BindDiceProcedure bindDiceProcedure_ = Zantor::BindDiceProcedure::None;
    Zantor::BindPieceProcedure bindPieceProcedure_ = Zantor::BindPieceProcedure::None;
    std::shared_ptr<GameStateMachine> stateMachine_;
    bool isReturningToGameSelection_ = false;

    // Players are known by identity here: the list loses players, and a loaded game replaces them all.
    Player lastBatteryCheckedPlayer_;
    Player roundChargePlayer_;  // whose turn waits for the dice to be charged
    bool roundDiceChargePending_ = false;
    Player moveChargePlayer_;  // whose move waits for the piece to be charged
    bool movePieceChargePending_ = false;
    int moveChargeVersion_ = 0;
    double nextBluetoothDiceBatteryTipTime_ = 0;

    bool resumeChargePending_ = false, resumeLoadingPending_ = false;
    int resumeChargeVersion_ = 0;

    Player buttonTurnPlayer_;
    double turnSwitchButtonBlockedUntil_ = 0;
    int botStateVersion_ = 0;
    bool settlingTimeBombTurnEnd_ = false;
    int timeBombTurnEndVersion_ = 0;
    bool throwHasSetUpMove_ = false;  // a second throw, or giving the first one up, takes that back

public:
    // --- Uncalled: nothing in the game calls these.
    PlayerFinanceService* CurFinanceService() const;
    void ShowInvestSettlement(Action onComplete);
    void ShowAssetRankSettlement(Action onComplete);
    void BindDiceProcedureDiceResult(int dice1, int dice2) const;
    void BroadcastDiceResult(int dice1, int dice2) const;
    static bool HasPendingForcedMoveCard(const Player& player) { return PendingForcedMove(player); }
    static bool IsSettlementRound(int round, int interval) {
        return round >= 1 && interval >= 1 && round % interval == 0;
    }
};

}  // namespace Zantor
