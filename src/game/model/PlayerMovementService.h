// How a player's piece moves and what comes of it.
//
// A move goes through these steps, each the close callback of what the one before has shown:
//
//     a destination is set      dice, cards and events; traps and pets on the way may cut it short
//     ContinueAfterDiceResultMove   shows such a trap, or offers what move cards and the frog may change
//     PutdownPiece              the piece stands on the board: effects of the way, new position, treasure
//     CheckReachDestination     traps on the square, one after the other
//     ReachDestination          the square itself: buy, pay, or a turn state that goes on by itself
//
// It ends with GameControlMgr's NextPlayer, or with the bankruptcy that a payment began. Every destination is
// settled once.
//
// Positions count clockwise and wrap. A reversed player travels counter-clockwise.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "game/GameTypes.h"
#include "game/model/Ring.h"

namespace Zantor {

struct PassExpenseData;
struct PlayerData;
struct PlotData;
struct SpecialExpenseReceiver;
struct UISpecialExpenseParam;

class PlayerMovementService {
public:
    using Action = std::function<void()>;
    using Players = std::vector<std::shared_ptr<PlayerData>>;
    using Plots = std::vector<std::shared_ptr<PlotData>>;

    static constexpr int StartPlotId = Ring::Start, CardShopPlotId = Ring::CardShop;
    static constexpr int MaxPassExpenseDisplayCount = 3;
    static constexpr int GuanXingExtraRange = 2;

    explicit PlayerMovementService(std::shared_ptr<PlayerData> player);
    ~PlayerMovementService();
    PlayerMovementService(const PlayerMovementService&) = delete;

    const std::shared_ptr<PlayerData>& Player() const { return _player; }

    bool ledFanZhuan = false;  // the move now set up goes counter-clockwise

    // Nothing of an earlier turn holds this one, not even a panel that never answered.
    void BeginTurn() { destinationSettled = presentingPassStartReward = false; }
    // The piece was put down for the destination last set. What it does afterwards is no move.
    bool IsDestinationSettled() const { return destinationSettled; }

    // --- Destinations. None of these moves the piece; the last one set before the put-down counts.

    // So many steps in the direction of travel. checkExtraRound has no effect.
    void SetNextPos(int dice1, int dice2, bool setDice, bool addMoveStep, bool checkExtraRound,
                    bool checkPath, bool triggerBombDuckDileiWithoutStopping);
    void SetNextPosByCurrentDirection(int nextPos);      // from curPos to curPos + 36 is a whole lap
    void SetNextPosByCurrentDirectionStep(int step);     // negative: against the direction of travel
    void SetNextPosByShortestPath(int nextPos);          // a tie goes clockwise
    void SetCardDestinationByShortestPath(int nextPos);  // may push players aside on the way
    void SetAdventureDestination(int nextPos);  // the same; backwards over the start counts as passing it
    void ArmCollisionRest();                    // this move pushes players aside, if a card says so

    void SetDice(int dice1, int dice2);
    int MoveStepInTravelDirection() const;  // of the last destination; negative where it led against it
    int GetDiceMoveStep() const;
    void RevertNextPos();  // takes the last destination back, with all that it cost

    // When a second destination replaced the first one within a move: only its steps count.
    static void ReplacePreliminaryMoveStep(PlayerData& player, int preliminaryMoveStep,
                                           int totalMoveStepBeforeRecalculation,
                                           int passStartMoveStepBeforeRecalculation,
                                           int passCardShopMoveStepBeforeRecalculation);

    static bool HasInitializedGameBoard();
    static int NormalizePlotPos(int pos);
    static int GetCurrentDirectionStepCount(int fromPos, int normalizedToPos, int rawToPos, bool clockwise);
    static bool IsCounterClockwiseShorter(int fromPos, int toPos);
    static int GetShortestPathStepCount(int fromPos, int toPos);
    bool IsMoveCounterClockwise(int moveStep) const;
    int ClampPetMoveSteps(int moveStep, bool clockwise);  // where another player's pet stops the move

    static void NotifyPlayerBuffChanged(const std::shared_ptr<PlayerData>& player);
    static int GetCardEffectParam(CardType cardType, int defaultValue);

    // --- What lies on the way.

