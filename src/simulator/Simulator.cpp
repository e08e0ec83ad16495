/*
 * Offers the simulated phone to the app through the plug-in's interfaces. Adapter and Connection
 * share the World and pass their calls on to Phone under its lock, after the schedule has caught
 * up with the present. The callbacks that result are made later, without the lock: by a thread in
 * real time, or by Step when a clock was given. Answers meant for the main thread wait for OnFrame
 * in both modes.
 */
#include "simulator/Simulator.h"

#include <algorithm>
#include <chrono>
#include <vector>

#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "simulator/Commands.h"

namespace simulator {
namespace {

// Bounds the wait when nothing is scheduled; a change to the world wakes the thread sooner.
constexpr double LongestSleepSeconds = 0.25;

// The steady clock doesn't jump when the machine's time is set.
std::int64_t MachineNanoseconds() {
    return std::chrono::duration_cast<std::chrono::nanoseconds>(
               std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

// Holds just the link's number. Once the link is gone, sending returns false, the state is
// "DISCONNECTED" and there are no diagnostics. Dropping the object doesn't end the link.
class Connection : public engine::BleConnection {
public:
    Connection(std::shared_ptr<World> world, int link) : world_(std::move(world)), link_(link) {}

    bool queueRequestMessage(const std::string& bytes) override {
        return world_->OnPhone([&](Phone& phone) { return phone.Send(link_, bytes); });
    }
    bool setTransferPriority(bool high) override {
        return world_->OnPhone([&](Phone& phone) { return phone.SetPriority(link_, high); });
    }
    // The app hears of this one a moment later, whereas dispose removes the link at once and
    // silently.
    void disconnect() override {
        world_->OnPhone([&](Phone& phone) { phone.Disconnect(link_); });
    }
    std::string getConnectionState() override {
        return world_->OnPhone([&](Phone& phone) { return phone.State(link_); });
    }
    std::optional<std::string> getTransportDiagnostics() override {
        return world_->OnPhone([&](Phone& phone) { return phone.Diagnostics(link_); });
    }
    void dispose() override {
        world_->OnPhone([&](Phone& phone) { phone.Dispose(link_); });
    }

private:
    std::shared_ptr<World> world_;
    int link_;
};

// Joins the phone when made, in place of any earlier adapter. It keeps its callback to identify
// itself in destroy, which does nothing once another has joined.
class Adapter : public engine::BleAdapter {
public:
    Adapter(std::shared_ptr<World> world, std::shared_ptr<engine::BleAdapterCallback> callback)
        : world_(std::move(world)), callback_(std::move(callback)) {
        world_->OnPhone([&](Phone& phone) { phone.Join(callback_); });
    }

    void startScan() override {
        world_->OnPhone([](Phone& phone) { phone.StartScan(); });
    }
    void stopScan() override {
        world_->OnPhone([](Phone& phone) { phone.StopScan(); });
    }
    std::optional<std::string> getScanDiagnostics() override {
        return world_->OnPhone([](Phone& phone) { return phone.ScanDiagnostics(); });
    }
    std::shared_ptr<engine::BleConnection> connect(
        const std::string& address, std::shared_ptr<engine::BleConnectionCallback> callback) override {
        // 0 comes back when Bluetooth is off, and the app gets null. In real time the first state
        // may be reported before this function returns, as the lock is free again by then.
        int link = world_->OnPhone([&](Phone& phone) { return phone.Connect(address, std::move(callback)); });
        return link ? std::make_shared<Connection>(world_, link) : nullptr;
    }
    std::shared_ptr<engine::BleConnection> connectDice(
        const std::string& address, std::shared_ptr<engine::BleConnectionCallback> callback) override {
        return connect(address, std::move(callback));
    }
    bool isBluetoothEnabled() override {
        return world_->OnPhone([](Phone& phone) { return phone.Enabled(); });
    }
    void requestEnableBluetooth() override {
        world_->OnPhone([](Phone& phone) { phone.AskToEnable(); });
    }
    void destroy() override {
        world_->OnPhone([&](Phone& phone) { phone.Leave(callback_); });
    }

private:
    std::shared_ptr<World> world_;
    std::shared_ptr<engine::BleAdapterCallback> callback_;
};

// The pointers don't own anything, and the list has no lock, so simulators must be made, destroyed
// and run by frames on the same thread.
std::vector<Simulator*>& Living() {
    static std::vector<Simulator*> living;
    return living;
}

}  // namespace

// Members are built in the order of their declaration: the schedule before the table and phone
// that refer to it, and clock_ before start_, which reads it.
World::World(std::shared_ptr<engine::TimeSource> clock, std::uint32_t seed)
    : schedule(seed),
      table(schedule),
      phone(schedule, table),
      clock_(std::move(clock)),
      start_(clock_ ? clock_->Nanoseconds() : MachineNanoseconds()) {}

// Seconds since the world was made: 1,500,000,000 ns give 1.5.
double World::Now() const {
    return static_cast<double>((clock_ ? clock_->Nanoseconds() : MachineNanoseconds()) - start_) / 1e9;
}

Simulator::Simulator(std::shared_ptr<engine::TimeSource> clock, std::uint32_t seed)
    : world_(std::make_shared<World>(clock, seed)), stepped_(clock != nullptr) {
    Living().push_back(this);
    // The frame hook is registered once for the process, however many simulators there are, and
    // finds them through the list.
    [[maybe_unused]] static bool joined = [] {
        engine::Frame::On(engine::Phase::Input, [] {
            // Works on a copy, as a callback may make another simulator and so change the list.
            for (Simulator* simulator : std::vector(Living())) simulator->OnFrame();
        });
        return true;
    }();
    engine::BlePhone::Use(this);
    // Started last, when all that Run uses is in place.
    if (!stepped_) thread_ = std::thread([this] { Run(); });
}

Simulator::~Simulator() {
    // A newer simulator may have taken over, and then it stays.
    if (engine::BlePhone::Current() == this) engine::BlePhone::Use(nullptr);
    std::erase(Living(), this);
    if (!thread_.joinable()) return;
    {
        // Set under the lock, so that Run can't miss the wake-up between its check of the flag and
        // its wait.
        std::lock_guard lock(world_->mutex);
        stopping_ = true;
    }
    world_->changed.notify_one();
    // Waits for callbacks that are being made, so the destructor must not run inside one on that
    // thread.
    thread_.join();
}

// Callbacks may call the plug-in again, so they are made without the lock.
void Simulator::MakeCallbacks(std::unique_lock<std::mutex>& lock) {
    while (!world_->phone.callbacks.empty() && !stopping_) {
        // Taking the whole queue leaves an empty one for new callbacks, which can't disturb the
        // loop below.
        auto callbacks = std::exchange(world_->phone.callbacks, {});
        lock.unlock();
        for (auto& callback : callbacks) engine::Guarded("Bluetooth callback", callback);
        lock.lock();
    }
}

void Simulator::Run() {
    std::unique_lock lock(world_->mutex);
    while (!stopping_) {
        double now = world_->Now();
        world_->schedule.AdvanceTo(now);
        if (!world_->phone.callbacks.empty()) {
            MakeCallbacks(lock);
            // Callbacks take time, so the present is read again before a sleep is worked out.
            continue;
        }
        // With the next action due in 0.008 seconds it sleeps that long, with none for 0.25. What
        // was due has been done, so the result isn't negative.
        double sleep = world_->schedule.NextBefore(now + LongestSleepSeconds) - now;
        // Gives up the lock while it waits. Waking early does no harm, since the loop works
        // everything out again.
        world_->changed.wait_for(lock, std::chrono::duration<double>(sleep));
    }
}

// Callbacks run on the caller's thread, including those that they queue themselves.
void Simulator::Step() {
    std::unique_lock lock(world_->mutex);
    world_->schedule.AdvanceTo(world_->Now());
    MakeCallbacks(lock);
}

void Simulator::OnFrame() {
    if (stepped_) Step();
    std::unique_lock lock(world_->mutex);
    // Takes one batch: answers queued while it runs wait for the next frame.
    auto callbacks = std::exchange(world_->phone.mainCallbacks, {});
    lock.unlock();
    for (auto& callback : callbacks) engine::Guarded("answer of the phone", callback);
}

std::string Simulator::Do(const std::string& command) {
    return world_->With([&](World& world) { return RunCommand(world, command); });
}

// The lock is held for the whole script, so no other thread acts in between.
std::string Simulator::Play(const std::string& script) {
    return world_->With([&](World& world) { return PlayScript(world, script); });
}

// The adapter shares the world and may outlive the simulator, but then nobody makes its callbacks.
std::shared_ptr<engine::BleAdapter> Simulator::MakeAdapter(
    std::shared_ptr<engine::BleAdapterCallback> callback) {
    return std::make_shared<Adapter>(world_, std::move(callback));
}

// The phone has one setting for all permissions, so the name makes no difference.
bool Simulator::HasPermission(const std::string&) {
    return world_->With([](World& world) { return world.phone.permission == Phone::Permission::Granted; });
}

// Returns at once; the answers come in a later frame, after the player's second of thought.
void Simulator::RequestPermissions(const std::vector<std::string>& permissions,
                                   PermissionCallbacks callbacks) {
    world_->With([&](World& world) { world.phone.RequestPermissions(permissions, std::move(callbacks)); });
}

bool Simulator::IsBluetoothEnabled() {
    return world_->With([](World& world) { return world.phone.Enabled(); });
}

void Simulator::AskToEnableBluetooth() {
    world_->With([](World& world) { world.phone.AskToEnable(); });
}

}  // namespace simulator
