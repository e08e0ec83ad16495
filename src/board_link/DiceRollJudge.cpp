#include "board_link/DiceRollJudge.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "foundation/PrefsName.h"
#include "protocol/Messages.h"

namespace Zantor {

using engine::Clock;
using engine::Format;
using engine::LogError;
using engine::LogInfo;
using engine::LogWarning;
using enum RollAnimState;

double DiceRollJudge::DiceClock() {
    return Clock::RealTime();
}

bool DiceRollJudge::UseDiceExactStateCheck() {
    return engine::GamePreferences::GetBool(PrefsName::diceExactStateCheck);
}

bool DiceRollJudge::IsDiceMotionStatus(Report::State state) {
    return state == Report::PRE_CAST || state == Report::KINETIC || state == Report::RELEASE_CONFIRMED;
}

bool DiceRollJudge::IsDiceRollStartStatus(Report::State state) {
    return state == Report::PRE_CAST || (state == Report::KINETIC && !UseDiceExactStateCheck());
}

bool DiceRollJudge::IsDiceRollStopStatus(const Report& report) {
    if (UseDiceExactStateCheck()) return report.status() == Report::RESOLVED;
    return (report.status() == Report::RESOLVED || report.status() == Report::CANCELLED) &&
           HasReliableDiceFace(report);
}

void DiceRollJudge::UpdateDiceStatus(const Report& report, int index) {
    if (index < 0 || index >= DICE_COUNT) return;
    const auto slot = static_cast<std::size_t>(index);
    const std::uint32_t rollId = report.roll_id();
    if (IsVoid(index, rollId)) return;
    auto& known = _diceStatusDic[slot];
    if (!known) {
        LogInfo("[{0:yyyy-MM-dd HH:mm:ss.fff}]骰子{1} 首次初始化", Clock::LocalNow(), index);
        known.emplace().Status = report.status();
    }
    DiceStatusData& die = *known;

    const bool starts = IsDiceRollStartStatus(report.status());
    if (rollId != 0 && die.RollId != 0 && die.RollId != rollId) {
        if (!starts) {
            diagnostics.Record(
                Format("DROP_GAMEPLAY index={0} rollId={1} currentRollId={2} reason=roll_mismatch", index,
                       rollId, die.RollId));
            return LogWarning("{0} 忽略不同投骰流程的上报：Index={1}, 当前RollId={2}, {3}", DiceLogTag, index,
                              die.RollId, FormatDiceReport(report));
        }
        if (die.rollAnimState == Rolling && !_diceResultHandled) StartNewDiceRollFromStopped(index, die);
    }
    if (rollId != 0 && starts) die.RollId = rollId;

    watchdog.Observe(index, DiceClock());
    if (report.status() == Report::RELEASE_CONFIRMED) {
        _releasedDiceIndexes[slot] = true;
        return HandleDiceReleaseConfirmed("RELEASE_CONFIRMED");
    }
    die.Status = report.status();
    switch (die.rollAnimState) {
        case WaitRoll:
            return HandleWaitRollState(index, report, die);
        case Rolling:
            return HandleRollingState(index, report, die);
        case Stopped:
            return HandleStoppedState(index, report, die);
    }
}

void DiceRollJudge::HandleWaitRollState(int index, const Report& report, DiceStatusData& die) {
    if (!IsDiceRollStartStatus(report.status())) return;
    die.rollAnimState = Rolling;
    LogInfo("[骰子{0}] WaitRoll -> Rolling（开始滚动）", index);
    if (AllDicesRolling()) ConfirmAllDiceRolling();
}

void DiceRollJudge::HandleRollingState(int index, const Report& report, DiceStatusData& die) {
    if (!IsDiceRollStopStatus(report)) {
        die.Face = InvalidDiceFace;
        diagnostics.Record(Format("WAIT_RESULT index={0} rollId={1} state={2} ", index, report.roll_id(),
                                  Protocol::ValueName(report.status())) +
                           Format("rawFace={0} confidence={1} minConfidence={2} exact={3}", report.face(),
                                  report.face_confidence(), MinDiceFaceConfidence, UseDiceExactStateCheck()));
        return;
    }
    if (!_allDiceRollingConfirmed) {
        if (!AllDicesRolling()) {
            die.rollAnimState = WaitRoll;
            die.Face = InvalidDiceFace;
            LogError(
                "{0} 本次投骰数据无效：有骰子停下时，尚未确认两颗骰子都进入Rolling。"
                "出错骰子Index={1}，上报={2}，当前快照={3}",
                DiceLogTag, index, FormatDiceReport(report), BuildDiceSnapshot());
            return game_.OnOneDieThrown(
                Format("pair_not_rolling index={0} rollId={1}", index, report.roll_id()));
        }
        ConfirmAllDiceRolling();
    }
    if (report.face() > MaxDiceFace) return;

    die.Face = static_cast<int>(report.face());
    die.rollAnimState = Stopped;
    diagnostics.Record(Format("ACCEPT_RESULT index={0} rollId={1} face={2} confidence={3}", index,
                              report.roll_id(), die.Face + 1, report.face_confidence()));
    watchdog.Complete(index);
    if (!_firstDiceResultAt) _firstDiceResultAt = DiceClock();
    HandleDiceReleaseConfirmed("all-valid-results-fallback");
    LogInfo("[{0:yyyy-MM-dd HH:mm:ss.fff}][骰子{1}] Rolling -> Stopped（停下，点数={2}）", Clock::LocalNow(),
            index, die.Face + 1);
    CheckAllDiceStopped();
}

void DiceRollJudge::HandleStoppedState(int index, const Report& report, DiceStatusData& die) {
    if (!_diceResultHandled && IsDiceRollStartStatus(report.status()))
        StartNewDiceRollFromStopped(index, die);
    else if (HasReliableDiceFace(report) && report.face() <= MaxDiceFace)
        die.Face = static_cast<int>(report.face());
}

void DiceRollJudge::StartNewDiceRollFromStopped(int index, DiceStatusData& die) {
    LogInfo("[{0:yyyy-MM-dd HH:mm:ss.fff}][骰子{1}] Stopped -> Rolling，开始重扔，清理上一轮骰子点数",
            Clock::LocalNow(), index);
    ResetDiceJudgeState();
    game_.OnThrowBegunAnew();
    for (auto& other : _diceStatusDic) {
        if (!other) continue;
        other->Face = InvalidDiceFace;
        other->rollAnimState = WaitRoll;
    }
    die.rollAnimState = Rolling;
}

void DiceRollJudge::ConfirmAllDiceRolling() {
    if (_allDiceRollingConfirmed) return;
    _allDiceRollingConfirmed = true;
    watchdog.Begin(DiceClock());
    game_.OnAllDiceRolling();
    HandleDiceReleaseConfirmed("buffered-RELEASE_CONFIRMED");
}

std::optional<DiceRollJudge::Faces> DiceRollJudge::StoppedFaces() const {
    Faces faces;
    for (std::size_t i = 0; i < DICE_COUNT; ++i) {
        const auto& die = _diceStatusDic[i];
        if (!die || die->rollAnimState != Stopped || !IsValidDiceFace(die->Face)) return {};
        faces[i] = die->Face + 1;
    }
    return faces;
}

// Dice that stopped have left the hand, even if none of them said so.
void DiceRollJudge::HandleDiceReleaseConfirmed(const std::string& source) {
    if (_diceReleaseConfirmed || _diceResultHandled || !_allDiceRollingConfirmed) return;
    const bool bothReleased = _releasedDiceIndexes[0] && _releasedDiceIndexes[1];
    if ((!bothReleased && !StoppedFaces()) || !game_.CanShowRelease()) return;
    _diceReleaseConfirmed = true;
    watchdog.Release(DiceClock());
    game_.OnDiceReleased(source);
}

void DiceRollJudge::CheckAllDiceStopped() {
    const auto faces = StoppedFaces();
    if (!_allDiceRollingConfirmed || _diceResultHandled || !faces || !game_.IsValidDiceState()) return;
    const auto [dice1Value, dice2Value] = *faces;
    LogInfo("[{0:yyyy-MM-dd HH:mm:ss.fff}] [骰子结果] 两颗都停下: 骰子1={1}, 骰子2={2}", Clock::LocalNow(),
            dice1Value, dice2Value);
    _diceResultHandled = true;
    game_.OnDiceResult(dice1Value, dice2Value);
}

void DiceRollJudge::ResetDiceJudgeState() {
    diagnostics.Record(
        Format("JUDGE_RESET previousRound={0} handled={1}", _diceJudgeVersion, _diceResultHandled));
    ++_diceJudgeVersion;
    _allDiceRollingConfirmed = _diceReleaseConfirmed = _diceResultHandled = false;
    _releasedDiceIndexes = {};
    _firstDiceResultAt.reset();
    watchdog.Reset();
}

void DiceRollJudge::VoidRoll() {
    ResetDiceJudgeState();
    for (std::size_t i = 0; i < DICE_COUNT; ++i) {
        auto& die = _diceStatusDic[i];
        if (!die) continue;
        if (die->RollId != 0) _invalidDiceRollIds[i] = die->RollId;
        die->RollId = 0;
        die->Face = InvalidDiceFace;
        die->rollAnimState = WaitRoll;
    }
}

std::string DiceRollJudge::FormatDiceReport(const Report& report) {
    return Format(
        "硬件Id={0}, RollId={1}, 硬件状态={2}({3}), 原始点数={4}, 置信度={5}, 电量={6}, "
        "Duration={7}, Rolled={8}, FaceChangeCount={9}",
        report.id(), report.roll_id(), Protocol::ValueName(report.status()),
        static_cast<int>(report.status()), report.face(), report.face_confidence(), report.battery_level(),
        report.duration(), report.rolled(), report.face_change_count());
}

std::string DiceRollJudge::BuildDiceSnapshot() const {
    std::string text;
    for (int index = 0; index < DICE_COUNT; ++index) {
        const auto& die = Dice(index);
        text += index == 0 ? "" : "; ";
        text += die ? Format("骰子{0}:硬件状态={1}, 本地状态={2}, 缓存点数={3}", index,
                             Protocol::ValueName(die->Status), die->rollAnimState, die->Face)
                    : Format("骰子{0}:暂无缓存", index);
    }
    return text;
}

std::string DiceRollJudge::BuildDiceAnimationContext() const {
    return Format("round={0}, rollIds={1}/{2}", _diceJudgeVersion, RollId(0), RollId(1));
}

}  // namespace Zantor
