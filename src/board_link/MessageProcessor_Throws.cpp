// How throws end that give no result: nobody waits for ever for a die, and the late reports of a throw that
// was given up don't count for the next one.
#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "devices/BleConnectMgr.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/PlayerData.h"
#include "ui/panels/main_screen/UIMainUI.h"

namespace Zantor {

using engine::Clock;
using engine::Format;
using engine::LogError;
using engine::LogInfo;

namespace {

constexpr const char* Tag = DiceRollJudge::DiceLogTag;

void StopRollingSound() {
    SoundMgr::Instance()->StopLoopShortSound(ShortSound::DiceRolling);
}

// In a bot's turn the dice on the screen are the bot's: whatever happens to those of the table, its throw
// goes on.
void ShowDiceForRetry() {
    if (BotTurnRunner::IsBotTurn()) return;
    StopRollingSound();
    if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>()) screen->ResetDiceAnimationForRetry();
}

void CancelDiceAnimation() {
    StopRollingSound();
    if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>()) screen->CancelDiceStoppingAnimation();
}

}  // namespace

// --- A throw that hangs. Smart dice are asked for a missing result before it is given up.

engine::Routine MessageProcessor::PleaseThrowAgainMonitor(int round) {
    constexpr double RetrySeconds = 1, PeerHoldSeconds = 2.5, HoldSeconds = 4;
    double recoveryUntil = 0, nextPeerRecoveryAt = 0;
    bool recoveryAttempted = false;
    for (;; co_await engine::RealSeconds(0.1)) {
        if (round != judge_.Round() || HasDiceResult()) co_return;
        const double now = DiceRollJudge::DiceClock();
        // Without the board nobody is asked to throw again: that throw would be lost, too.
        const bool paused = Clock::Scale() <= 0 || GameControlMgr::Instance()->IsGameplayInputBlocked() ||
                            !BleConnectMgr::Instance()->IsConnected();
        judge_.watchdog.SetPaused(now, paused);
        if (!paused && now >= nextPeerRecoveryAt && TryRecoverMissingPeerResult(now)) {
            nextPeerRecoveryAt = now + RetrySeconds;
            recoveryUntil = std::max(recoveryUntil, now + PeerHoldSeconds);
        }
        const auto reason = judge_.watchdog.TryTimeout(now);
        if (!reason) continue;
        if (!std::exchange(recoveryAttempted, true) && TryRecoverRollingDice(false)) {
            recoveryUntil = now + HoldSeconds;
            LogInfo("[Dice] 查询缺失结果，暂缓重投。原因={0}", *reason);
        }
        if (now < recoveryUntil) continue;
        MarkCurrentDiceRollInvalidForRetry(*reason);
        AskToThrowAgain();
        co_return;
    }
}

bool MessageProcessor::TryRecoverRollingDice(bool onlyNumbered) {
    if (!SpecialDiceMgr::IsEnabled()) return false;
    bool asked = false;
    for (int index = 0; index < DiceRollJudge::DICE_COUNT; ++index) {
        const std::uint32_t rollId = judge_.RollId(index);
        if (judge_.DiceIsRolling(index) && (rollId != 0 || !onlyNumbered))
            asked |= SpecialDiceMgr::TryRecoverResult(index, rollId);
    }
    return asked;
}

// One die has stopped, the other should have by now.
bool MessageProcessor::TryRecoverMissingPeerResult(double now) {
    constexpr double DelaySeconds = 0.5, WindowSeconds = 6;
    const double elapsed = now - judge_.FirstDiceResultAt().value_or(now);
    if (elapsed < DelaySeconds || elapsed > WindowSeconds || !TryRecoverRollingDice(true)) return false;
    LogInfo("{0} 另一颗已出结果，主动查询缺失骰子结果。距首个结果={1:F1}秒，当前快照={2}", Tag, elapsed,
            judge_.BuildDiceSnapshot());
    return true;
}

void MessageProcessor::MarkCurrentDiceRollInvalidForRetry(const std::string& reason) {
    LogError("[Dice] 本轮投骰结果无效，请玩家重投。原因={0}，当前快照={1}", reason,
             judge_.BuildDiceSnapshot());
    OnDiceIncident(reason);
    SpecialDiceMgr::ResetMotion();
    judge_.VoidRoll();
    ShowDiceForRetry();
}

// The other may lie on the charger still.
void MessageProcessor::OnOneDieThrown(const std::string& reason) {
    OnDiceIncident(reason);
    Post([this] { AskToThrowAgain(); });
}

// Until somebody throws, or does something else instead.
void MessageProcessor::AskToThrowAgain() {
    SoundMgr::Instance()->PlaySystemVoice(
        SystemVoice::PleaseThrowAgain, nullptr, [self = engine::Ref<MessageProcessor>(this)] {
            return self && self->IsValidDiceState() && !self->judge_.IsThrowInFlight();
        });
}

