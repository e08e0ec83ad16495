// The mode, the search for dice, their choice and their confirmation.
#include "devices/SpecialDiceMgr.h"

#include <algorithm>
#include <tuple>

#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "devices/BlePlatform.h"
#include "devices/DeviceText.h"
#include "devices/SpecialDiceProtocolSession.h"
#include "engine/core/Clock.h"
#include "engine/core/Preferences.h"
#include "engine/core/Reset.h"
#include "engine/core/Rounding.h"
#include "engine/platform/Device.h"
#include "engine/scene/Scene.h"
#include "foundation/MainThreadQueueMgr.h"
#include "foundation/PrefsName.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(SpecialDiceMgr, "Mgr.SpecialDiceMgr");

using engine::Clock;
using engine::Format;
using engine::GamePreferences;
using engine::Preferences;

// Once this many are known, new addresses are ignored, but the known ones are still counted.
constexpr std::size_t MostCandidates = 128;

// Seconds.
constexpr double ScanWindow = 10;
// Counted from the end of a full window: a scan begun at 100 s stops at 110 s, and the next starts
// at 115 s.
constexpr double ScanPause = 5;
constexpr double SampleTime = 2;             // before the strongest are chosen
constexpr double CandidateChosenWithin = 2;  // since it was last heard
// An older candidate stays in the list but is shown as not available.
constexpr double CandidateFreshSeconds = 15;
constexpr double CandidateForgottenAfter = 60;
// A light that should be on is requested again at this interval, even after a success.
constexpr double LightRepeat = 2;
constexpr double LightRetry = 3;

const bool reset = engine::Reset::Also([] { SpecialDiceMgr::StatusChanged.Clear(); });

// An earlier version remembered the pair; a pair is chosen anew in each run.
void ForgetSavedPair() {
    for (const char* slot : {"0", "1"}) Preferences::Delete(std::string("SpecialDice.Address.") + slot);
}

}  // namespace

bool SpecialDiceMgr::Slot::IsReady() const {
    return Session && Session->Ready();
}

double SpecialDiceMgr::Candidate::Signal() const {
    // The mean over the current scan, for example -50 and -60 give -55. A die not yet heard in it
    // gets -127, the lowest value that OnDiscovered accepts, and so sorts behind stronger ones.
    return Samples == 0 ? -127 : static_cast<double>(RssiTotal) / Samples;
}

// --- The mode

bool SpecialDiceMgr::IsEnabled() {
    return GamePreferences::GetBool(PrefsName::specialDice);
}

void SpecialDiceMgr::ResetModeOnStartup() {
    // Writes the setting only: neither the message processor nor the listeners of StatusChanged
    // are told.
    GamePreferences::SetBool(PrefsName::specialDice, false);
}

void SpecialDiceMgr::EnsureStarted() {
    if (IsEnabled() && !_instance) engine::Scene::App().Create("SpecialDiceMgr").Add<SpecialDiceMgr>();
}

void SpecialDiceMgr::SetEnabled(bool enabled) {
    if (enabled == IsEnabled()) {
        // The setting may already be on while no component exists yet, so an unchanged value still
        // makes sure of one.
        EnsureStarted();
        return;
    }
    // Has to be stored before EnsureStarted, which reads the setting and would create nothing
    // while it is still off.
    GamePreferences::SetBool(PrefsName::specialDice, enabled);
    engine::LogInfo("[SpecialDice][{0:O}] MODE enabled={1} source={2}", Clock::UtcNow(), enabled,
                    enabled ? "direct_ble" : "board");
    engine::Ref<MessageProcessor> processor;
    if (MessageProcessor::TryGetExisting(processor)) processor->OnDiceInputModeChanged();
    if (enabled) {
        EnsureStarted();
    } else {
        if (_instance) {
            // The component stays alive when the mode is switched off. OnUpdate then returns at
            // once, and EnsureStarted finds the same instance when the mode comes back.
            _instance->StopConnections();
            // Dice that were barred for a time may be chosen again when the mode is next switched
            // on.
            _instance->_rejectedUntil.clear();
        }
        ForgetSavedPair();
        Preferences::Save();
    }
    StatusChanged.Tell();
}

bool SpecialDiceMgr::CanScan() {
    return BleConnectMgr::CanScanDice();
}

void SpecialDiceMgr::SuspendScanForBoard() {
    if (_instance) _instance->StopScan();
}

