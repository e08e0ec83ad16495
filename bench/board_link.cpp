// How fast the board is heard. The result of a throw should be in the game in the frame in which the last
// report of the second die arrives: "frames later" stays at 0. A thousand reports at once are spread over
// frames, of which the longest should stay far below the 16.6 ms of one picture.
#include <benchmark/benchmark.h>

#include <chrono>

#include "devices/BleConnectMgr.h"
#include "diagnostics/QuickStart.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "simulator/Simulator.h"

namespace {

using namespace engine;
using namespace Zantor;

constexpr double FrameSeconds = 1.0 / 60;

double Real() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Steps from frame to frame, and runs on by itself within each.
class FrameTime : public SteppedTime {
public:
    std::int64_t Nanoseconds() override {
        return SteppedTime::Nanoseconds() + static_cast<std::int64_t>((Real() - start_) * 1e9);
    }

private:
    double start_ = Real();
};

class Game {
public:
    Game() {
        Log::SetConsole(false);
        Device::Settings().filesFolder = Files::MemoryFolder;
        Clock::Use(time_);
        ConfigMgr::Instance()->Load();
        RunUntil([] { return ConfigMgr::Instance()->IsAllConfigLoaded(); });
        GameSaveMgr::Instance()->LoadGameData();
        table = std::make_unique<simulator::Simulator>(time_);
        BleConnectMgr::Instance()->InitConnectBle();
        RunUntil([] { return BleConnectMgr::Instance()->IsConnected(); });
    }
    void Start() {
        GameControlMgr::Instance()->ReturnToGameSelection();
        QuickStart(2, 0, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
        RunUntil([this] { return State() == PlayGameProcedure::WaitUsePropOrThrowDice; });
        for (int i = 0; i < 180; ++i) RunFrame();  // the introduction of the first turn
    }

    // Gives the frame's own seconds.
    double RunFrame() {
        time_->Advance(FrameSeconds);
        const double start = Real();
        Frame::Run();
        return Real() - start;
    }
    void RunUntil(const std::function<bool()>& condition) {
        while (!condition()) RunFrame();
    }
    PlayGameProcedure State() const { return GameControlMgr::Instance()->GetCurrentState(); }

    std::unique_ptr<simulator::Simulator> table;

private:
    std::shared_ptr<FrameTime> time_ = std::make_shared<FrameTime>();
};

Game& TheGame() {
    static auto* game = new Game;
    return *game;
}

void ResultOfAThrow(benchmark::State& state) {
    Game& game = TheGame();
    std::uint64_t heard = 0, later = 0;
    const int listener =
        BleConnectMgr::Instance()->onNotificationReceived.Add([&](auto&) { heard = Clock::Frame(); });
    for (auto _ : state) {
        game.Start();
        game.table->Do("throw 3 5");
        double frame = 0;
        while (GameControlMgr::Instance()->CurPlayerData()->dice2 != 5) frame = game.RunFrame();
        later += Clock::Frame() - heard;
        state.SetIterationTime(frame);
    }
    BleConnectMgr::Instance()->onNotificationReceived.Remove(listener);
    state.counters["frames later"] =
        benchmark::Counter(static_cast<double>(later), benchmark::Counter::kAvgIterations);
}

void ThousandReports(benchmark::State& state) {
    Game& game = TheGame();
    game.Start();
    for (auto _ : state) {
        game.table->With([](simulator::Table& table) {
            for (int i = 0; i < 1000; ++i) {
                Protocol::Notification notification;
                notification.set_cmd(Protocol::Notification::PIECE_REPORT);
                auto& piece = *notification.mutable_piece_report();
                piece.set_id(static_cast<std::uint32_t>(i % 2));
                piece.set_status(static_cast<std::uint32_t>(i / 2 % 2));
                table.board.Notify(notification);
            }
        });
        double longest = 0;
        for (int i = 0; i < 30; ++i) longest = std::max(longest, game.RunFrame());
        state.SetIterationTime(longest);
    }
}

BENCHMARK(ResultOfAThrow)->UseManualTime()->Iterations(100)->Unit(benchmark::kMicrosecond);
BENCHMARK(ThousandReports)->UseManualTime()->Iterations(100)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
