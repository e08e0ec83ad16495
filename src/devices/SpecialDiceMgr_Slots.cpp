// The two places: connecting, losing and finding a die, and what the game asks of the pair.
#include <algorithm>

#include "board_link/MessageProcessor.h"
#include "devices/BlePlatform.h"
#include "devices/DeviceText.h"
#include "devices/SpecialDiceMgr.h"
#include "devices/SpecialDiceProtocolSession.h"
#include "engine/core/Clock.h"
#include "foundation/Localization.h"
#include "foundation/MainThreadQueueMgr.h"
#include "protocol/Messages.h"

namespace Zantor {
namespace {

using engine::Clock;
using engine::Format;

// Inclusive: a die at exactly 10 percent is already reported by TryGetLowBattery.
constexpr unsigned LowBattery = 10;  // percent
// At this many entries DisconnectSlot empties the whole table before it adds the next, so the
// table stays bounded and the pauses of the other dice are forgotten with it.
constexpr std::size_t MostRejections = 32;

// Seconds.
constexpr double ConnectTimeout = 20;
// The first loss of a ready die is not paused at all; this applies when that die is lost again
// before it became ready.
constexpr double ReconnectPause = 1;         // after an attempt that failed
constexpr double RejectedAfterFailure = 30;  // a die that never became ready

// Any language other than English gets the Chinese text.
std::string Translated(const char* english, const char* chinese) {
    return Localization::Language() == TextLanguage::EN ? english : chinese;
}

}  // namespace

bool SpecialDiceMgr::HasPendingConnection() const {
    return std::ranges::any_of(_slots, &Slot::HasPendingConnection);
}

// Expects the die's address in the slot. Raising Version first makes every callback of the slot's
// former connection stale, and the new handlers carry the new number together with the platform's
// generation.
void SpecialDiceMgr::Connect(Slot& slot) {
    const int index = IndexOf(slot), version = ++slot.Version, generation = BlePlatform::Generation();
    const double now = Clock::RealTime();
    slot.Deadline = now + ConnectTimeout;
    slot.Battery.reset();
    slot.LightOn = false;
    slot.LightRetryAt = 0;
    slot.ConnectStarted = now;
    slot.LastPacketAt = 0;
    // Must differ from DISCONNECTED. If no connection comes about, the slot has neither Connection
    // nor Session, and DisconnectSlot would otherwise take it for one already cleared and return
    // early.
    slot.State = "CONNECT_REQUESTED";
    ++slot.Attempts;
    Log(Format("CONNECT attempt={0} selection=strongest_confirm timeoutSeconds=20 requiredMtu=138 "
               "frameBytes=135",
               slot.Attempts),
        &slot);

    using Text = const std::string&;
    // Captures numbers only, no pointer to the manager or the slot, so a handler may outlive both;
    // Post looks the slot up again on the main thread.
    auto post = [=](SlotStep step) { Post(index, version, generation, std::move(step)); };
    BleConnectionHandlers handlers;
    handlers.state = [post](Text state) {
        post([state](auto& manager, Slot& slot) { manager.OnConnectionState(slot, state); });
    };
    handlers.response = [post](Text bytes) {
        post([bytes](auto& manager, Slot& slot) { manager.OnPacket(slot, bytes, true); });
    };
    handlers.notification = [post](Text bytes) {
        post([bytes](auto& manager, Slot& slot) { manager.OnPacket(slot, bytes, false); });
    };
    handlers.error = [post](Text error) {
        post([error](auto& manager, Slot& slot) { manager.DisconnectSlot(slot, error); });
    };
    try {
        // An exception and an empty result are both treated like the loss of a connection, so the
        // slot is kept or given back by the same rules.
        slot.Connection = BlePlatform::ConnectToDice(slot.Address, std::move(handlers));
        if (!slot.Connection) DisconnectSlot(slot, "无法创建骰子连接");
    } catch (const std::exception& error) {
        DisconnectSlot(slot, error.what());
    }
}

// From any thread. Nothing of an earlier connection is heard.
void SpecialDiceMgr::Post(int index, int version, int generation, SlotStep step) {
    MainThreadQueueMgr::Enqueue([=, step = std::move(step)] {
        // Checked when the step runs, not when it is queued: in between the manager may have gone,
        // the mode may be off or the platform may have started a new generation.
        if (!_instance || _instance->_quitting || !IsEnabled() || BlePlatform::Generation() != generation)
            return;
        Slot& slot = _instance->_slots[static_cast<std::size_t>(index)];
        // A packet queued under version 4 finds version 5 after a disconnect and is dropped,
        // although the slot itself still exists.
        if (slot.Version == version) step(*_instance, slot);
    });
}

void SpecialDiceMgr::OnConnectionState(Slot& slot, const std::string& state) {
    slot.State = Printable(state);
    // Other states than these and CONNECTED are only noted for the logs. A second message of this
    // kind finds a newer version in Post and does not get here.
    if (state == "DISCONNECTED" || state == "INVALID") {
        DisconnectSlot(slot, state);
    } else if (state == "CONNECTED") {
        StopScan();
        // A repeated CONNECTED must not start the handshake again, so a session is made only where
        // there is none.
        if (slot.Connection && !slot.Session) StartSession(slot);
    }
}

// The callbacks refer to the slot directly. That holds because the slots sit in the manager's
// fixed array and do not move.
void SpecialDiceMgr::StartSession(Slot& slot) {
    SpecialDiceProtocolSession::Callbacks callbacks;
    // False, for a missing connection or a refused message, makes the session fail.
    callbacks.send = [&slot](const std::string& bytes) {
        return slot.Connection && slot.Connection->queueRequestMessage(bytes);
    };
    // A session that fails after its slot has moved on must not disconnect the successor, hence
    // the version from the time of its start.
    callbacks.fail = [this, &slot, version = slot.Version](const std::string& reason) {
        if (slot.Version == version) DisconnectSlot(slot, reason);
    };
    callbacks.ready = [this, &slot] { OnReady(slot); };
    callbacks.report = [this, &slot](const Protocol::DiceStatus& report) { OnReport(slot, report); };
    callbacks.battery = [&slot](unsigned percent) { slot.Battery = percent; };
    callbacks.trace = [this, &slot](const std::string& text) { Log(text, &slot); };

    auto session = std::make_shared<SpecialDiceProtocolSession>(std::move(callbacks));
    // Stored before Start, which already sends HELLO. If that send fails, DisconnectSlot clears
    // the slot's pointer during the call, and the local one keeps the session alive until Start
    // returns.
    slot.Session = session;
    session->Start(Clock::RealTime());
}

void SpecialDiceMgr::OnPacket(Slot& slot, const std::string& bytes, bool isResponse) {
    // Noted even without a session, so that the disconnect log tells how long the link was silent.
    slot.LastPacketAt = Clock::RealTime();
    auto session = slot.Session;
    if (!session) return;
    if (isResponse)
        session->ReceiveResponse(bytes, slot.LastPacketAt);
    else
        session->ReceiveNotification(bytes);
}

void SpecialDiceMgr::OnReady(Slot& slot) {
    if (!slot.Selected) return;
    // From here on a loss leads to a new connection instead of giving up the place; only
    // StopConnections takes this back here.
    slot.WasReady = true;
    slot.Reconnecting = false;
    SetMessage(slot.Address, "");
    if (IsReady()) StopScan();
    _retryScanAt = Clock::RealTime();
    // True when this die completes the pair. The sessions and the message processor are then both
    // cleared, since each keeps input of its own.
    if (IsReady()) {
        // No roll from before the pairing goes on.
        ResetSessions();
        ResetGameInput();
    }
    Log(Format("READY pairReady={0}/2 connectMs={1:F0}", ReadyCount(),
               (Clock::RealTime() - slot.ConnectStarted) * 1000),
        &slot);
    StatusChanged.Tell();
}

// A report passes only if the die is selected, no selection is going on and both dice are
// prepared. Otherwise the reason goes into the session's diagnostics and the throw is not handed
// on later.
void SpecialDiceMgr::OnReport(Slot& slot, const Protocol::DiceStatus& report) {
    const std::string state = Protocol::ValueName(report.status());
    if (!slot.Selected || _selectionActive) {
        slot.Session->RecordGameplayDecision(
            Format("drop=selection selected={0} selectionActive={1} state={2} rollId={3}", slot.Selected,
                   _selectionActive, state, report.roll_id()));
    } else if (!IsMotionPrepared()) {
        // With both dice ready the reason is motion_preparing; with one of two it is
        // pair_not_ready.
        slot.Session->RecordGameplayDecision(Format("drop={0} ready={1}/2 state={2} rollId={3}",
                                                    IsReady() ? "motion_preparing" : "pair_not_ready",
                                                    ReadyCount(), state, report.roll_id()));
    } else {
        engine::Ref<MessageProcessor> processor;
        // If there is no processor yet, the report is dropped without a record here.
        if (MessageProcessor::TryGetExisting(processor))
            processor->HandleSpecialDiceReport(IndexOf(slot), report);
    }
}

// --- The loss of a die

// A die that was ready is kept and connected again; any other gives its place back.
void SpecialDiceMgr::DisconnectSlot(Slot& slot, const std::string& reason) {
    // One loss can be announced several times, by the link, the session and the error handler.
    // After the first call all three conditions hold, so the pause is not set anew.
    if (!slot.Connection && !slot.Session && slot.State == "DISCONNECTED") return;
    const double now = Clock::RealTime();
    const bool selected = slot.Selected, kept = selected && slot.WasReady;
    // A ready die that is lost waits 0 seconds. Reconnecting is then true until OnReady, so a
    // failed attempt waits 1 second. A die that was never ready, or is no longer selected, waits
    // 30.
    const double delay = !kept ? RejectedAfterFailure : slot.Reconnecting ? ReconnectPause : 0;
    // Comes before the clearing below, because it reads the state, the times and the connection's
    // own diagnostics.
    LogDisconnect(slot, reason, delay);

    // Taken out of the slot now and disposed of further down. Whatever Dispose calls back then
    // meets a cleared slot and a raised version.
    const auto connection = std::exchange(slot.Connection, nullptr);
    const std::string address = slot.Address;
    slot.State = "DISCONNECTED";
    ++slot.Version;
    slot.Session = nullptr;
    slot.LightPending = slot.LightOn = false;
    slot.Battery.reset();
    slot.Reconnecting = kept;
    slot.ReconnectAt = now + delay;
    if (!kept) {
        // The pair is no longer the one the player wanted to continue with.
        _continueRequested = false;
        slot.Address.clear();
        slot.Selected = false;
    }
    if (!address.empty()) {
        if (_rejectedUntil.size() >= MostRejections) _rejectedUntil.clear();
        // A kept die is entered too, with its short delay; at delay 0 the entry ends at this very
        // moment.
        _rejectedUntil[SmallLetters(address)] = now + delay;
        SetMessage(address, Translated("Disconnected; retry shortly", "连接已断开，稍后可重试"));
    }
    _retryScanAt = now;
    if (selected) ResetSessions();  // no roll of the other die spans the loss
    DisposeOf(connection);
    // Uses the value from before the clearing. The loss of a die that was not selected leaves the
    // game's input and the listeners alone.
    if (selected) {
        ResetGameInput();
        StatusChanged.Tell();
    }
}

void SpecialDiceMgr::LogDisconnect(const Slot& slot, const std::string& reason, double delay) const {
    const double now = Clock::RealTime();
    // A last packet 2.5 seconds ago is logged as 2500, and -1 means that none came since Connect.
    Log(Format("DISCONNECT state={0} ready={1} reason={2} ", slot.State, slot.IsReady(), Printable(reason)) +
            Format("ageMs={0:F0} lastPacketAgoMs={1:F0} ", (now - slot.ConnectStarted) * 1000,
                   slot.LastPacketAt > 0 ? (now - slot.LastPacketAt) * 1000 : -1.0) +
            Format("candidateCooldownSeconds={0} target={1}", delay,
                   slot.Selected ? "selected_device" : "deselected"),
        &slot, true);
    // Not each connection has to offer diagnostics. The cast also gives null for a slot without a
    // connection.
    auto* link = dynamic_cast<IBleTransportDiagnostics*>(slot.Connection.get());
    if (!link) return;
    // An exception here would leave DisconnectSlot before it has cleared anything, so it is logged
    // instead.
    try {
        Log("TRANSPORT " + link->GetTransportDiagnostics(), &slot);
    } catch (const std::exception& error) {
        Log("TRANSPORT_UNAVAILABLE " + Printable(error.what()), &slot);
    }
}

// Exceptions end here because the callers are not finished: DisconnectSlot still has to tell the
// listeners, and StopConnections has the other slot to empty.
void SpecialDiceMgr::DisposeOf(const std::shared_ptr<IBleConnectionWrapper>& connection) {
    if (!connection) return;
    try {
        connection->Dispose();
    } catch (const std::exception& error) {
        engine::LogWarning("[SpecialDice] 清理连接: {0}", Printable(error.what()));
    }
}

// Unlike DisconnectSlot it forgets both dice, WasReady included, so neither is connected again,
// and it enters no pause for their addresses.
void SpecialDiceMgr::StopConnections() {
    Log(Format("STOP_ALL enabled={0} quitting={1} ready={2}/2", IsEnabled(), _quitting, ReadyCount()));
    StopScan();
    for (Slot& slot : _slots) {
        ++slot.Version;
        const auto connection = std::exchange(slot.Connection, nullptr);
        slot.Session = nullptr;
        slot.Battery.reset();
        slot.Address.clear();
        slot.Reconnecting = slot.WasReady = slot.Selected = slot.LightPending = slot.LightOn = false;
        DisposeOf(connection);
    }
    _retryScanAt = 0;
    _selectAfter = -1;
    _continueRequested = false;
    _candidates.clear();
    // While the app quits, neither the message processor nor the listeners are called any more.
    if (_quitting) return;
    ResetGameInput();
    StatusChanged.Tell();
}

// --- For the game

int SpecialDiceMgr::ReadyCount() {
    if (!_instance) return 0;
    return static_cast<int>(std::ranges::count_if(
        _instance->_slots, [](const Slot& slot) { return slot.Selected && slot.IsReady(); }));
}

bool SpecialDiceMgr::IsReady() {
    return ReadyCount() == 2 && IsEnabled();
}

// IsReady has to come first: it is false without a manager, which makes the use of _instance
// valid, and the lambda relies on a ready slot having a session.
bool SpecialDiceMgr::IsMotionPrepared() {
    return IsReady() && std::ranges::all_of(_instance->_slots,
                                            [](const Slot& slot) { return slot.Session->MotionPrepared(); });
}

bool SpecialDiceMgr::IsBusy() {
    return _instance && _instance->HasPendingConnection();
}

// Clears what the game has first. PrepareMotion then only notes the wish, and each die is sent its
// wake request by a later Tick of its session.
void SpecialDiceMgr::PrepareBindingMotion() {
    if (!IsReady()) return;
    ResetGameInput();
    for (Slot& slot : _instance->_slots)
        if (auto session = slot.Session) session->PrepareMotion();
}

void SpecialDiceMgr::ResetSessions() {
    for (Slot& slot : _slots)
        if (auto session = slot.Session) session->ResetInput();
}

void SpecialDiceMgr::ResetMotion() {
    if (_instance) _instance->ResetSessions();
}

// Clears the message processor only, as ResetMotion clears the sessions only; a full reset needs
// both.
void SpecialDiceMgr::ResetGameInput() {
    engine::Ref<MessageProcessor> processor;
    if (MessageProcessor::TryGetExisting(processor)) processor->ResetDiceInputSource();
}

bool SpecialDiceMgr::TryRecoverResult(int index, unsigned rollId) {
    // The order matters: the index is checked before it reaches the array, and IsMotionPrepared
    // vouches for the manager and the session. True means that the question was accepted, not that
    // a result exists.
    return (index == 0 || index == 1) && IsMotionPrepared() &&
           _instance->_slots[static_cast<std::size_t>(index)].Session->RequestResultRecovery(rollId);
}

std::optional<unsigned> SpecialDiceMgr::TryGetBattery(int index) {
    if (!_instance || index < 0 || index > 1) return std::nullopt;
    const Slot& slot = _instance->_slots[static_cast<std::size_t>(index)];
    // Nothing also stands for a ready die that has not reported its battery.
    return slot.IsReady() ? slot.Battery : std::nullopt;
}

// An unknown level is passed over, not taken as low. With levels 12 and 8 the answer is index 1,
// level 8; if both are low, index 0 wins.
std::optional<DiceBattery> SpecialDiceMgr::TryGetLowBattery() {
    for (int index : {0, 1})
        if (auto level = TryGetBattery(index); level && *level <= LowBattery)
            return DiceBattery{index, *level};
    return std::nullopt;
}

// Counts from 1: index 0 gives "1", and the name follows in brackets once the die has told it.
std::string SpecialDiceMgr::GetDiceLabel(int index) {
    std::string number = std::to_string(index + 1);
    if (!_instance || index < 0 || index > 1) return number;
    const auto& session = _instance->_slots[static_cast<std::size_t>(index)].Session;
    return session && !session->DeviceName().empty() ? number + " (" + session->DeviceName() + ")" : number;
}

std::string SpecialDiceMgr::ConnectionStatus() {
    std::string text = Format(Translated("Bluetooth dice {0}/2", "蓝牙骰子 {0}/2"), ReadyCount());
    if (!_instance || IsReady()) return text;
    for (const Slot& slot : _instance->_slots) {
        // A die counts as connecting until its session is ready, so also while the link stands and
        // the handshake goes on.
        const std::string state = slot.IsReady()    ? Translated("connected", "已连接")
                                  : slot.Connection ? Translated("connecting", "正在连接")
                                                    : Translated("waiting for connection", "等待连接");
        // Only the last 8 characters are shown: an address of 17 starts at position 9, and one of
        // 8 or fewer is shown whole.
        const std::size_t start = slot.Address.size() > 8 ? slot.Address.size() - 8 : 0;
        text += Format("\n{0} ({1}): {2}", _instance->IndexOf(slot) + 1, slot.Address.substr(start), state);
    }
    return text;
}

void SpecialDiceMgr::DumpDiceDiagnostics(const std::string& incident) {
    if (!_instance || !IsEnabled()) return;
    const double now = Clock::RealTime();
    for (const Slot& slot : _instance->_slots) {
        const int index = _instance->IndexOf(slot);
        const std::string header =
            Format("incident={0} source=direct_ble index={1} dice={2} address={3} ", incident, index,
                   index + 1, Printable(slot.Address)) +
            Format("generation={0} session={1} link={2} ", BlePlatform::Generation(), slot.Version,
                   slot.State) +
            Format("battery={0} lastPacketAgoMs={1:F0}", slot.Battery ? std::to_string(*slot.Battery) : "",
                   slot.LastPacketAt > 0 ? (now - slot.LastPacketAt) * 1000 : -1.0);
        // A slot without a session still leaves one line, so the dump shows both places.
        if (!slot.Session) {
            engine::LogError("[Dice][Diagnostics] {0} session_missing=true", header);
            continue;
        }
        for (auto& chunk : slot.Session->BuildDiagnostics(header)) engine::LogError(chunk);
    }
}

}  // namespace Zantor