    // The start is passed both ways when the move ends there, else only clockwise. The card shop is passed
    // only by going on behind it, and only when the players want to.
    static bool ShouldTriggerStartReward(int fromPos, int toPos, bool clockwise, int moveStep);
    static bool HasClockwisePathTouchedStart(int from, int moveStep);
    bool ShouldTriggerPassedCardShop(int fromPos, int toPos, bool clockwise, int moveStep) const;
    static bool HasClockwisePathTouchedCardShop(int from, int moveStep);
    static bool IsPassCardShopEnabled();

    void EnsureCurrentMovePassPlotTriggers();
    void SyncCardShopPassTriggerWithCurrentSetting();

    void ChangeToWaitMovePieceAfterPassCardShop();
    void ResolvePathTrapOrGotoWaitPickupPiece();

    // One salary for each pass of the start, shown when the turn is about to end. True while one is shown.
    bool TryShowPassStartRewardAfterDestination();
    bool PassStartRewardLandedOnStart() const { return passStartRewardLandedOnStart; }
    void CompletePassStartRewardAfterDestination();

    // --- Choosing another destination after the dice.

    void ContinueAfterDiceResultMove();
    void
    CheckChongFengOrChooseDistination();  // the first that is active: double step, GuanXing, SuiXin, frog
    void GotoWaitPickupPiece();
    void ConfirmDestination(engine::Routine lights);  // they end when the piece is there, if not before
    bool HasPriorityMoveCardSelection() const;
    void ClearPendingMoveCardJumpFrogPassive();

    std::shared_ptr<PlotData> GetCurrentDirectionPlotByStep(int step) const;
    Plots BuildCurrentDirectionPlotsBySteps(const std::vector<int>& steps) const;
    std::vector<int> BuildPassiveWaPlotIds(const std::vector<int>& candidateSteps,
                                           const std::vector<int>& baseSteps) const;
    std::map<int, int> BuildJumpFrogOffsets(int basePlotId) const;
    int GetCurrentDirectionStepToPlot(int plotId) const;
    void SortSelectPlotsByMoveDirection(Plots& plots) const;
    bool IsSelectPlotSortClockwise() const;

    // --- Arrival.

    void PutdownPiece();
    void CheckReachDestination();
    void ReachDestination(const std::shared_ptr<PlotData>& newPlot);
    void ReachCardShop();

    // Misfortune goes over to whom the piece passed, at the end of the turn.
    bool HasPendingMisfortuneTransferAfterDestination() const {
        return pendingMisfortuneTransferAfterDestination != nullptr;
    }
    engine::Routine SettleMisfortuneAfterDestination();

    void MarkPendingForcedMoveCardTriggerAnim(CardType cardType);
    static std::string GetForcedMoveCardTriggerAnimName(CardType cardType);
    void PlayPendingForcedMoveCardTriggerAnim(Action onComplete);

    void ShowBaoZhaAnim(CardType cardType, Action action);
    void ShowBaoZhaPanel(Players damagePlayers, Players baohuzhaoPlayers, CardType cardType, Action action);
    static std::string GetExplosionRestTips(CardType cardType);
    static int GetExplosionRestRound(CardType cardType);

    // --- Around a move.

    // The traps where the player stands when his turn begins. The first runs the action in any case, now or
    // when it has shown something; the second, for a resting player, only when it returns true.
    bool ActiveDileiEnterRound(Action action);
    bool ActiveBombDuckDileiEnterRound(Action action);
    bool StandsOnTrap() const { return GoesOff(CurrentPlot()); }
    void ResetSuperSkipRemainRound();

    // --- Squares that can be owned.

    void ReachCity();
    void ReachShoppingPlaza();
    void ReachHotel();
    void ReachReturnStation();
    void ReachPropFactory();
    bool IsCanBuyOrUpgrade();
    void OpenBuyPlotPanel();
    static std::string GetBuyOrUpgradePanelName(const std::shared_ptr<PlotData>& plot);
    bool TryHandleOwnerCannotCollectRent(const std::shared_ptr<PlotData>& plot);
    static Plots GetRentPlotsForOwner(const std::shared_ptr<PlayerData>& owner, int country);
    static std::vector<int> BuildPassExpenseCounts(const Plots& plots, bool combineAsSinglePayment);
    void ShowPassExpense(const std::shared_ptr<PlayerData>& getPlayer, const Plots& plots, Action onClose,
                         bool combineAsSinglePayment);
    void ShowMaxLevelPlotReward(const std::shared_ptr<PlotData>& plot);
    void ShowPlotMaxLevelRewardThen(const std::shared_ptr<PlotData>& plot, Action onComplete);
    void TryUpgradeCurrentPlotAfterRent(const std::shared_ptr<PlotData>& currentPlot);
    static bool IsOwnerRentExemptPlot(const std::shared_ptr<PlotData>& plot);
    static bool IsOwnerUnableToCollectRent(const std::shared_ptr<PlayerData>& owner);