// --- Its life

void SpecialDiceMgr::OnCreated() {
    if (_instance) {
        // A second instance removes itself. Its OnDestroyed then does nothing, because _instance
        // still points to the first.
        Object().Destroy();
        return;
    }
    _instance = this;
    Object().GetScene().KeepAlways(Object());
    // The scan callbacks enqueue from the plug-in's threads, so the queue is asked for here first,
    // on the main thread.
    MainThreadQueueMgr::Instance();
    ForgetSavedPair();
    Preferences::Save();
    Log(Format("STARTUP platform={0} app={1} supported={2} ", "Linux", engine::Device::VersionName(),
               BlePlatform::IsSupported()) +
        "selection=strongest_confirm savedPair=false");
}

void SpecialDiceMgr::OnAppQuit() {
    // Keeps a later OnUpdate from starting scans or connections again.
    _quitting = true;
    StopConnections();
}

void SpecialDiceMgr::OnDestroyed() {
    if (_instance != this) return;
    _quitting = true;
    StopConnections();
    _instance = nullptr;
}

void SpecialDiceMgr::OnUpdate() {
    if (_quitting || !IsEnabled()) return;
    LogWaitReason();
    // Connections belong to the generation they were made under. This stands before the check for
    // initialisation, so that a Shutdown, too, makes the dice let go of theirs.
    if (_generation != BlePlatform::Generation()) {
        Log(Format("ADAPTER_GENERATION_CHANGED previous={0}", _generation));
        StopConnections();
        _generation = BlePlatform::Generation();
    }
    if (!BlePlatform::IsInitialized()) return;

    const double now = Clock::RealTime();
    for (Slot& slot : _slots) {
        // A connection that has no session by its deadline is given up. The text says that the
        // connection timed out.
        if (slot.Connection && !slot.Session && now >= slot.Deadline) DisconnectSlot(slot, "连接超时");
        if (auto session = slot.Session) session->Tick(now);
        UpdateConfirmationLight(slot, now);
    }
    // LookForDice returns false once both dice are ready, the board does not allow a scan, or a
    // connection is under way. StopScan may be called on each such update, as it logs only when a
    // scan was active.
    if (!LookForDice(now)) StopScan();
}

void SpecialDiceMgr::LogWaitReason() {
    const std::string reason = !BlePlatform::IsInitialized() ? "adapter_not_initialized"
                               : !CanScan()                  ? "board_not_connected"
                                                             : "";
    // Runs on every update, so only a change of reason is written.
    if (_waitReason == reason) return;
    _waitReason = reason;
    Log(reason.empty() ? "ADAPTER_AVAILABLE" : "WAIT reason=" + reason);
}

void SpecialDiceMgr::Log(const std::string& text, const Slot* slot, bool warning) const {
    const std::string who = slot ? Format(" dice={0} address={1} session={2}", IndexOf(*slot) + 1,
                                          Printable(slot->Address), slot->Version)
                                 : "";
    const std::string line = Format("[SpecialDice][{0:O}] generation={1}{2} {3}", Clock::UtcNow(),
                                    BlePlatform::Generation(), who, text);
    if (warning)
        engine::LogWarning(line);
    else
        engine::LogInfo(line);
}

// --- The search

bool SpecialDiceMgr::IsDiceName(const std::string& name) {
    // Six characters mean at least one after the five of "dice-".
    return name.size() >= 6 && StartsWithAnyCase(name, "dice-");
}

// False when no scan is wanted.
bool SpecialDiceMgr::LookForDice(double now) {
    // Dice that are to be reconnected come before any search. While a slot is reconnecting or a
    // connection is pending, no scan is started and no new die is chosen, so a lost die keeps its
    // place.
    if (ReadyCount() == 2 || !CanScan()) return false;
    for (Slot& slot : _slots) {
        if (!slot.Reconnecting || slot.Connection || now < slot.ReconnectAt) continue;
        StopScan();
        Log("RECONNECT_ORIGINAL", &slot);
        Connect(slot);
    }
    if (HasPendingConnection() || std::ranges::any_of(_slots, &Slot::Reconnecting)) return false;

    if (!_scanActive) {
        if (now >= _retryScanAt) StartScan();
        return true;
    }
    // _selectAfter is negative until a die is heard in this scan. If the first is heard at 101 s,
    // the choice is made from 103 s on, and tried again on each update until one is found or the
    // window ends.
    if (_selectAfter >= 0 && now >= _selectAfter && TryConnectStrongest(now)) return true;
    if (now >= _scanUntil) {
        StopScan();
        _retryScanAt = now + ScanPause;
    }
    return true;
}

