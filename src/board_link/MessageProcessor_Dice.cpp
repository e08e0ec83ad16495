// Which reports of the dice reach the judge, and what a throw does to the game.
#include "board_link/MessageProcessor.h"
#include "bots/BotTurnRunner.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "game/model/GuideUtil.h"
#include "ui/panels/main_screen/UIMainUI.h"
#include "ui/panels/setup/UIBindDice.h"

namespace Zantor {

using engine::Clock;
using engine::Format;
using engine::LogInfo;

namespace {

constexpr const char* Tag = DiceRollJudge::DiceLogTag;

// Smart dice report so often that they would drown the log.
template <class... Arguments>
void LogReport(const std::string& format, const Arguments&... arguments) {
    // With smart dice enabled these lines appear only under VerboseLogging; with the board's dice
    // they are always written.
    if (!SpecialDiceMgr::IsEnabled() || SpecialDiceMgr::VerboseLogging) LogInfo(format, arguments...);
}

}  // namespace

void MessageProcessor::HandleSpecialDiceReport(int index, const Protocol::DiceStatus& report) {
    const bool prepared = SpecialDiceMgr::IsMotionPrepared();
    // The index is checked here because HandleDiceReport takes a negative one as the sign of a
    // board report and would look up the hardware id instead.
    if (index >= 0 && index < DiceRollJudge::DICE_COUNT && prepared) return HandleDiceReport(&report, index);
    judge_.diagnostics.Record(Format("DROP_DIRECT index={0} motionPrepared={1}", index, prepared));
}

// Smart dice give their index, the board's dice are known by their hardware id.
void MessageProcessor::HandleDiceReport(const Protocol::DiceStatus* report, int directIndex) {
    const bool isDirect = directIndex >= 0;
    const char* source = isDirect ? "direct_ble" : "board";
    const std::string text = report ? DiceRollJudge::FormatDiceReport(*report) : "payload=null";
    // Recorded ahead of all the filters, so the diagnostics also hold reports that are dropped
    // further down, even an empty one.
    judge_.diagnostics.Record(
        Format("RX_GAMEPLAY source={0} directIndex={1} {2}", source, directIndex, text));
    const auto drop = [&](const std::string& why) { judge_.diagnostics.Record("DROP_GAMEPLAY " + why); };
    // Only one source counts at a time. With smart dice enabled a board report is dropped, and
    // with them disabled a direct one is.
    if (SpecialDiceMgr::IsEnabled() != isDirect) return drop("reason=inactive_input_source");
    if (!report) return engine::LogWarning("[Dice][Raw] 收到空骰子上报");
    LogReport("{0}[Raw][{1:yyyy-MM-dd HH:mm:ss.fff}] source={2}, directIndex={3}, {4}", Tag,
              Clock::LocalNow(), source, directIndex, text);

    int index = directIndex;
    if (!isDirect) {
        // The battery is handled before the index lookup and the lock, so an unregistered die or
        // one thrown during a pause still has its level noted.
        CacheBatteryLevel(Protocol::DICE, report->id(), report->battery_level());
        CheckDiceBatteryLevel(*report);
        index = GetDiceIndexByHardwareId(report->id());
        if (index < 0 || index >= DiceRollJudge::DICE_COUNT) {
            drop(Format("reason=unregistered_id hardwareId={0}", report->id()));
            engine::LogWarning("未注册的骰子硬件ID: {0}", report->id());
            // A game that was begun with smart dice knows none of the board's: the charger binds them.
            if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame &&
                _diceIds.size() < DiceRollJudge::DICE_COUNT && IsValidDiceState() && !HasDiceResult())
                GameUIMgr::Instance()->ShowPanel("UIDiceChargeTips");
            return;
        }
    }
    const std::string which = Format("index={0} rollId={1} ", index, report->roll_id());
    // Each refusal leaves two traces: a short reason in the diagnostics and a readable line in the
    // log, which LogReport may suppress.
    const auto ignore = [&](const std::string& reason, const std::string& why) {
        drop(which + "reason=" + reason);
        LogReport("{0}[Ignored] Index={1}, RollId={2}, 原因={3}", Tag, index, report->roll_id(), why);
    };

