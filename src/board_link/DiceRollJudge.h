// Makes one result out of the reports of two dice.
//
// Each die waits, rolls and stops; a result needs both to have been seen rolling together. The time from one
// reset to the next is a round: it gives one result at the most, and everything that is done later for it
// carries its number. A die that begins to roll again before the result was taken begins a new round.
//
// A report may belong to a numbered throw. A die adopts the number when it begins to roll and then hears only
// of that throw; number 0 fits every throw.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>

#include "board_link/DiceRollWatchdog.h"
#include "devices/DiceDiagnosticHistory.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {

enum class RollAnimState { WaitRoll = 0, Rolling = 1, Stopped = 2 };

constexpr int InvalidDiceFace = 10;  // none is known

// A die, as far as the judge has followed it.
struct DiceStatusData {
    std::uint32_t RollId = 0;
    Protocol::DiceStatus::State Status = Protocol::DiceStatus::INIT;
    int Face = InvalidDiceFace;
    RollAnimState rollAnimState = RollAnimState::WaitRoll;
};

class DiceRollJudge {
public:
    static constexpr int DICE_COUNT = 2;
    static constexpr int MinDiceFace = 0, MaxDiceFace = 5;  // one to six pips
    static constexpr int MinDiceFaceConfidence = 700;
    static constexpr const char* DiceLogTag = "[Dice]";

    using Report = Protocol::DiceStatus;

    // Whom the judge asks and tells.
    class Game {
    public:
        virtual bool IsValidDiceState() const = 0;  // a throw counts now
        virtual bool CanShowRelease() const = 0;    // the main screen shows this throw
        virtual void OnAllDiceRolling() = 0;
        virtual void OnDiceReleased(const std::string& source) = 0;
        virtual void OnDiceResult(int dice1, int dice2) = 0;  // 1 to 6
        virtual void OnThrowBegunAnew() = 0;
        virtual void OnOneDieThrown(const std::string& reason) = 0;  // the other didn't roll

    protected:
        ~Game() = default;
    };

    explicit DiceRollJudge(Game& game) : game_(game) {}

    void UpdateDiceStatus(const Report& report, int index);
    void ResetDiceJudgeState();                 // the next round
    void ForgetDice() { _diceStatusDic = {}; }  // as if neither had ever reported
    void ForgetDie(int index) { _diceStatusDic[static_cast<std::size_t>(index)].reset(); }
    void VoidRoll();  // what still comes of this throw is dropped
    bool IsVoid(int index, std::uint32_t rollId) const {
        return rollId != 0 && _invalidDiceRollIds[static_cast<std::size_t>(index)] == rollId;
    }
    void ForgetVoidRolls() { _invalidDiceRollIds = {}; }

    int Round() const { return _diceJudgeVersion; }
    bool HasDiceResult() const { return _diceResultHandled; }
    bool AllDiceRollingConfirmed() const { return _allDiceRollingConfirmed; }
    bool DiceIsRolling(int index) const { return IsIn(index, RollAnimState::Rolling); }
    bool DiceRolling() const { return DiceIsRolling(0) || DiceIsRolling(1); }
    bool AllDicesRolling() const { return DiceIsRolling(0) && DiceIsRolling(1); }
    bool IsThrowInFlight() const {
        return !_diceResultHandled && (_allDiceRollingConfirmed || DiceRolling());
    }
    const std::optional<DiceStatusData>& Dice(int index) const {
        return _diceStatusDic[static_cast<std::size_t>(index)];
    }
    std::uint32_t RollId(int index) const {
        const auto& die = Dice(index);
        return die ? die->RollId : 0;
    }
    std::optional<double> FirstDiceResultAt() const { return _firstDiceResultAt; }

    // The developers' choice whether only the exact states count. It is read at each use.
    static bool UseDiceExactStateCheck();
    static bool IsDiceMotionStatus(Report::State state);
    static bool IsValidDiceFace(int face) { return face >= MinDiceFace && face <= MaxDiceFace; }

    static double DiceClock();  // seconds
    static std::string FormatDiceReport(const Report& report);
    std::string BuildDiceSnapshot() const;
    std::string BuildDiceAnimationContext() const;

    DiceRollWatchdog watchdog;
    DiceDiagnosticHistory diagnostics;

private:
    static bool IsDiceRollStartStatus(Report::State state);
    static bool IsDiceRollStopStatus(const Report& report);
    static bool HasReliableDiceFace(const Report& report) {
        return report.face_confidence() >= MinDiceFaceConfidence;
    }
    bool IsIn(int index, RollAnimState state) const {
        const auto& die = Dice(index);
        return die && die->rollAnimState == state;
    }
    using Faces = std::array<int, DICE_COUNT>;  // 1 to 6
    std::optional<Faces> StoppedFaces() const;  // none while a die is still on its way

    void HandleWaitRollState(int index, const Report& report, DiceStatusData& die);
    void HandleRollingState(int index, const Report& report, DiceStatusData& die);
    void HandleStoppedState(int index, const Report& report, DiceStatusData& die);
    void StartNewDiceRollFromStopped(int index, DiceStatusData& die);
    void ConfirmAllDiceRolling();
    void HandleDiceReleaseConfirmed(const std::string& source);
    void CheckAllDiceStopped();

    Game& game_;
    std::array<std::optional<DiceStatusData>, DICE_COUNT> _diceStatusDic;  // none before the first report
    std::array<std::uint32_t, DICE_COUNT> _invalidDiceRollIds{};           // throws that were given up
    int _diceJudgeVersion = 0;
    bool _allDiceRollingConfirmed = false;
    bool _diceReleaseConfirmed = false;
    std::array<bool, DICE_COUNT> _releasedDiceIndexes{};
    bool _diceResultHandled = false;
    std::optional<double> _firstDiceResultAt;
};

}  // namespace Zantor