void SpecialDiceMgr::StartScan() {
    if (ReadyCount() == 2 || !CanScan() || HasPendingConnection()) return;
    const double now = Clock::RealTime();
    // The callbacks carry this number. StopScan raises it as well, so whatever an ended scan still
    // delivers no longer matches and is dropped.
    const int scan = ++_scanVersion;
    _scanActive = true;
    _scanUntil = now + ScanWindow;
    _retryScanAt = now + ScanPause;
    _scanStarted = now;
    _scanAdvertisements = _scanDiceAdvertisements = 0;
    _selectAfter = -1;

    std::vector<std::string> forgotten;
    for (auto& [key, candidate] : _candidates) {
        // Signals are averaged per scan. A die that is not heard again has no samples and can't be
        // chosen, however strong it was before.
        candidate.RssiTotal = candidate.Samples = 0;
        const bool held =
            std::ranges::any_of(_slots, [&](const Slot& slot) { return slot.Address == candidate.Address; });
        // A candidate whose address a slot holds is kept however old it is. The keys are gathered
        // first, so that the candidates are not changed while they are walked through.
        if (!held && now - candidate.LastSeen > CandidateForgottenAfter) forgotten.push_back(key);
    }
    for (auto& key : forgotten) _candidates.Remove(key);

    Log(Format("SCAN_START scan={0} ready={1}/2 windowSeconds=10 retrySeconds=5 ", scan, ReadyCount()) +
        "selection=strongest_confirm");
    const bool accepted = BlePlatform::StartDiceScan(
        [scan](const std::string& address, const std::optional<std::string>& name, int rssi) {
            // The plug-in calls on its own threads, so the values are copied and handed to the
            // main thread. By the time they are handled the instance may be gone, the mode off or
            // the scan over, hence the checks there.
            MainThreadQueueMgr::Enqueue([=] {
                if (_instance && IsEnabled() && _instance->_scanActive && _instance->_scanVersion == scan)
                    _instance->OnDiscovered(address, name.value_or(""), rssi);
            });
        },
        [scan](int code, const std::string& error) {
            MainThreadQueueMgr::Enqueue([=] {
                if (_instance && _instance->_scanVersion == scan) _instance->OnScanError(scan, code, error);
            });
        });
    if (accepted) return;
    Log(Format("SCAN_REJECTED scan={0} retrySeconds=5", scan), nullptr, true);
    // The scan was marked active before the request, so the refusal has to undo that. _retryScanAt
    // already lies one pause ahead.
    StopScan();
}

void SpecialDiceMgr::OnScanError(int scan, int code, const std::string& error) {
    Log(Format("SCAN_ERROR scan={0} code={1} reason={2} retrySeconds=5", scan, code, Printable(error)),
        nullptr, true);
    StopScan();
    // The pause runs from the error. The time set by StartScan counts from the start of the scan
    // and may already have passed.
    _retryScanAt = Clock::RealTime() + ScanPause;
}

void SpecialDiceMgr::StopScan() {
    if (_scanActive) {
        Log(Format("SCAN_STOP scan={0} elapsedMs={1:F0} advertisements={2} ", _scanVersion,
                   (Clock::RealTime() - _scanStarted) * 1000, _scanAdvertisements) +
            Format("diceAdvertisements={0} ready={1}/2", _scanDiceAdvertisements, ReadyCount()));
        _scanActive = false;
        ++_scanVersion;
    }
    // Called even when no scan is marked active. BlePlatform ignores it unless the dice own the
    // scanner, so a scan of the board goes on.
    BlePlatform::StopDiceScan();
}