    const auto control = GameControlMgr::Instance();
    // The lock is tested before the state check because IsValidDiceState is also false under a
    // lock. The other way round, motion during a lock would never be marked for discarding.
    if (IsDiceInputLocked()) {
        ignore(
            "input_locked " +
                DescribeDiceLock("menu={0} charging={1} roleIntro={2} card={3} guide={4} state={5}"),
            "输入锁定, " +
                DescribeDiceLock("菜单={0}, 充电={1}, 技能介绍={2}, 等待角色卡={3}, 引导={4}, 当前状态={5}"));
        // What moves now belongs to a throw that doesn't count, also when the lock is gone.
        if (DiceRollJudge::IsDiceMotionStatus(report->status())) {
            // The mark belongs to this die alone, while the start time is shared: each moving
            // report under the lock sets it anew for both.
            _discardingDiceIndexes[static_cast<std::size_t>(index)] = true;
            _discardDiceReportsStartTime = DiceRollJudge::DiceClock();
        } else {
            // The answer isn't used, as the report is dropped either way. The call lets the
            // discard check see that this die reports something other than motion.
            ShouldIgnoreDiscardedDiceReport(index, *report);
        }
        return;
    }
    // This holds after the lock is gone: a throw begun under it must not reach the judge halfway
    // through.
    if (ShouldIgnoreDiscardedDiceReport(index, *report))
        return ignore("waiting_for_old_throw_stable", "等待旧投掷落稳");
    if (!IsValidDiceState()) {
        // Both texts take the same four values in the same order, so a placeholder changed in one
        // must still fit this argument list.
        const auto state = [&](const char* format) {
            return Format(format, control->MainProcedure(), control->BindDiceProcedure(),
                          control->GetCurrentState(), BotTurnRunner::IsBotTurn());
        };
        return ignore(state("game_state main={0} bind={1} state={2} bot={3}"),
                      state("当前流程不接受骰子, 主流程={0}, 绑定流程={1}, 回合状态={2}, AI回合={3}"));
    }
    // Logged before the update below, so the snapshot shows what the judge knew without this
    // report.
    LogReport("{0}[Dispatch] Index={1}, RollId={2}, 精准判断={3}, 两颗开始已确认={4}, 结果已处理={5}, {6}",
              Tag, index, report->roll_id(), DiceRollJudge::UseDiceExactStateCheck(),
              judge_.AllDiceRollingConfirmed(), HasDiceResult(), judge_.BuildDiceSnapshot());
    // A late report of a voided roll must not get to the judge, where it would mix with the throw
    // that is being judged now.
    if (judge_.IsVoid(index, report->roll_id())) return ignore("expired_roll", "已超时作废的投掷");
    judge_.UpdateDiceStatus(*report, index);

    // Progress is shown only for smart dice in the test stage and until both are confirmed
    // rolling. It is read after the update, so this report is already included.
    if (isDirect && !judge_.AllDiceRollingConfirmed() &&
        control->MainProcedure() == GameMainProcedure::BindDice &&
        control->BindDiceProcedure() == BindDiceProcedure::StartTestDice)
        if (auto* panel = GameUIMgr::Instance()->GetPanel<UIBindDice>())
            panel->ShowBindingMotionProgress(judge_.DiceIsRolling(0), judge_.DiceIsRolling(1),
                                             report->status() == Protocol::DiceStatus::RESOLVED);
}

// --- When a throw counts.

bool MessageProcessor::IsDiceInputLocked() const {
    // Any single hold is enough to lock the dice, and RestRound locks them by itself.
    const auto control = GameControlMgr::Instance();
    return control->IsGameplayInputBlocked() || InputHolds::Any() || GuideUtil::IsDiceInputBlockedByGuide() ||
           control->GetCurrentState() == PlayGameProcedure::RestRound;
}

// Callers number their placeholders by this order: 0 menu, 1 charging, 2 introduction, 3 role
// card, 4 guide, 5 state. Reordering the arguments would mislabel both texts.
std::string MessageProcessor::DescribeDiceLock(const char* format) const {
    const auto control = GameControlMgr::Instance();
    return Format(format, control->IsMenuInputBlocked(), control->IsChargingInputBlocked(),
                  InputHolds::IsIntroducing(), InputHolds::IsRoleCardAwaited(),
                  GuideUtil::IsDiceInputBlockedByGuide(), control->GetCurrentState());
}

// Asked when a report arrives and again inside the posted steps, because the turn, a lock or the
// state can change in between.
bool MessageProcessor::IsValidDiceState() const {
    const auto control = GameControlMgr::Instance();
    return !BotTurnRunner::IsBotTurn() && !IsDiceInputLocked() &&
           IsDiceInputAllowed(control->MainProcedure(), control->BindDiceProcedure(),
                              control->GetCurrentState());
}

bool MessageProcessor::IsDiceInputAllowed(GameMainProcedure mainProcedure,
                                          BindDiceProcedure bindDiceProcedure, PlayGameProcedure state) {
    using enum PlayGameProcedure;
    // While dice are being bound the play state isn't looked at; only the two stages that expect a
    // throw accept one.
    if (mainProcedure == GameMainProcedure::BindDice)
        return bindDiceProcedure == BindDiceProcedure::StartTestDice ||
               bindDiceProcedure == BindDiceProcedure::PickUpDices;
    if (mainProcedure != GameMainProcedure::PlayGame) return false;
    // Whoever went broke on the prison's wheels would set out once more.
    if (GameUIMgr::Instance()->IsActive("UIGoBroke")) return false;
    // The prison's wheels take dice; the gate that shuts on a prisoner doesn't.
    if (state == EnterPrisonPlot) return GameUIMgr::Instance()->IsActive("UIPrison");
    // PickUpDices and DiceStopping belong here because the game enters them during a throw.
    // Without them the reports that finish the throw would be refused. RestRound, for example,
    // isn't listed and yields false.
    return state == InPrison || state == WaitUsePropOrThrowDice || state == PickUpDices ||
           state == EnterHotel || state == EnterShoppingPlaza || state == EnterReturnStation ||
           state == EnterPropFactory || state == DiceStopping;
}

