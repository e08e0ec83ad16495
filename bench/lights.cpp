// The board's lights. A frame in which nothing changes sends nothing and costs next to nothing; a whole board
// of changed colours goes out in as few requests as their size allows: 11 for all squares and properties.
#include <benchmark/benchmark.h>

#include "board_link/MessageProcessor.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "led/sequences/LedSequenceRunner.h"

namespace {

using namespace Zantor;

class CountingProcessor : public MessageProcessor {
public:
    int sent = 0;

protected:
    bool Transmit(const std::string&) override {
        ++sent;
        return true;
    }
};
ZANTOR_CLASS(CountingProcessor, "CountingProcessor");

CountingProcessor& Board() {
    static const bool begun = [] {
        static const auto time = std::make_shared<engine::SteppedTime>();
        engine::Clock::Use(time);
        engine::Log::SetConsole(false);
        engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
        ConfigMgr::Instance()->Load();
        while (!ConfigMgr::Instance()->IsAllConfigLoaded()) {
            time->Advance(0.1);
            engine::Frame::Run();
        }
        GameSaveMgr::Instance()->LoadGameData();
        MessageProcessor::Instance<CountingProcessor>();  // before the game asks for it
        GameControlMgr::Instance()->NewGame();
        return true;
    }();
    (void)begun;
    return static_cast<CountingProcessor&>(*MessageProcessor::Instance());
}

void FrameWithoutChange(benchmark::State& state) {
    auto& board = Board();
    LedSequenceRunner::RefreshAmbientPositionLights();
    board.sent = 0;
    for (auto _ : state) LedSequenceRunner::RefreshAmbientPositionLights();
    state.counters["requests"] = board.sent;
}
BENCHMARK(FrameWithoutChange);

void WholeBoardChanges(benchmark::State& state) {
    auto& board = Board();
    auto& plots = GameControlMgr::Instance()->PlotMgr();
    board.sent = 0;
    int owner = 0;
    for (auto _ : state) {
        owner = owner % 4 + 1;
        for (const auto& plot : plots.PlotDatas()) plot->owner = owner;
        LedSequenceRunner::RestoreEventBoardStateTogether();
    }
    state.counters["requests"] = benchmark::Counter(board.sent, benchmark::Counter::kAvgIterations);
}
BENCHMARK(WholeBoardChanges)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