void MessageProcessor::OnDiceIncident(const std::string& reason) {
    const auto control = GameControlMgr::Instance();
    const std::string id = Format("{0:yyyyMMddTHHmmssfffZ}-{1}", Clock::UtcNow(), ++_diceDiagnosticIncident);
    std::string boardDice;
    for (std::uint32_t die : _diceIds) boardDice += (boardDice.empty() ? "" : ",") + std::to_string(die);
    const std::string context =
        Format("incident={0} source=gameplay reason={1} round={2} allRolling={3} handled={4} ", id, reason,
               judge_.Round(), judge_.AllDiceRollingConfirmed(), HasDiceResult()) +
        Format("main={0} bind={1} state={2} ", control->MainProcedure(), control->BindDiceProcedure(),
               control->GetCurrentState()) +
        Format("exact={0} minConfidence={1} boardDiceIds={2} snapshot={3}",
               DiceRollJudge::UseDiceExactStateCheck(), DiceRollJudge::MinDiceFaceConfidence, boardDice,
               judge_.BuildDiceSnapshot());
    for (const std::string& chunk : judge_.diagnostics.BuildChunks(context)) LogError(chunk);
    SpecialDiceMgr::DumpDiceDiagnostics(id);
}

// --- A throw that was given up. Until each of its dice has come to rest, nothing is judged.

void MessageProcessor::StartDiscardDiceReportsUntilStable() {
    _discardingDiceIndexes.fill(true);
    _discardDiceReportsStartTime = DiceRollJudge::DiceClock();
}

void MessageProcessor::ResetDiscardDiceReportsState() {
    _discardingDiceIndexes.fill(false);
    _discardDiceReportsStartTime.reset();
}

bool MessageProcessor::ShouldIgnoreDiscardedDiceReport(int index, const Protocol::DiceStatus& report) {
    if (!_discardDiceReportsStartTime) return false;
    if (DiceRollJudge::DiceClock() - *_discardDiceReportsStartTime > DiscardDiceReportsMaxDuration) {
        engine::LogWarning("{0} 停止丢弃旧骰子上报：丢弃窗口超时。骰子Index={1}，上报={2}，当前快照={3}", Tag,
                           index, DiceRollJudge::FormatDiceReport(report), judge_.BuildDiceSnapshot());
        ResetDiscardDiceReportsState();
        return false;
    }
    if (DiceRollJudge::IsDiceMotionStatus(report.status())) return true;
    _discardingDiceIndexes[static_cast<std::size_t>(index)] = false;
    if (_discardingDiceIndexes[0] || _discardingDiceIndexes[1]) return true;
    LogInfo("[Dice] 旧骰子上报丢弃结束。当前快照={0}", judge_.BuildDiceSnapshot());
    ResetDiscardDiceReportsState();
    return false;
}

// --- Resets.

void MessageProcessor::ResetDice() {
    SpecialDiceMgr::ResetMotion();
    judge_.ForgetDice();
    judge_.ResetDiceJudgeState();
    ResetDiscardDiceReportsState();
    LogInfo("清除骰子状态");
}

void MessageProcessor::OnDiceInputModeChanged() {
    ++_diceInputSourceVersion;
    _latestDiceBatteryLevels.clear();
    LoadBoardDiceIds();
    if (_chargerDevice.Type == Protocol::DICE) {
        _chargerDevice = {};
        _holdPressedPromptPlayed = false;
    }
    if (MessageCenterMgr::haveInstance()) MessageCenterMgr::Instance()->ResetDiceChargeBinding();
    ResetDiceInputSource();
}

void MessageProcessor::ResetDiceInputSource() {
    judge_.ForgetVoidRolls();
    if (HasDiceResult()) return;
    ResetDice();
    ShowDiceForRetry();
}

// Called when the menu opens and when it closes. What is in the hand or rolls at that time doesn't count.
void MessageProcessor::ResetGameplayInputForMenu() {
    const bool throwInFlight = judge_.IsThrowInFlight();
    _pendingPieceMove = nullptr;
    ++_pieceReportVersion;
    ++_gameplayInputVersion;
    if (_destinationSelectionMove) _destinationSelectionMove->Move = nullptr;
    for (auto& [index, piece] : _pieceStatusDic)
        if (piece.Status == 1) _menuHeldPieces.insert(piece.Id);
    _pieceStatusDic.clear();
    _pieceMotionSync.Clear();
    ObserveStandingPieces();
    _pieceMoveWindowOpenedAt = _pieceDiagnostics.NowMs();

    judge_.ForgetDice();
    judge_.ResetDiceJudgeState();
    if (throwInFlight) StartDiscardDiceReportsUntilStable();
    if (_discardDiceReportsStartTime) _discardDiceReportsStartTime = DiceRollJudge::DiceClock();
    CancelDiceAnimation();
}

void MessageProcessor::CancelDiceForMainCardUse() {
    if (judge_.AllDiceRollingConfirmed() || judge_.DiceRolling() || _discardDiceReportsStartTime)
        DiscardDiceForCardSwipe();
    else
        ResetDice();
}

void MessageProcessor::DiscardDiceForCardSwipe() {
    CancelDiceAnimation();
    judge_.ForgetDice();
    judge_.ResetDiceJudgeState();
    StartDiscardDiceReportsUntilStable();
    LogInfo(
        "[Dice] Discard current dice roll because a card action took priority before dice result was "
        "handled.");
}

}  // namespace Zantor