// --- What the judge found out. The game hears of it a little later.

void MessageProcessor::PostForRound(Step step) {
    // The round is captured when the step is posted and compared when it runs. A step posted in
    // round 7 is dropped if the judge has reached round 8 by then.
    Post([this, step = std::move(step), round = judge_.Round()] {
        if (round == judge_.Round()) step();
    });
}

void MessageProcessor::OnThrowBegunAnew() {
    PostForRound([] {
        if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>()) screen->ResetDiceAnimationForRetry();
    });
}

void MessageProcessor::OnAllDiceRolling() {
    // The monitor has a post of its own, so it starts even if the step below gives up on an
    // invalid state. Reading the round inside is fine, since the step runs only while it is
    // unchanged.
    PostForRound([this] { StartRoutine(PleaseThrowAgainMonitor(judge_.Round())); });
    PostForRound([this] {
        if (!IsValidDiceState()) return;
        SoundMgr::Instance()->PlayLoopShortSound(ShortSound::DiceRolling);
        const auto control = GameControlMgr::Instance();
        if (control->MainProcedure() == GameMainProcedure::BindDice) {
            // The stage moves on to PickUpDices, which still accepts dice, so the reports that
            // follow in this throw get through.
            control->SwitchBindDiceProcedure(BindDiceProcedure::PickUpDices);
            if (auto* panel = GameUIMgr::Instance()->GetPanel<UIBindDice>()) panel->CheckTwoDiceRolling();
        } else {
            if (auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>())
                screen->SetDiceAnimationContext(judge_.BuildDiceAnimationContext());
            control->ChangeGameState(PlayGameProcedure::PickUpDices);
        }
    });
}

// False while dice are bound and on the prison's wheels. HandleDiceResult then plays the sounds
// itself.
bool MessageProcessor::CanShowRelease() const {
    return GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::PlayGame &&
           !GameUIMgr::Instance()->IsActive("UIPrison");
}

void MessageProcessor::OnDiceReleased(const std::string& source) {
    // Built now and captured by value: further reports may change the judge before the step runs,
    // and the animation should show the moment of release.
    const std::string context = judge_.BuildDiceAnimationContext();
    LogInfo("{0}[Release][{1:yyyy-MM-dd HH:mm:ss.fff}] {2}, source={3}", Tag, Clock::LocalNow(), context,
            source);
    PostForRound([this, context] {
        auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
        if (!IsValidDiceState() || !screen || !GameUIMgr::Instance()->IsActive("UIMainUI")) return;
        const auto control = GameControlMgr::Instance();
        const auto state = control->GetCurrentState();
        // A throw that is already in one of these states keeps it, so a release can't set
        // DiceStopping back to PickUpDices.
        if (state != PlayGameProcedure::PickUpDices && state != PlayGameProcedure::DiceStopping)
            control->ChangeGameState(PlayGameProcedure::PickUpDices);
        screen->SetDiceAnimationContext(context);
        screen->PlayDiceReleasedAnimation();
    });
}

void MessageProcessor::OnDiceResult(int dice1, int dice2) {
    // Plain Post is used because PostForRound would silently drop an outdated result, while here
    // it has to be logged. A result refused only for the state must also reset the judge; one from
    // an older round must not, or it would wipe the newer throw.
    Post([=, this, round = judge_.Round()] {
        if (round == judge_.Round() && IsValidDiceState()) return HandleDiceResult(dice1, dice2);
        LogInfo("{0} 丢弃过期投骰结果：版本={1}/{2}，状态={3}", Tag, round, judge_.Round(),
                GameControlMgr::Instance()->GetCurrentState());
        // Nobody will take the result any more: the dice must be free for the next throw.
        if (round == judge_.Round()) judge_.ResetDiceJudgeState();
    });
}

void MessageProcessor::HandleDiceResult(int dice1, int dice2) {
    const auto control = GameControlMgr::Instance();
    auto* screen = GameUIMgr::Instance()->GetPanel<UIMainUI>();
    // The main screen may handle the dice sounds along with its animation. If it doesn't, or can't
    // show the release, the rolling loop started in OnAllDiceRolling has to be stopped here.
    if (!CanShowRelease() || !screen || !screen->HandlesDiceAnimationAudio()) {
        SoundMgr::Instance()->StopLoopShortSound(ShortSound::DiceRolling);
        SoundMgr::Instance()->PlayShortSound(ShortSound::DiceStop);
    }
    if (control->MainProcedure() != GameMainProcedure::BindDice)
        return control->MainProcedureDiceResult(dice1, dice2);
    // The stage changes before the panel gets the numbers. TestDiceResult isn't a stage that
    // accepts dice, so further reports are refused from here on.
    control->SwitchBindDiceProcedure(BindDiceProcedure::TestDiceResult);
    if (auto* panel = GameUIMgr::Instance()->GetPanel<UIBindDice>()) panel->OnThrowDiceResult(dice1, dice2);
}

}  // namespace Zantor
