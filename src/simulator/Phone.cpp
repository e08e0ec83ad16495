/*
 * Plays the phone's Bluetooth by putting delayed actions on the schedule and queueing what the app
 * is to hear. A message goes from Send to the device's Receive, and the device replies through the
 * handlers that Open gave it. Links and scans go by numbers, so that an action which comes due
 * late can look up whether its link or scan still exists. There is no lock in here: callers must
 * hold the one that guards the whole simulated world.
 */
#include "simulator/Phone.h"

#include <cstdlib>

#include "engine/core/Format.h"
#include "engine/scene/Frame.h"

namespace simulator {
namespace {

constexpr char BoardName[] = "dvzn-7F0E", OtherBoardAddress[] = "C4:7F:0E:93:B8:42";

// The numbers are those of Android's BluetoothAdapter states.
constexpr int AdapterOff = 10, AdapterTurningOn = 11, AdapterOn = 12, AdapterTurningOff = 13;

constexpr double AdvertiseSeconds = 0.25;
// A connection is up after 0.25 + 0.3 = 0.55 seconds; one to an unreachable device is lost after
// 0.25 + 2 = 2.25.
constexpr double LinkSeconds = 0.25, ServicesSeconds = 0.3, GiveUpSeconds = 2;
constexpr double AirSeconds = 0.008;  // one message, either way
constexpr double PlayerAnswersSeconds = 1;

}  // namespace

// The hook holds this object's address, so the phone must stay where it is in memory.
Phone::Phone(Schedule& schedule, Table& table) : schedule_(schedule), table_(table) {
    table_.board.onRestart = [this] { CutLinks(); };
}

// Callers that get null for a link's address take the device to be the board.
SmartDie* Phone::DieAt(const std::string& address) {
    for (SmartDie& die : table_.smartDice)
        if (die.Address() == address) return &die;
    return nullptr;
}

Phone::Link* Phone::Find(int link) {
    auto found = links_.find(link);
    return found == links_.end() ? nullptr : &found->second;
}

// The callback keeps the adapter of this moment, so news already queued still reaches it after
// Leave. Without an adapter the news is dropped.
void Phone::TellAdapter(std::function<void(engine::BleAdapterCallback&)> news) {
    if (adapter_) callbacks.push_back([adapter = adapter_, news = std::move(news)] { news(*adapter); });
}

// An adapter that another has replaced changes nothing here. The scan is stopped first, while its
// last result can still be addressed. Links stay up.
void Phone::Leave(const std::shared_ptr<engine::BleAdapterCallback>& callback) {
    if (adapter_ != callback) return;
    StopScan();
    adapter_ = nullptr;
}

// Scanning

void Phone::StartScan() {
    // Each scan gets a new number: from -1 the first becomes 2, stopping makes it -2, and the next
    // is 3. Rounds still scheduled for an older scan see a different number and end, so a restart
    // doesn't double the results.
    scan_ = std::abs(scan_) + 1;
    results_ = 0;
    if (enabled_)
        Advertise(scan_);
    else
        FailScan(2, "Bluetooth is off");
}

void Phone::StopScan() {
    if (scan_ < 0) return;
    scan_ = -scan_;
    // One result is always on its way already.
    TellAdapter([at = boardAddress_](auto& adapter) { adapter.onScanResult(at, BoardName, -60); });
}

// One round of results, which then schedules the next. It goes on until the scan's number changes
// or Bluetooth is off.
void Phone::Advertise(int scan) {
    schedule_.After(AdvertiseSeconds, [this, scan] {
        if (scan != scan_ || !enabled_) return;
        auto hear = [&](const std::string& address, std::optional<std::string> name, int rssi) {
            ++results_;
            // Takes 0 to 6 off, so the board is heard at -48 down to -54.
            rssi -= schedule_.Random(7);
            TellAdapter([=](auto& adapter) { adapter.onScanResult(address, name, rssi); });
        };
        if (IsReachable(boardAddress_)) hear(boardAddress_, BoardName, -48);
        for (SmartDie& die : table_.smartDice)
            if (IsReachable(die.Address())) hear(die.Address(), die.Name(), -52);
        hear("7A:02:19:C3:5D:E8", {}, -81);  // somebody's headphones
        Advertise(scan);
    });
}

std::string Phone::ScanDiagnostics() const {
    return engine::Format("scanning={0}, results={1}", scan_ > 0, results_);
}

void Phone::FailScan(int code, const std::string& message) {
    // Negated only while a scan runs; otherwise a second failure would turn the number positive
    // and so start a scan.
    if (scan_ > 0) scan_ = -scan_;
    TellAdapter([=](auto& adapter) { adapter.onScanError(code, message); });
}

// Links

// A device that is connected, switched off or restarting answers nobody.
bool Phone::IsReachable(const std::string& address) const {
    // A link that is still connecting doesn't count, or it would block itself. Of two links to one
    // device, the first to reach its services wins and the other gives up.
    for (auto& [number, link] : links_)
        if (link.address == address && (link.state == "CONNECTED" || link.state == "DISCOVER_SERVICES"))
            return false;
    if (address == boardAddress_) return !table_.board.IsRestarting() && !table_.board.faults.unreachable;
    for (const SmartDie& die : table_.smartDice)
        if (die.Address() == address) return !die.faults.unreachable;
    // Unknown addresses end here, such as the old board's after ExchangeBoard.
    return false;
}

int Phone::Connect(const std::string& address, std::shared_ptr<engine::BleConnectionCallback> callback) {
    if (!enabled_) return 0;
    // Numbers start at 1, as 0 means not started, and aren't used again, so late actions can't hit
    // another link.
    int link = ++lastLink_;
    links_[link] = {address, std::move(callback)};
    Tell(link, "CONNECTING");
    schedule_.After(LinkSeconds, [this, link] {
        Link* opening = Find(link);
        if (!opening || opening->state != "CONNECTING") return;
        if (!IsReachable(opening->address)) {
            // Until then the app still sees "CONNECTING".
            schedule_.After(GiveUpSeconds, [this, link] { Lose(link); });
            return;
        }
        Tell(link, "DISCOVER_SERVICES");
        schedule_.After(ServicesSeconds, [this, link] {
            Link* found = Find(link);
            if (found && found->state == "DISCOVER_SERVICES") Open(link);
        });
    });
    return link;
}

void Phone::Open(int link) {
    // Responses count towards the answering time, measured from the link's latest Send. A request
    // sent at 1.000 reaches the device at 1.008; if that replies at once, the answer arrives at
    // 1.016 and adds 0.016.
    auto responses = [this, link](std::string bytes) {
        schedule_.After(AirSeconds, [this, link, bytes = std::move(bytes)] {
            Link* to = Find(link);
            // Checked on arrival: what is in the air when the link goes is lost.
            if (!to || to->state != "CONNECTED") return;
            ++to->received;
            traffic.answering += schedule_.Now() - to->askedAt;
            callbacks.push_back([callback = to->callback, bytes] { callback->onResponseReceived(bytes); });
        });
    };
    // Notifications answer no request, so they leave the answering time alone.
    auto notifications = [this, link](std::string bytes) {
        schedule_.After(AirSeconds, [this, link, bytes = std::move(bytes)] {
            Link* to = Find(link);
            if (!to || to->state != "CONNECTED") return;
            ++to->received;
            callbacks.push_back(
                [callback = to->callback, bytes] { callback->onNotificationReceived(bytes); });
        });
    };
    auto listen = [&](auto& device) {
        device.sendResponse = responses;
        device.sendNotification = notifications;
    };
    // Tells Dispose that the device holds this link's handlers. Without it, disposing of a link
    // that never opened would silence a device connected through another one.
    links_[link].open = true;
    if (SmartDie* die = DieAt(links_[link].address))
        listen(*die);
    else
        listen(table_.board);
    Tell(link, "CONNECTED");
}

// The state changes at once, the app hears of it later. The link must exist, since the lookup
// would otherwise create an empty one without a callback.
void Phone::Tell(int link, const std::string& state) {
    Link& to = links_[link];
    to.state = state;
    callbacks.push_back([callback = to.callback, state] { callback->onConnectionStateChanged(state); });
}

void Phone::Lose(int link) {
    if (!Find(link)) return;
    // Told before the entry is erased, because the callback is taken from it.
    Tell(link, "DISCONNECTED");
    Dispose(link);
}

// What is connected no more has no entry; its device stops sending.
void Phone::Dispose(int link) {
    Link* gone = Find(link);
    if (!gone) return;
    if (gone->open) {
        auto hush = [](auto& device) { device.sendResponse = device.sendNotification = nullptr; };
        if (SmartDie* die = DieAt(gone->address)) {
            hush(*die);
            die->Forget();
        } else {
            hush(table_.board);
        }
    }
    links_.erase(link);
}

// True means that the message was taken, not that it arrives: if the link goes within the next 8
// ms, it is lost without a word.
bool Phone::Send(int link, const std::string& bytes) {
    Link* from = Find(link);
    if (!from || from->state != "CONNECTED") return false;
    ++from->sent;
    from->askedAt = schedule_.Now();
    traffic.bytes += bytes.size();
    schedule_.After(AirSeconds, [this, link, bytes] {
        Link* still = Find(link);
        if (!still || still->state != "CONNECTED") return;
        if (SmartDie* die = DieAt(still->address))
            die->Receive(bytes);
        else
            table_.board.Receive(bytes);
    });
    return true;
}

bool Phone::SetPriority(int link, bool high) {
    Link* found = Find(link);
    if (!found || found->state != "CONNECTED") return false;
    // Shown in the diagnostics; the timing stays the same.
    found->high = high;
    return true;
}

// Takes as long as a message, and the schedule keeps the order of equal times, so messages sent
// before it still arrive.
void Phone::Disconnect(int link) {
    schedule_.After(AirSeconds, [this, link] { Lose(link); });
}

std::string Phone::State(int link) const {
    auto found = links_.find(link);
    return found == links_.end() ? "DISCONNECTED" : found->second.state;
}

std::optional<std::string> Phone::Diagnostics(int link) const {
    auto found = links_.find(link);
    if (found == links_.end()) return {};
    return engine::Format("nativeMetrics=simulated, priority={0}, sent={1}, received={2}",
                          found->second.high ? "high" : "normal", found->second.sent, found->second.received);
}

void Phone::CutLinks(std::optional<int> die) {
    std::string address = die ? table_.smartDice[static_cast<std::size_t>(*die)].Address() : boardAddress_;
    // Collected first, since Lose erases from the map that the loop walks through.
    std::vector<int> cut;
    for (auto& [number, link] : links_)
        if (link.address == address) cut.push_back(number);
    for (int link : cut) Lose(link);
}

void Phone::ExchangeBoard() {
    // Has to come before the new address, by which CutLinks would no longer find the old board's
    // links.
    CutLinks();
    boardAddress_ = OtherBoardAddress;
    table_.dieHardwareIds = {55, 68};
}

// The phone itself

void Phone::SetEnabled(bool on) {
    if (enabled_ == on) return;
    enabled_ = on;
    if (!on) {
        // Ends the scan without the late result that StopScan gives.
        if (scan_ > 0) scan_ = -scan_;
        std::vector<int> all;
        for (auto& [number, link] : links_) all.push_back(number);
        for (int link : all) Lose(link);
    }
    // Both states are queued together, 11 and 12 or 13 and 10, after the news of lost links.
    // Enabled() gives the final value before the app hears either.
    for (int state : {on ? AdapterTurningOn : AdapterTurningOff, on ? AdapterOn : AdapterOff})
        TellAdapter([state](auto& adapter) { adapter.onStateChanged(state); });
}

void Phone::AskToEnable() {
    schedule_.After(PlayerAnswersSeconds, [this] { SetEnabled(true); });
}

void Phone::RequestPermissions(const std::vector<std::string>& permissions,
                               engine::BlePhone::PermissionCallbacks answers) {
    schedule_.After(PlayerAnswersSeconds, [this, permissions, answers = std::move(answers)] {
        // Looked at when the player answers, not when the app asks, so a change within that second
        // counts. The answer stays for later requests.
        if (permission == Permission::Asks) permission = Permission::Granted;
        auto& answer = permission == Permission::Granted  ? answers.granted
                       : permission == Permission::Denied ? answers.denied
                                                          : answers.deniedAndDontAskAgain;
        // One decision holds for all the names, but each gets its own call.
        for (auto& name : permissions)
            if (answer) mainCallbacks.push_back([answer, name] { answer(name); });
    });
}

void Phone::OpenInstallSettings() {
    constexpr double VisitSeconds = 2;
    const auto tell = [this](bool away) {
        mainCallbacks.push_back([away] {
            engine::Frame::TellFocus(!away);
            engine::Frame::TellPause(away);
        });
    };
    tell(true);
    schedule_.After(VisitSeconds, [this, tell] {
        // Granted before the return is queued, so an app that checks on resuming finds it.
        if (installPermission == Permission::Asks) installPermission = Permission::Granted;
        tell(false);
    });
}

}  // namespace simulator