void SpecialDiceMgr::OnDiscovered(const std::string& address, const std::string& name, int rssi) {
    if (!_scanActive || ReadyCount() == 2 || !CanScan() || HasPendingConnection()) return;
    ++_scanAdvertisements;
    const std::string key = SmallLetters(address);
    // A name is needed only the first time. Later advertisements of a known address count without
    // one.
    if (address.empty() || (!IsDiceName(name) && !_candidates.Contains(key))) return;
    ++_scanDiceAdvertisements;

    const double now = Clock::RealTime();
    // Signals outside -127 to -1 would distort the average and are left out. Such advertisements
    // were still counted for the log above.
    if (IsInUse(address) || IsRejected(address, now) || rssi < -127 || rssi > -1) return;
    Candidate* candidate = _candidates.Find(key);
    if (!candidate) {
        if (_candidates.size() >= MostCandidates) return;
        candidate = &_candidates[key];
        candidate->Address = address;
        candidate->Name = Printable(name);
    }
    candidate->RssiTotal += rssi;
    ++candidate->Samples;
    candidate->LastSeen = now;
    // The first usable signal of a scan starts the sampling time, and later ones don't extend it.
    if (_selectAfter < 0) _selectAfter = now + SampleTime;
}

const SpecialDiceMgr::Slot* SpecialDiceMgr::SlotWith(const std::string& address) const {
    const std::string key = SmallLetters(address);
    for (const Slot& slot : _slots)
        if (!slot.Address.empty() && SmallLetters(slot.Address) == key) return &slot;
    return nullptr;
}

bool SpecialDiceMgr::IsInUse(const std::string& address) const {
    const Slot* slot = SlotWith(address);
    // A slot can keep the address of a die it is no longer connected to. That alone does not block
    // the die from being chosen again.
    return slot && slot->Connection;
}

bool SpecialDiceMgr::IsRejected(const std::string& address, double now) const {
    const double* until = _rejectedUntil.Find(SmallLetters(address));
    return until && *until > now;
}

bool SpecialDiceMgr::IsAvailable(const std::string& address) const {
    const double now = Clock::RealTime();
    const Candidate* candidate = _candidates.Find(SmallLetters(address));
    return candidate && now - candidate->LastSeen <= CandidateFreshSeconds && !IsRejected(address, now);
}

void SpecialDiceMgr::SetMessage(const std::string& address, const std::string& message) {
    if (Candidate* candidate = _candidates.Find(SmallLetters(address))) candidate->Message = message;
}

// Both places are filled in one go, so that the dice connect side by side.
bool SpecialDiceMgr::TryConnectStrongest(double now) {
    std::vector<std::pair<Slot*, Candidate>> pairs;
    for (Slot& slot : _slots) {
        // A slot that waits to reconnect is held for its own die.
        if (slot.Connection || slot.Reconnecting) continue;
        const Candidate* best = nullptr;
        for (auto& [key, candidate] : _candidates) {
            // Keeps one die from filling both slots. With averages of -48, -60 and -55 and two
            // free slots, the first gets -48 and the second -55. If only one die qualifies, it is
            // connected alone.
            const bool taken = std::ranges::any_of(
                pairs, [&](auto& pair) { return pair.second.Address == candidate.Address; });
            if (taken || candidate.Samples == 0 || now - candidate.LastSeen > CandidateChosenWithin ||
                !IsAvailable(candidate.Address) || IsInUse(candidate.Address))
                continue;
            if (!best || candidate.Signal() > best->Signal()) best = &candidate;
        }
        // The candidate is copied, so the values logged below are those the choice was based on.
        if (best) pairs.emplace_back(&slot, *best);
    }
    if (pairs.empty()) return false;

    // The scan ends before the first connection is begun, and OnDiscovered then takes no more
    // signals.
    StopScan();
    for (auto& [slot, candidate] : pairs) {
        if (!IsEnabled() || !CanScan()) break;
        slot->Address = candidate.Address;
        slot->Selected = true;
        SetMessage(candidate.Address, "");
        Log(Format("SELECT_STRONGEST averageRssi={0:F1} samples={1} parallelBatch={2}", candidate.Signal(),
                   candidate.Samples, pairs.size()),
            slot);
        Connect(*slot);
    }
    return true;
}

// --- The confirmation

void SpecialDiceMgr::UpdateConfirmationLight(Slot& slot, double now) {
    if (!slot.IsReady() || slot.LightPending || now < slot.LightRetryAt) return;
    // The light shows which dice are chosen until the player continues. Off is sent only to a die
    // whose light is known to be on, whereas on is repeated.
    const bool on = _selectionActive && !_continueRequested;
    if (!on && !slot.LightOn) return;
    slot.LightPending = slot.Session->SetConfirmationLight(
        on, [this, &slot, on, version = slot.Version](bool success, const std::string& reason) {
            // An answer that belongs to another version of the slot is dropped, so it can't change
            // the light state of a later session.
            if (slot.Version == version) OnLightDone(slot, on, success, reason);
        });
}