    // --- The special street: whoever stops there deals with the square first, then pays every other owner.

    void ReachSpecialStreet();
    std::vector<SpecialExpenseReceiver> GetSpecialStreetRentReceivers() const;
    Plots GetSpecialStreetPlotsClockwise(const Plots& streetPlots) const;
    static int GetClockwiseDistance(int from, int to);
    bool CanCollectSpecialStreetRent(int ownerRoleId) const;
    void ShowSpecialStreetExpense(std::vector<SpecialExpenseReceiver> receivers, Action onClose);
    static bool HasSpecialStreetCharge(const std::vector<SpecialExpenseReceiver>& receivers);
    bool HasSpecialStreetRestSettlement(const Plots& streetPlots) const;
    static bool ShouldShowSpecialStreetRestSettlement(const std::shared_ptr<PlotData>& plot,
                                                      const std::shared_ptr<PlayerData>& owner,
                                                      const std::shared_ptr<PlayerData>& payer, int rent);
    static bool IsSpecialStreetPlot(const std::shared_ptr<PlotData>& plot);

    // --- What raises a rent: first the owner's card, then the payer's misfortune.

    static void ApplyNextRentIncrease(PassExpenseData& passData);
    static void ApplyNextRentIncrease(std::vector<SpecialExpenseReceiver>& receivers);
    static int ApplyRentIncrease(int count, int percent);
    static void ConsumeNextRentIncrease(const std::shared_ptr<PlayerData>& owner);
    int ApplyMisfortuneToSettlementToll(int amount, const std::shared_ptr<PlayerData>& owner,
                                        const std::string& settlement) const;
    static void AttachRoleSkillRentAllPlayersIfNeeded(const PassExpenseData& passData);
    static void AttachRoleSkillSpecialRentAllPlayersIfNeeded(const UISpecialExpenseParam& param);
    // From cash, then from the investment; as much as there is. Gives what was paid.
    static int TransferAvailableCashAndInvest(const std::shared_ptr<PlayerData>& from,
                                              const std::shared_ptr<PlayerData>& to, int amount);

private:
    // What a destination replaced. A second one that replaces it within the same move is undone with it.
    struct LastSet {
        std::shared_ptr<PlayerData> player;  // a copy of the whole record
        int lastPlayerRoundSound = -1;
        bool cardShopHandledThisMove = false, ledFanZhuan = false;
        Players pendingCollisionRestPlayers;
        int pendingCollisionRestRound = 0;
        bool settleCollisionRestAfterMove = false;
        std::vector<std::pair<std::shared_ptr<PlotData>, bool PlotData::*>> takenTraps;
    };
    void RecordLastSet();

    void BeginDestination();
    void GoSteps(int moveStep, bool addMoveStep);
    int TakeSprintSteps();
    void RollJumpFrogPassiveForSprint(int addStep);
    bool TravelsClockwise() const;
    std::shared_ptr<PlotData> CurrentPlot() const;
    Players PlayersOnPath(int steps, bool clockwise) const;

    void MarkPassedStart();
    void MarkPassedCardShopIfNeeded();
    void ClearPendingPathTrapState();
    bool ShouldDeferPathTrapUntilSuiXinDestination(int dice1, int dice2, bool setDice) const;
    bool CheckPath(int moveStep);
    void CheckMisfortuneTransfer(int moveStep);
    void ClearPendingMisfortuneTransfer();

    void ContinuePassPlotTriggers();
    void PassCardShop(const char* stage);
    void PassBankGetSalary();
    bool SettlePendingCollisionRestAfterMove(Action onClose);
    void ApplyCollisionRestToPath();
    bool ShowPendingCollisionRestPanel(Action onClose);

