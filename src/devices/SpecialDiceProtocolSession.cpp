/*
 * Runs the protocol with one die, with a single request under way at a time. Start sends HELLO,
 * and the answers lead on through device information and motion wake to a status snapshot, after
 * which the owner is told that the die is ready. From then on Tick watches the deadline and sends
 * what was asked for in the meantime, or a heartbeat. Notifications arrive independently of the
 * requests; _input turns them into reports and holds the active roll, against which a recovered
 * result is checked. After a failure, ticks and responses are ignored.
 */
#include "devices/SpecialDiceProtocolSession.h"

#include "devices/DeviceText.h"
#include "engine/core/Clock.h"
#include "engine/core/Format.h"
#include "engine/core/Log.h"
#include "protocol/Messages.h"
#include "updates/ByteUtils.h"

namespace Zantor {
namespace {

using namespace Dice::Protocol;
using engine::Format;
using Zantor::Protocol::ValueName;
using DieStatus = Dice::Protocol::DiceStatus;

// Seconds.
constexpr double RequestTimeout = 8;
// Shorter than for other requests, as a missing answer to it does not end the session.
constexpr double RecoveryTimeout = 2;
// Counted from the last answer that moved _nextHeartbeat, not from the last sending.
constexpr double HeartbeatInterval = 10;
// The same rejected reading is logged at most once in this time.
constexpr double RejectedLogInterval = 5;

// Ids run from 1 to 127; 0 means that no request is pending.
constexpr int LastRequestId = 127;
constexpr unsigned LightOnWord = 0xFF404040;  // every light of the die, dim white
constexpr unsigned LightOffWord = 0xFF000000;

// Shows at most 48 bytes. A message of 60 gives 48 and "...", one of exactly 48 has no dots.
std::string Hex(const std::string& bytes) {
    constexpr std::size_t most = 48;
    return ByteUtils::ToHexDump(std::string_view(bytes).substr(0, most), "-") +
           (bytes.size() > most ? "..." : "");
}

std::string Describe(const DieStatus* status) {
    if (!status) return "payload=null";
    // The die counts faces from 0, so 0 to 5 become 1 to 6. Other values give -1, while the raw
    // number stays readable beside it.
    const int pips = status->face() < 6 ? static_cast<int>(status->face()) + 1 : -1;
    return Format("state={0}({1}) rawFace={2} ", ValueName(status->status()),
                  static_cast<int>(status->status()), status->face()) +
           Format("facePlusOne={0} confidence={1} ", pips, status->face_confidence()) +
           Format("rolled={0} durationMs={1} faceChanges={2}", status->rolled(), status->duration(),
                  status->face_change_count());
}

}  // namespace

void SpecialDiceProtocolSession::Start(double now) {
    _failed = _ready = _motionWakeRequested = _motionWakeInFlight = _ledPowerReady = false;
    // Assumed until the die answers ERROR_UNSUPPORTED; from then on the request in question is not
    // used as a heartbeat in this session.
    _snapshotSupported = _dockSupported = true;
    _input.Reset();
    Request request;
    request.set_cmd(HELLO);
    request.mutable_hello()->set_protocol_major(1);
    request.mutable_hello()->set_role(PHONE);
    Send(std::move(request), now);
}

// Only sets the flag; the wake goes out with the next Tick that finds no request pending. The roll
// under way is given up at once.
void SpecialDiceProtocolSession::PrepareMotion() {
    if (!MotionPrepared()) return;
    _motionWakeRequested = true;
    ResetInput();
}

void SpecialDiceProtocolSession::ResetInput() {
    // Recorded before the reset, which would wipe the two numbers.
    _diagnostics.Record(
        Format("INPUT_RESET activeRollId={0} recoveryRollId={1}", _input.ActiveRollId(), _recoveryRollId));
    _input.Reset();
    // _recoveryRequestId stays, because the question may already be out. Its answer is then still
    // recognised as a recovery, and OnRecovery finds roll 0 and rejects it.
    _recoveryRollId = 0;
}

bool SpecialDiceProtocolSession::RequestResultRecovery(std::uint32_t rollId) {
    // Only the active roll can be asked for, and only one recovery may be waiting or under way.
    // The request id is checked too, since ResetInput clears the roll but not a question already
    // sent.
    if (!MotionPrepared() || rollId == 0 || rollId != _input.ActiveRollId() || !_snapshotSupported ||
        _recoveryRollId != 0 || _recoveryRequestId != 0)
        return false;
    _recoveryRollId = rollId;
    _diagnostics.Record(Format("RECOVERY_REQUEST rollId={0} pending={1}/{2}", rollId, _pendingId,
                               ValueName(_pendingCommand)));
    return true;
}

// False means that nothing was taken on and complete will not be called. Otherwise it is called on
// the die's answer or on a timeout of the light request; if the session fails, the owner hears of
// it through the fail callback instead.
bool SpecialDiceProtocolSession::SetConfirmationLight(bool on, Completion complete) {
    if (!_ready || !complete || _lightComplete) return false;
    _lightComplete = std::move(complete);
    _lightOn = on;
    return true;
}

// Works like the light and has its own place, so both may wait at once; SendNext takes the light
// first.
bool SpecialDiceProtocolSession::Identify(Completion complete) {
    if (!_ready || !complete || _identifyComplete) return false;
    _identifyComplete = std::move(complete);
    return true;
}

std::vector<std::string> SpecialDiceProtocolSession::BuildDiagnostics(const std::string& context) const {
    return _diagnostics.BuildChunks(
        Format("{0} name={1} ready={2} motionPrepared={3} activeRollId={4} ", context, _deviceName, _ready,
               MotionPrepared(), _input.ActiveRollId()) +
        Format("pending={0}/{1} tx={2} responses={3} notifications={4}", _pendingId,
               ValueName(_pendingCommand), _txCount, _responseCount, _notificationCount));
}

// --- Sending

void SpecialDiceProtocolSession::Send(Request request, double now) {
    // Gives 1 after 0, 127 after 126 and 1 again after 127, so 0 is never used for a request.
    _nextId = _nextId % LastRequestId + 1;
    request.set_id(_nextId);
    // Set before the bytes are handed over, so that Fail can name this request if the sending goes
    // wrong.
    _pendingId = _nextId;
    _pendingCommand = request.cmd();
    _sentAt = now;
    _deadline = now + RequestTimeout;

    const std::string bytes = request.SerializeAsString();
    const std::string command = ValueName(request.cmd());
    ++_txCount;
    _diagnostics.Record(
        Format("TX id={0} cmd={1} bytes={2} hex={3}", request.id(), command, bytes.size(), Hex(bytes)));
    bool accepted = false;
    try {
        accepted = _callbacks.send(bytes);
    } catch (const std::exception& error) {
        const std::string reason = Printable(error.what());
        Trace(Format("TX_QUEUE id={0} cmd={1} accepted=false exception={2}", request.id(), command, reason));
        Fail("Dice send exception: " + reason);
        // Fail has told the owner, who may have dropped the session; there is no queue result to
        // record.
        return;
    }
    _diagnostics.Record(Format("TX_QUEUE id={0} accepted={1}", request.id(), accepted));
    if (!accepted) Fail("Dice request queue rejected " + command);
}

void SpecialDiceProtocolSession::Send(Command command, double now) {
    Request request;
    request.set_cmd(command);
    // Touching the empty part marks it as present in the message, although it has no field to set.
    if (command == READ_DOCK_STATE) request.mutable_read_dock_state();
    Send(std::move(request), now);
}

void SpecialDiceProtocolSession::SendMotionWake(double now) {
    _motionWakeRequested = false;
    // Stays set over the snapshot that follows the wake, until FinishMotionPreparation clears it,
    // and holds back a recovery for that long.
    _motionWakeInFlight = true;
    Request request;
    request.set_cmd(ACCEL_SLEEP);
    request.mutable_accel_sleep()->set_sleep(false);
    Send(std::move(request), now);
}

// The lights need power once in a session before they can be lit.
void SpecialDiceProtocolSession::SendLight(double now) {
    Request request;
    // Switching off needs no power request. For the first switching on, one tick sends the power
    // request and the next one the colour, both on behalf of the same waiting completion.
    if (_lightOn && !_ledPowerReady) {
        request.set_cmd(LED_POWER_CTRL);
        request.mutable_led_pwr_ctrl()->set_power_on(true);
    } else {
        request.set_cmd(LED_CTRL);
        request.mutable_led_ctrl()->add_leds(_lightOn ? LightOnWord : LightOffWord);
    }
    Send(std::move(request), now);
}

// Must be called regularly, since timeouts are noticed only here. During the handshake it sends
// nothing: the next request is then sent by the handler of the previous answer.
void SpecialDiceProtocolSession::Tick(double now) {
    if (_failed) return;
    if (_pendingId != 0) {
        if (now >= _deadline) OnTimeout(now);
        return;
    }
    if (_ready) SendNext(now);
}

// One thing in each frame, the most urgent first.
void SpecialDiceProtocolSession::SendNext(double now) {
    if (_motionWakeRequested) {
        SendMotionWake(now);
    } else if (!_motionWakeInFlight && _recoveryRollId != 0) {
        // The roll has ended or another has begun since the question was noted. It is dropped, and
        // the next tick goes on with the rest.
        if (_recoveryRollId != _input.ActiveRollId()) {
            _recoveryRollId = 0;
            return;
        }
        Send(DICE_STATUS, now);
        // Has to follow Send, which sets the long deadline and assigns the id that is remembered
        // here.
        _deadline = now + RecoveryTimeout;
        _recoveryRequestId = _pendingId;
    } else if (_lightComplete) {
        SendLight(now);
    } else if (_identifyComplete) {
        Request request;
        request.set_cmd(LED_INDICATE);
        request.mutable_led_indicate()->set_indication(LED_INDICATION_FIND);
        Send(std::move(request), now);
    } else if (now >= _nextHeartbeat) {
        // Takes the first request this die supports, DEVICE_INFO being the last resort. It also
        // keeps watch over the link: if the answer stays out, the session fails.
        Send(_snapshotSupported ? DICE_STATUS : _dockSupported ? READ_DOCK_STATE : DEVICE_INFO, now);
    }
}

void SpecialDiceProtocolSession::OnTimeout(double now) {
    const std::string command = ValueName(_pendingCommand);
    Trace(Format("TIMEOUT id={0} cmd={1} waitMs={2:F0}", _pendingId, command, (now - _sentAt) * 1000));
    // Tick calls this only with a pending id other than 0, so the 0 for "no recovery" cannot
    // match. Losing a recovery costs one result, not the connection.
    if (_pendingId == _recoveryRequestId) {
        _pendingId = _recoveryRequestId = 0;
        _recoveryRollId = 0;
        _nextHeartbeat = now + HeartbeatInterval;
        Trace("RESULT_RECOVERY failed=timeout link_preserved=true");
    } else if (_pendingCommand == LED_POWER_CTRL || _pendingCommand == LED_CTRL) {
        // Cleared before Complete, so the callback finds the session free. A late answer no longer
        // matches and is only recorded.
        _pendingId = 0;
        Complete(_lightComplete, false, "timeout");
    } else if (_pendingCommand == LED_INDICATE) {
        _pendingId = 0;
        _nextHeartbeat = now + HeartbeatInterval;
        Complete(_identifyComplete, false, "timeout");
    } else {
        // Handshake, wake and heartbeat must be answered; silence on these is taken as a lost die.
        Fail("Dice request timed out: " + command);
    }
}

// --- Answers

void SpecialDiceProtocolSession::ReceiveResponse(const std::string& bytes, double now) {
    if (_failed) return;
    Response response;
    if (!response.ParseFromString(bytes)) {
        Trace(Format("RX_INVALID channel=response bytes={0} hex={1}", bytes.size(), Hex(bytes)));
        // Bytes that cannot be parsed end the session, even if no request is pending.
        Fail("Invalid dice response: no valid message");
        return;
    }
    ++_responseCount;
    // Ids come round again after 127 requests, so the command must agree as well. Late or foreign
    // answers are recorded and otherwise ignored.
    const bool matched = _pendingId != 0 && response.id() == _pendingId && response.cmd() == _pendingCommand;
    _diagnostics.Record(Format("RX_RESPONSE id={0} cmd={1} status={2} matched={3} ", response.id(),
                               ValueName(response.cmd()), ValueName(response.status()), matched) +
                        Format("pending={0}/{1} rttMs={2:F0} ", _pendingId, ValueName(_pendingCommand),
                               matched ? (now - _sentAt) * 1000 : -1.0) +
                        Format("{0} bytes={1} hex={2}",
                               Describe(response.has_dice_status() ? &response.dice_status() : nullptr),
                               bytes.size(), Hex(bytes)));
    if (!matched) return;
    const bool recovers = _pendingId == _recoveryRequestId;
    // Must be cleared before the handlers run: several of them send the next request at once, and
    // clearing afterwards would wipe its id. The comparison above needs the old value.
    _pendingId = 0;
    if (recovers)
        OnRecovery(response, now);
    else
        OnAnswer(response, now);
}

void SpecialDiceProtocolSession::OnAnswer(const Response& response, double now) {
    const Command command = response.cmd();
    const bool ok = response.status() == OK;
    const std::string status = ValueName(response.status());
    // On success the completion keeps waiting, which makes SendNext choose the light again.
    if (command == LED_POWER_CTRL) {
        // The light itself follows with the next tick.
        if (ok)
            _ledPowerReady = true;
        else
            Complete(_lightComplete, false, status);
        return;
    }
    if (command == LED_CTRL) {
        Complete(_lightComplete, ok, status);
        return;
    }
    if (command == LED_INDICATE) {
        _nextHeartbeat = now + HeartbeatInterval;
        Complete(_identifyComplete, ok, status);
        return;
    }

    // Older dice do without some requests.
    if (response.status() == ERROR_UNSUPPORTED) {
        if (command == DICE_STATUS) return OnSnapshotUnsupported(now);
        if (command == ACCEL_SLEEP) {
            Trace("MOTION_WAKE_UNSUPPORTED using_device_auto_wake=true");
            return OnMotionAwake(now);
        }
        if (command == READ_DOCK_STATE && _ready) {
            _dockSupported = false;
            Trace("POWER_QUERY_UNSUPPORTED motion_link_preserved=true");
            _nextHeartbeat = now + HeartbeatInterval;
            return;
        }
    }
    // The light and identify requests have returned by now, so an error there reaches their
    // completion and leaves the session alive.
    if (!ok) return Fail(ValueName(command) + ": " + status);

    // The comparisons use the command of this answer, so only one branch runs, even though a
    // handler may have sent another request meanwhile.
    if (command == HELLO) OnHello(response, now);
    if (command == DEVICE_INFO) OnDeviceInfo(response, now);
    if (command == ACCEL_SLEEP) OnMotionAwake(now);
    if (command == DICE_STATUS) OnSnapshot(response, now);
    if (command == READ_DOCK_STATE) {
        if (!response.has_read_dock_state()) return Fail("Missing dice power snapshot");
        ReportBattery(response.read_dock_state());
        _nextHeartbeat = now + HeartbeatInterval;
    }
}

void SpecialDiceProtocolSession::OnHello(const Response& response, double now) {
    const HelloResponse& hello = response.hello();
    // An absent part reads as default values, so its presence is checked as well. Major version
    // and role must be those that Start sent.
    if (!response.has_hello() || hello.protocol_major() != 1 || hello.role() != PHONE)
        return Fail("Unsupported dice HELLO response");
    ReportBattery(hello.state());
    Send(DEVICE_INFO, now);
}

void SpecialDiceProtocolSession::OnDeviceInfo(const Response& response, double now) {
    if (!response.has_device_info()) return Fail("Missing dice device information");
    const DeviceInfoResponse& info = response.device_info();
    _deviceName = Printable(info.name());
    // Here the request was a heartbeat. Going on would repeat the wake and with it reset the input
    // in the middle of a game.
    if (_ready) {
        _nextHeartbeat = now + HeartbeatInterval;
        return;
    }
    Trace("DEVICE_INFO name=" + _deviceName + " model=" + Printable(info.model()) + " " +
          Format("revision={0} firmware={1}", info.revision(),
                 info.has_firmware_version() ? Protocol::ToText(info.firmware_version()) : ""));
    SendMotionWake(now);
}

// The wake counts as done only with the snapshot that follows, or at once if the die has no
// snapshots.
void SpecialDiceProtocolSession::OnMotionAwake(double now) {
    if (_snapshotSupported)
        Send(DICE_STATUS, now);
    else
        FinishMotionPreparation(now);
}

void SpecialDiceProtocolSession::OnSnapshot(const Response& response, double now) {
    if (!response.has_dice_status()) return Fail("Missing dice status snapshot");
    // Read first, because FinishMotionPreparation sets _ready.
    const bool wasReady = _ready;
    if (_motionWakeInFlight || !_ready) FinishMotionPreparation(now);
    _nextHeartbeat = now + HeartbeatInterval;
    // Once the die is ready, each snapshot is followed by the dock query, which refreshes the
    // battery level. The face in the snapshot is not reported; only OnRecovery does that.
    if (wasReady && _dockSupported) Send(READ_DOCK_STATE, now);
}

void SpecialDiceProtocolSession::OnSnapshotUnsupported(double now) {
    _snapshotSupported = false;
    Trace("SNAPSHOT_UNSUPPORTED live_notifications_preserved=true");
    // As a plain heartbeat this changes nothing but the next request. During the handshake or a
    // wake the preparation must end without the snapshot, or it would never end.
    if (_ready && !_motionWakeInFlight)
        _nextHeartbeat = now + HeartbeatInterval;
    else
        FinishMotionPreparation(now);
}

void SpecialDiceProtocolSession::FinishMotionPreparation(double now) {
    _motionWakeInFlight = false;
    // Movement seen before or during the wake must not count as part of the next roll.
    _input.Reset();
    _nextHeartbeat = now + HeartbeatInterval;
    // Ready is announced once in a session; a later wake through PrepareMotion ends here. The flag
    // is set before the callback, in which the owner asks how many dice are ready.
    if (std::exchange(_ready, true)) return;
    _callbacks.ready();
}

// Unlike in OnAnswer, an error status or a missing snapshot does not fail the session; the result
// merely stays unrecovered.
void SpecialDiceProtocolSession::OnRecovery(const Response& response, double now) {
    // 0 if ResetInput was called while the question was out.
    const std::uint32_t requested = std::exchange(_recoveryRollId, 0);
    _recoveryRequestId = 0;
    _nextHeartbeat = now + HeartbeatInterval;
    if (response.status() == ERROR_UNSUPPORTED) _snapshotSupported = false;

    const DieStatus* status = response.has_dice_status() ? &response.dice_status() : nullptr;
    // A die still moving gives no result; RESULT and IDLE are the states in which its face can be
    // taken.
    const bool settled =
        status && (status->status() == DieStatus::RESULT || status->status() == DieStatus::IDLE);
    const bool isCurrent = requested != 0 && requested == _input.ActiveRollId();
    // The first check that fails names the reason. If roll 7 was asked for and roll 8 is active by
    // now, it is inactive_or_changed_roll, whatever the snapshot says.
    std::string reason = response.status() != OK ? "response_error"
                         : !MotionPrepared()     ? "motion_not_prepared"
                         : !isCurrent            ? "inactive_or_changed_roll"
                         : !settled              ? "snapshot_not_settled"
                                                 : "pending_conversion";
    _diagnostics.Record(
        Format("RECOVERY_CHECK requestedRollId={0} activeRollId={1} ", requested, _input.ActiveRollId()) +
        Format("motionPrepared={0} {1}", MotionPrepared(), Describe(status)));

    SpecialDiceInput::Report report;
    if (reason == "pending_conversion") {
        // Reached only with a settled snapshot, so status is not null. The conversion can still
        // refuse it and then supplies the reason.
        report = _input.ConvertRecovered(status);
        reason = _input.Decision;
    }
    // Takes the same way as a live report, so the manager applies its own checks to it too.
    if (report) _callbacks.report(*report);
    Trace(Format("RESULT_RECOVERY rollId={0} accepted={1} status={2} ", requested, report.has_value(),
                 ValueName(response.status())) +
          Describe(status) + " reason=" + reason);
}

// --- Notifications

void SpecialDiceProtocolSession::ReceiveNotification(const std::string& bytes) {
    // Nothing is parsed before the die is prepared, so malformed bytes cannot end the session at
    // this stage.
    if (!MotionPrepared()) {
        _diagnostics.Record(
            Format("DROP_NOTIFY reason=not_ready ready={0} motionPrepared={1} failed={2} bytes={3} hex={4}",
                   _ready, MotionPrepared(), _failed, bytes.size(), Hex(bytes)));
        return;
    }
    Notification notification;
    if (!notification.ParseFromString(bytes)) {
        Trace(Format("RX_INVALID channel=notify bytes={0} hex={1}", bytes.size(), Hex(bytes)));
        Fail("Invalid dice notification: no valid message");
        return;
    }
    ++_notificationCount;
    switch (notification.cmd()) {
        case Notification::DICE_REPORT:
            OnDiceReport(notification, bytes);
            break;
        case Notification::POWER_STATUS:
            if (notification.has_power_status()) ReportBattery(notification.power_status().battery_level());
            break;
        case Notification::DOCK_STATE:
            ReportBattery(notification.dock_state());
            break;
        default:
            _diagnostics.Record(Format("DROP_NOTIFY id={0} cmd={1} reason=unused_command bytes={2} hex={3}",
                                       notification.id(), ValueName(notification.cmd()), bytes.size(),
                                       Hex(bytes)));
    }
}

void SpecialDiceProtocolSession::OnDiceReport(const Notification& notification, const std::string& bytes) {
    const DieStatus* status = notification.has_dice_report() ? &notification.dice_report() : nullptr;
    // Taken before Convert, which may begin or end a roll.
    const std::uint32_t previous = _input.ActiveRollId();
    const SpecialDiceInput::Report report = _input.Convert(status);
    _diagnostics.Record(
        Format("RX_DICE id={0} {1} ", notification.id(), Describe(status)) +
        Format("previousRollId={0} activeRollId={1} decision={2} ", previous, _input.ActiveRollId(),
               _input.Decision) +
        "mapped=" + (report ? ValueName(report->status()) : "none") + " " +
        Format("rollId={0} bytes={1} hex={2}", report ? report->roll_id() : 0, bytes.size(), Hex(bytes)));
    // Relies on Convert giving these two decisions only when there is a status.
    if (_input.Decision == "invalid_face" || _input.Decision == "low_confidence") TraceRejected(*status);
    if (report) _callbacks.report(*report);
}

// A die that lies askew says the same many times a second.
void SpecialDiceProtocolSession::TraceRejected(const DieStatus& status) {
    // The confidence is left out, so a reading that only wavers in it still counts as the same.
    const std::string key = Format("{0}/{1}/{2}", ValueName(status.status()), status.face(), _input.Decision);
    const std::int64_t now = engine::Clock::Ticks();
    const double passed = static_cast<double>(now - _motionLoggedAt) / engine::Clock::TicksPerSecond;
    // The same reading after 1 and 2 seconds is only counted, and after 5 it is logged again. A
    // different face, state or reason is logged at once.
    if (key == _lastMotionKey && passed < RejectedLogInterval) {
        ++_suppressedMotion;
        return;
    }
    Trace(Format("RESULT_REJECTED rawFace={0} confidence={1} reason={2}", status.face(),
                 status.face_confidence(), _input.Decision));
    _lastMotionKey = key;
    _motionLoggedAt = now;
    _suppressedMotion = 0;
}

// --- What it tells its owner

void SpecialDiceProtocolSession::Complete(Completion& completion, bool success, const std::string& reason) {
    // The place is emptied before the call, so the callback may ask for the next light or identify
    // at once; otherwise it would be refused as still occupied.
    if (auto call = std::exchange(completion, nullptr)) call(success, reason);
}

void SpecialDiceProtocolSession::ReportBattery(const DockState& state) {
    // A dock state without a battery says nothing about the level, and the owner keeps the last
    // one.
    if (state.has_battery()) ReportBattery(state.battery().percent());
}

void SpecialDiceProtocolSession::ReportBattery(unsigned percent) {
    // A level above 100 is only traced, so it neither replaces the last good one nor ends the
    // session.
    if (percent <= 100)
        _callbacks.battery(percent);
    else
        Trace(Format("BATTERY_INVALID percent={0}", percent));
}

void SpecialDiceProtocolSession::Trace(const std::string& text) {
    // Recorded first, so the diagnostics have the event whether or not the owner listens.
    _diagnostics.Record("EVENT " + text);
    if (_callbacks.trace) engine::Guarded("a die's trace", [&] { _callbacks.trace(text); });
}

// Works only once, so further errors on the way out do not reach the owner again. Start lifts the
// failed state.
void SpecialDiceProtocolSession::Fail(const std::string& reason) {
    if (_failed) return;
    // Both flags change before anything is called, so a request made from a callback is refused.
    _ready = false;
    _failed = true;
    _input.Reset();
    Trace(
        Format("SESSION_FAILED reason={0} pending={1}/{2} ", reason, _pendingId, ValueName(_pendingCommand)) +
        Format("tx={0} responses={1} notifications={2} suppressedRepeats={3}", _txCount, _responseCount,
               _notificationCount, _suppressedMotion));
    // Comes last, because the owner disconnects the slot in it and lets go of this session.
    _callbacks.fail(reason);
}

}  // namespace Zantor