void SpecialDiceMgr::OnLightDone(Slot& slot, bool on, bool success, const std::string& reason) {
    const Candidate* candidate = _candidates.Find(SmallLetters(slot.Address));
    // Worked out before the state and the message are changed. It keeps the repeated successes of
    // a steady light out of the log, but lets the first success after a failure in.
    const bool news = slot.LightOn != on || (candidate && !candidate->Message.empty());
    slot.LightPending = false;
    // A failure leaves the last known state. A light that could not be switched off still counts
    // as on, so off is sent again after LightRetry and the selection stays unconfirmed.
    if (success) slot.LightOn = on;
    slot.LightRetryAt = Clock::RealTime() + (success ? LightRepeat : LightRetry);
    SetMessage(slot.Address, success ? "" : "Light: " + reason);
    if (!success || news)
        Log(Format("CONFIRM_LIGHT_DONE on={0} success={1} reason={2}", on, success, reason), &slot, !success);
}

void SpecialDiceMgr::BeginSelection() {
    if (!_instance) return;
    // A confirmed pair stays confirmed while one of it is connected again.
    if (_instance->_continueRequested && std::ranges::any_of(_instance->_slots, &Slot::Reconnecting)) return;
    _instance->_selectionActive = true;
    _instance->_continueRequested = false;
}

void SpecialDiceMgr::EndSelection() {
    // The lights are not switched off here. The next updates see that the selection is over and
    // send off to those still on.
    if (_instance) _instance->_selectionActive = false;
}

bool SpecialDiceMgr::CanContinueSelection() {
    // IsReady() stands first, because the rest uses _instance without a check of its own. Both
    // lights must be confirmed as on, with no request under way.
    return IsReady() && _instance->_selectionActive && !_instance->_continueRequested &&
           std::ranges::all_of(_instance->_slots,
                               [](const Slot& slot) { return slot.LightOn && !slot.LightPending; });
}

bool SpecialDiceMgr::ContinueSelection() {
    if (!CanContinueSelection()) return false;
    _instance->_continueRequested = true;
    // Lets the next update send off at once instead of waiting out the repeat time, which can be
    // up to 2 s.
    for (Slot& slot : _instance->_slots) slot.LightRetryAt = 0;
    _instance->Log("SELECTION_CONTINUE requested=true waiting_for_lights_off=true");
    return true;
}

bool SpecialDiceMgr::IsSelectionConfirmed() {
    // The request to continue is not enough: the pair counts as confirmed only when both lights
    // are known to be off.
    return IsReady() && _instance->_continueRequested &&
           std::ranges::none_of(_instance->_slots,
                                [](const Slot& slot) { return slot.LightOn || slot.LightPending; });
}

std::vector<DiscoveredDice> SpecialDiceMgr::GetDiscoveredDice() {
    std::vector<DiscoveredDice> rows;
    if (!_instance) return rows;
    for (auto& [key, candidate] : _instance->_candidates) {
        DiscoveredDice& row = rows.emplace_back();
        row.Address = candidate.Address;
        row.Name = candidate.Name;
        row.Message = candidate.Message;
        // Shows -127 after a new scan has begun, until the die is heard again.
        row.Rssi = engine::RoundToInt(candidate.Signal());
        row.Available = _instance->IsAvailable(candidate.Address);
        const Slot* slot = _instance->SlotWith(candidate.Address);
        if (!slot) continue;
        if (slot->Session && !slot->Session->DeviceName().empty()) row.Name = slot->Session->DeviceName();
        row.Selected = slot->Selected;
        // A die counts as connected only when its session is ready. Before that, a pending
        // connection shows as connecting.
        row.Connected = slot->Selected && slot->IsReady();
        row.Connecting = slot->Selected && slot->HasPendingConnection();
        row.LightPending = slot->LightPending;
        row.LightOn = slot->LightOn;
    }
    std::ranges::sort(rows, [](auto& a, auto& b) {
        // The swapped sides put connected dice first and then the stronger signal. The address, in
        // rising order, settles ties, so equal rows don't change places between calls.
        return std::tie(b.Connected, b.Rssi, a.Address) < std::tie(a.Connected, a.Rssi, b.Address);
    });
    return rows;
}

}  // namespace Zantor