    struct DestinationChoice;
    void ShowDestinationChoice(DestinationChoice choice);
    void ReplaceDestination(int moveStep, bool withoutStepsBefore);
    void DoubelStep();
    void StepDoubleJumpFrogPassive();
    void SprintJumpFrogPassive();
    void ShowJumpFrogMoveStepSelection(int baseStep, Action onConfirmAfterSetNextPos);
    void GuanXing();
    void ChooseDistination();
    void JumpFrogPassive();

    void MovePiece();
    void ContinueAfterMove();
    bool CheckDestinationPlot(const std::shared_ptr<PlotData>& newPlot);
    bool GoesOff(const std::shared_ptr<PlotData>& plot) const;
    bool SetOffTrap(const std::shared_ptr<PlotData>& plot, bool arriving, Action action);
    bool SetOffExplosives(const std::shared_ptr<PlotData>& plot, bool arriving, Action action);
    bool CheckZhaDanAttach(const std::shared_ptr<PlotData>& newPlot, Action action);
    void ShowBombDuckDileiReward(const std::shared_ptr<PlotData>& plot, Action action);
    bool HasOthersBombDuckDiLei(const std::shared_ptr<PlotData>& plot) const;
    bool IsOwnBombDuckDiLei(const std::shared_ptr<PlotData>& plot) const;
    void PlaceRoleSkillMinesOnPassedPlots(int oldPos);
    engine::Routine FollowPetThenResolve(int oldPos, int moveSteps, bool clockwise);

    void ReachOwnable(PlayGameProcedure tollState);
    void ContinueAfterCityRent();
    void ShowBuyPlotPanel(const std::shared_ptr<PlotData>& plot, Action onClose);
    void ShowFreePass(Action onClose);
    void PaySpecialStreet();

    std::shared_ptr<PlayerData> _player;
    LastSet lastSet;
    bool destinationSettled = false;

    std::shared_ptr<PlayerData> targetPlayer;  // whom the move now set up would give the misfortune
    int targetPlayerMisfortuneRemainRound = 0;
    std::shared_ptr<PlayerData> pendingMisfortuneTransferAfterDestination;

    std::deque<bool> pendingPassStartRewards;  // one for each pass; whether the move ended there
    bool presentingPassStartReward = false;
    bool passStartRewardLandedOnStart = false;
    bool cardShopHandledThisMove = false;

    engine::RoutineHandle arrivalLightRoutine, destinationLights;
    int petFollowVersion = 0;

    Players pendingCollisionRestPlayers;
    int pendingCollisionRestRound = 0;
    bool settleCollisionRestAfterMove = false;

    bool pendingSprintJumpFrogPassive = false;  // the frog's passive fired when the sprint was added
    int pendingSprintJumpFrogAddStep = 0;
    bool jumpFrogPassiveRolledForMoveCard = false;

    bool triggerBombDuckDileiWithoutStoppingForCurrentMove = false;
    std::string pendingForcedMoveCardTriggerAnimName;

public:
    // --- Uncalled: nothing in the game calls these.
    void SetReturnPos(int returnStep);  // counter-clockwise, with nothing else changed
    int GetClockwiseDistanceToStart() const;
    int GetClockwiseDistanceToCardShop() const;
    bool IsNextPosCardShopPlot() const;
    static std::string GetPlotNamesText(const Plots& plots);

    // A card is cast on the board, and then the choice is lit.
    static engine::Routine PlayGuanXingUseThenSelect(int startSquare, int diceTarget,
                                                     std::vector<int> candidateTargets,
                                                     std::function<int()> getSelectedTarget, bool clockwise);
    static engine::Routine PlaySuiXinUseThenSelect(int startSquare, std::vector<int> candidateTargets,
                                                   std::function<int()> getSelectedTarget, bool clockwise);

    // The owner collects the same rent from everybody, with a panel or without.
    void ShowRoleSkillCollectMoneyPanel(const std::shared_ptr<PlayerData>& owner, int rentAmount,
                                        Action onContinue);
    void CollectRoleSkillExtraRent(const std::shared_ptr<PlayerData>& owner, int rentAmount);

    // The square of the special street is dealt with after the rent, not before.
    void ContinueAfterSpecialStreetRent();

    // The turn states of squares that nobody can own.
    void ReachBank();
    void ReachRandomEvent();
    void ReachPrison();
    void ReachLuckyWheel();
};

}  // namespace Zantor
