// Stands between the board and the game: sends the game's requests, and makes moves, throws, button presses,
// card swipes and charged devices out of what the board reports.
//
// People shake the table, lift two pieces at once, throw one die only or open the menu in the middle of a
// throw. So whatever acts on the game is done a little later, from the main-thread queue, and carries the
// counter that it depends on; a reset moves the counter on, and the step does nothing:
//
//   the judge's round          steps of one throw
//   _diceInputSourceVersion    steps of the board's dice on the charger; other dice are used now
//   _gameplayInputVersion      swiped cards; the menu was opened
//   _pieceReportVersion        decisions about a piece's report; moves were stopped or begun anew
//   _chargerReportVersion      binding a piece; the charger has reported something newer
//
// A piece is known by its hardware id, which is its role id - 1; a die of the board by its place in the list
// of the two that were bound.
#pragma once
#include <array>
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "board_link/BoardRequests.h"
#include "board_link/DiceButtonShakeGuard.h"
#include "board_link/DiceRollJudge.h"
#include "board_link/PieceMotionDiagnostics.h"
#include "board_link/PieceMotionSyncFilter.h"
#include "devices/SpecialDiceMgr.h"
#include "foundation/SingletonMono.h"
#include "game/GameTypes.h"

namespace Zantor {

struct PlayerData;
class UIPanelBase;

class MessageProcessor : public SingletonMono<MessageProcessor>,
                         public BoardRequests,
                         protected DiceRollJudge::Game {
public:
    using Player = std::shared_ptr<PlayerData>;

    MessageProcessor();

    // Limits are applied to these when the processor starts. Milliseconds, and the pieces' own measure of how
    // strongly they were moved.
    float pieceSyncWindowMs = 150;
    int pieceNormalMoveMinRange = 800, pieceSyncPeerMaxRange = 350;
    float pieceNormalMoveRangeRatio = 3;
    float pieceSyncPeerMaxDurationMs = 450, pieceSyncPeerCompletionWaitMs = 300;
    float selectionButtonGuardBeforeMs = 150, selectionButtonGuardAfterMs = 350;
    float selectionButtonShakeMaxMs = 800;

    // --- Devices. A new game calls Reset, ResetDeviceIds and ResetDice, in this order.
    void Reset();           // all that is under way
    void ResetDeviceIds();  // the bound devices: others will be bound
    void LoadDeviceIdsFromSaveData();

    void OnBoardConnected();
    void ParseNotificationMessage(const std::string& bytes);

    // --- Buttons and cards.
    void ResetButtonState();  // no button is held
    bool CanHandleCardSwipe() const;
    bool CanInterruptMainDiceRollForCard(PlayGameProcedure state) const;
    bool ShouldDiscardDiceForCardSwipe(PlayGameProcedure state) const;
    bool TryEnterSelectCardBySwipe();
    void EnterSelectCardBySwipe();

    // --- The charger, and batteries as far as they were reported.
    void ResumePieceChargeBinding();  // a panel shows that wants to know what lies there
    void ResumeDiceChargeBinding();
    void ReplayCurrentChargePower();
    bool IsDeviceOnCharge(Protocol::DeviceType type, std::uint32_t hardwareId) const;
    std::optional<DiceBattery> TryGetLowBatteryDice() const;  // the first that needs charging
    std::optional<unsigned> TryGetLowBatteryPiece(const Player& player) const;
    std::string GetLatestDeviceBatterySummary() const;

    // --- Dice.
    static bool IsDiceInputAllowed(GameMainProcedure mainProcedure, BindDiceProcedure bindDiceProcedure,
                                   PlayGameProcedure state);
    bool HasDiceResult() const { return judge_.HasDiceResult(); }  // the throw has been taken
    void ResetDice();                                              // the next throw counts
    // From the smart dice: the index is 0 or 1. Tests of the dice listen here.
    virtual void HandleSpecialDiceReport(int index, const Protocol::DiceStatus& report);
    void OnDiceInputModeChanged();  // the throws come from other dice from now on
    void ResetDiceInputSource();
    void ResetGameplayInputForMenu();  // when the menu opens, and again when it closes
    void CancelDiceForMainCardUse();   // a card is used in place of the throw
    // The main screen may throw by itself, over and over, to test its dice: switched off.
    static bool TryStartMainUiDiceLoopTest() { return false; }

    // --- Moves of the pieces.
    void BeginPieceMoveWindow();  // the current player may move from now on
    void StopPieceMovement();     // until the next Reset
    void ClearPieceMoveObservationsForCharge();
    void ObserveStandingPieces();  // the next lift of each that nobody holds counts

    // --- Moves that begin while the destination is still being chosen. What the player does with his piece
    // meanwhile is kept, and counts once the choice is closed and the game waits for the move. There is one
    // selection at a time; a later one makes the version of an older one void, and 0 is never valid.
    int BeginDestinationSelection();
    void ConfirmDestinationSelection(int version, int targetPlot);
    void CloseDestinationSelection(int version);
    void BeginCardDestinationPresentation();  // a card chooses by itself
    void CancelCardDestinationPresentation();
    bool HasCompletedDestinationSelectionMove() const;

    void OnStarted() override;
    void OnDestroyed() override;

protected:
    static constexpr unsigned LowPowerValue = 10, DiceLowPowerValue = 10, NoPower = 255;  // percent
    static constexpr double DiscardDiceReportsMaxDuration = 5;                            // seconds
    static constexpr double Never = std::numeric_limits<double>::infinity();

    struct ChargerDevice {
        std::uint32_t HardwareId = 0;
        Protocol::DeviceType Type = Protocol::CHARGER;
        unsigned Power = NoPower;
        bool IsConnected = false;

        bool Is(Protocol::DeviceType type, std::uint32_t id) const {
            return IsConnected && Type == type && HardwareId == id;
        }
    };
    // The last report of a piece, as a decision about it needs it.
    struct PieceStatusData {
        static constexpr int Unknown = 100;
        std::uint32_t Id = 0;
        int Status = 0, lastStatus = Unknown;
        // Of the very report that is decided upon.
        PieceMotionSyncFilter::EdgePtr MotionEdge;
        std::int64_t DiagnosticSequence = 0;
        double DiagnosticReceivedMs = 0;
    };
    // Whose move it is. It is over when any of these has changed.
    struct MoveOwner {
        Zantor::MessageProcessor::Player Player;
        int Round = 0, StartPlot = 0;

        static MoveOwner Current();
        bool IsCurrent() const;
    };
    // A lift and, sooner or later, a put-down of the current player's piece.
    struct PendingPieceMove : MoveOwner {
        int TargetPlot = -1;  // any
        std::uint32_t HardwareId = 0;
        bool IsHeld = true;
        PieceMotionSyncFilter::EdgePtr PickupEdge, PutdownEdge;
        std::int64_t DiagnosticSequence = 0, DiagnosticPickupSequence = 0;
        double DiagnosticPickupMs = 0;
        std::string DiagnosticDecision;
    };
    using PendingMove = std::shared_ptr<PendingPieceMove>;
    struct DestinationSelectionMove : MoveOwner {
        int Version = 0;
        int TargetPlot = -1;  // not chosen yet
        bool Closed = false;  // the move may be applied
        bool ConfirmOnMoveWindow = false;
        std::optional<double> ChargeFullAtMs;  // the piece comes back from the charger
        PendingMove Move;
    };
    enum class SelectionShake { None, Wait, Shake };
    using Step = std::function<void()>;

    // Steps for later; they are not run once the processor is gone.
    void Post(Step step);
    void PostForBoardDice(Step step);  // nor when other dice are used by then
    void PostForRound(Step step);      // nor when another throw has begun

    // Devices
    void Dispatch(const Protocol::Notification& notification);
    void RegisterDeviceId(Protocol::DeviceType type, std::uint32_t hardwareId);
    void GiveBackDicePlace(std::uint32_t hardwareId);
    int GetPieceIndexByHardwareId(std::uint32_t hardwareId) const;  // -1 for none
    int GetDiceIndexByHardwareId(std::uint32_t hardwareId) const;
    void LoadBoardDiceIds();
    void ResetPieceMoves();

    // Buttons and cards
    void ApplyButtonState(int state);
    void HandleButtonEvents(const Protocol::ButtonEventBatch& batch);
    bool TryOpenMenuByBoardButtons();
    void HandleCardEvent(const Protocol::CardStatusNotify& card);
    void HandleCard(int cardId);

    // Charger
    void HandleChargerEvent(const Protocol::ChargerStatus& report, bool replay);
    void DeferChargerReport(const Protocol::ChargerStatus& report);
    void PromptToHoldPressed(const Protocol::ChargerStatus& report, bool replay);
    UIPanelBase* GetHoldPromptPanel(std::optional<Protocol::DeviceType> type,
                                    std::optional<std::uint32_t> id) const;
    void HandleDeviceChargeDisconnect();
    void ProcessPieceChargePlacement();
    void HandleBindPieceChargePlacement(int index, std::uint32_t id, unsigned power);
    void OnPieceCharging();
    void ProcessDiceChargePlacement();
    void ProcessBindingDiceCharge(int index, std::uint32_t id, unsigned power);
    void OnDiceCharging(int index);
    void PlayRuntimeChargeDoneSound();
    void CacheBatteryLevel(Protocol::DeviceType type, std::uint32_t id, unsigned level);
    void CheckDiceBatteryLevel(const Protocol::DiceStatus& report);
    void CheckPieceBatteryLevel(const Protocol::PieceStatus& report);

    // Dice
    bool IsCurrentBoardDiceSource(int version) const;
    void HandleDiceReport(const Protocol::DiceStatus* report, int directIndex);
    bool IsDiceInputLocked() const;
    std::string DescribeDiceLock(const char* format) const;
    bool IsValidDiceState() const override;
    bool CanShowRelease() const override;
    void OnAllDiceRolling() override;
    void OnDiceReleased(const std::string& source) override;
    void OnDiceResult(int dice1, int dice2) override;
    void HandleDiceResult(int dice1, int dice2);
    void OnThrowBegunAnew() override;
    void OnOneDieThrown(const std::string& reason) override;
    void AskToThrowAgain();
    void OnDiceIncident(const std::string& reason);
    engine::Routine PleaseThrowAgainMonitor(int round);
    bool TryRecoverMissingPeerResult(double now);
    bool TryRecoverRollingDice(bool onlyNumbered);
    void MarkCurrentDiceRollInvalidForRetry(const std::string& reason);
    void StartDiscardDiceReportsUntilStable();
    void ResetDiscardDiceReportsState();
    bool ShouldIgnoreDiscardedDiceReport(int index, const Protocol::DiceStatus& report);
    void DiscardDiceForCardSwipe();

    // Pieces
    void HandlePieceReport(const Protocol::PieceStatus& report);
    void UpdatePieceStatus(const Protocol::PieceStatus& report, int index);
    void HandlePieceStatus(const PieceStatusData& data, int index);
    bool IsBlockedForCharge(const PieceStatusData& data);
    bool TryBufferForSelection(const PieceStatusData& data);
    void HandleStartPlacement(const PieceStatusData& data, int index);
    void ObserveStanding(std::uint32_t id);
    bool IsCurrentPlayerPiece(std::uint32_t id) const;
    bool HasPendingCurrentPlayerMove() const;
    bool IsPendingPieceMoveValid(const PendingMove& move) const;
    bool IsPieceMoveBlockedByPanel() const;
    PendingMove CreatePendingPieceMove(const PieceStatusData& data, int targetPlot) const;
    void RecordPendingPieceReport(PendingPieceMove& move, const PieceStatusData& data);
    void StartPendingPieceMove(const PendingMove& move);
    engine::Routine WaitForPendingPieceMove(PendingMove move);
    void TryApplyPendingPieceMove(const PendingMove& move);
    PieceMotionSyncFilter::MoveDecision Evaluate(const PendingPieceMove& move,
                                                 PieceMotionSyncFilter::MoveEvidence& evidence) const;
    bool IsPieceObservationComplete(const PendingPieceMove& move) const;
    std::string PieceDiagnosticContext() const;
    void TracePieceReport(const PieceStatusData& data, const std::string& decision) const;
    void TracePendingPieceMove(PendingPieceMove& move, const std::string& decision) const;
    void LogSynchronousPieceMove(const PendingPieceMove& move,
                                 const PieceMotionSyncFilter::MoveEvidence& evidence) const;

    // Destination selection
    using SelectionPtr = std::shared_ptr<DestinationSelectionMove>;
    engine::Routine WaitForDestinationSelection(SelectionPtr selection);
    bool UpdateDestinationSelection(const SelectionPtr& selection);  // false when it is over
    SelectionShake EvaluateSelectionButtonShake(const PendingPieceMove* move,
                                                std::optional<double>& buttonDeltaMs) const;
    void LogSelectionMove(const std::string& kind, const PendingPieceMove& move,
                          std::optional<double> buttonDeltaMs) const;

    int _notificationListener = 0, _responseListener = 0;

    // Devices that were bound, in the order of their binding.
    std::vector<std::uint32_t> _pieceIds, _diceIds;

    int _buttonState = 0;            // bits of those held
    bool _menuShortcutHeld = false;  // the menu was opened by two buttons, and they are still down
    int _gameplayInputVersion = 0;

    ChargerDevice _chargerDevice;
    bool _holdPressedPromptPlayed = false;  // for the present contact
    int _holdPromptContactVersion = 0;
    std::optional<Protocol::ChargerStatus> _deferredBindingChargerStatus;
    int _chargerReportVersion = 0;
    std::optional<std::uint32_t> _bindingPieceContactDeviceId;
    std::set<std::uint32_t> _chargeCompleteEvents;  // told as full since they were placed
    std::map<std::uint32_t, unsigned> _latestPieceBatteryLevels, _latestDiceBatteryLevels;

    DiceRollJudge judge_{*this};
    int _diceInputSourceVersion = 0;
    int _diceDiagnosticIncident = 0;
    // While the old throw of a die may still report, nothing is judged. Open while there is a time.
    std::array<bool, DiceRollJudge::DICE_COUNT> _discardingDiceIndexes{};
    std::optional<double> _discardDiceReportsStartTime;

    PieceMotionDiagnostics _pieceDiagnostics;
    PieceMotionSyncFilter _pieceMotionSync{150};
    DiceButtonShakeGuard _selectionButtonGuard;
    std::map<int, PieceStatusData> _pieceStatusDic;  // by index
    std::set<std::uint32_t> _menuHeldPieces;         // lifted while the menu was open
    std::set<std::uint32_t> _placedStartPieces;
    PendingMove _pendingPieceMove;
    double _pieceMoveWindowOpenedAt = Never;  // milliseconds of the pieces' clock
    bool _pieceMovementStopped = false;
    int _pieceReportVersion = 0;

    SelectionPtr _destinationSelectionMove;
    int _destinationSelectionVersion = 0;
};

}  // namespace Zantor
