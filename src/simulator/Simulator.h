// A phone with the plug-in, and the table it talks to: what the app gets in place of real devices.
//
// Without a clock the callbacks come from a thread of their own, in real time. With one they come in step: at
// the start of each frame, or whenever Step is called; the same seed and the same hands then give the same
// game.
#pragma once
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "engine/core/Clock.h"
#include "engine/platform/BlePlugin.h"
#include "simulator/Phone.h"

namespace simulator {

// Everything simulated, under one lock. The plug-in's objects keep it alive.
class World {
public:
    World(std::shared_ptr<engine::TimeSource> clock, std::uint32_t seed);

    double Now() const;

    // Does something at the present moment, from any thread.
    template <class Action>
    auto With(Action action) {
        std::lock_guard lock(mutex);
        schedule.AdvanceTo(Now());
        changed.notify_one();
        return action(*this);
    }
    template <class Action>
    auto OnPhone(Action action) {
        return With([&](World& world) { return action(world.phone); });
    }

    std::mutex mutex;
    std::condition_variable changed;
    Schedule schedule;
    Table table;
    Phone phone;

private:
    std::shared_ptr<engine::TimeSource> clock_;
    std::int64_t start_;
};

class Simulator : public engine::BlePhone {
public:
    explicit Simulator(std::shared_ptr<engine::TimeSource> clock = nullptr, std::uint32_t seed = 1);
    ~Simulator() override;  // no callback comes after it

    // The hands on the table, from any thread: With([](Table& table) { table.Throw(3, 5); })
    template <class Action>
    auto With(Action action) {
        return world_->With([&](World& world) { return action(world.table); });
    }
    template <class Action>
    auto OnPhone(Action action) {
        return world_->OnPhone(action);
    }
    TableView View() {
        return With([](Table& table) { return table.View(); });
    }

    // One line of the table's language (see Commands.h); what it has to complain about, or nothing.
    std::string Do(const std::string& command);
    std::string Play(const std::string& script);  // likewise, a line for each that is wrong

    void Step();

    std::shared_ptr<engine::BleAdapter> MakeAdapter(
        std::shared_ptr<engine::BleAdapterCallback> callback) override;
    int ApiLevel() override { return 33; }
    bool HasPermission(const std::string& permission) override;
    void RequestPermissions(const std::vector<std::string>& permissions,
                            PermissionCallbacks callbacks) override;
    bool HasBluetooth() override { return true; }
    bool IsBluetoothEnabled() override;
    void AskToEnableBluetooth() override;

private:
    void Run();
    void MakeCallbacks(std::unique_lock<std::mutex>& lock);
    void OnFrame();

    std::shared_ptr<World> world_;
    bool stepped_;
    bool stopping_ = false;
    std::thread thread_;
};

}  // namespace simulator
