// The main screen in the middle of a match of four: the four figures breathe, a card is chosen, the idle dice
// bob, and the weather moves, which differs from square to square. Nothing is laid out as long as nothing
// changes.
//
// MainScreen is a frame without its drawing. At 60 Hz it should take no more than a tenth of its time, 1670
// us. DrawnMainScreen also fills the pixels of a window half as wide as a usual screen, and counts the time
// of all processors: without a graphics card these do the drawing. Two processors have 33 ms for it and for
// the table.
#include <benchmark/benchmark.h>
#include <GLES3/gl3.h>

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "samples/PanelSamples.h"
#include "thin_panels/ThinPanel.h"

namespace {

using namespace Zantor;

std::shared_ptr<engine::SteppedTime> time;

void Step() {
    time->Advance(1.0 / 60);
    engine::Frame::Run();
    engine::Canvas::UpdateNow();
}

// The arguments: a square, and 1 for its picture by night.
void ShowMainScreen(const benchmark::State& state) {
    engine::Scene::App().DestroyEverything();
    engine::Scene::FreeDestroyed();
    engine::Reset::Run();
    time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Log::SetConsole(false);
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
    ThinPanel::StandInForAll(false);
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded()) Step();
    GameSaveMgr::Instance()->LoadGameData();
    GameUtil::SetAlternatePlotBackground(state.range(1) == 1);
    const PanelSample sample;
    sample.StartGame();
    sample.Player()->curPos = static_cast<int>(state.range(0));
    GuideUtil::SetGuideEnabled(false);
    sample.Player()->cards = {{1, 1}, {6, 1}, {16, 1}, {25, 1}};
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    GameUIMgr::Instance()->ShowPanel("UIMainUI");
    for (int frame = 0; frame < 300; ++frame) Step();  // the banner has gone
}

void MainScreen(benchmark::State& state) {
    ShowMainScreen(state);
    const int before = engine::Layout::Rebuilds();
    for (auto _ : state) Step();
    state.counters["layouts"] = engine::Layout::Rebuilds() - before;
    state.counters["vertices"] =
        static_cast<double>(engine::DrawList::Of(engine::Scene::App()).Result().positions.size());
}

void DrawnMainScreen(benchmark::State& state) {
    engine::Window window(engine::Scene::App(), "bench", 960, 540, engine::Window::Kind::Offscreen);
    ShowMainScreen(state);
    window.Draw();
    for (auto _ : state) {
        Step();
        window.Draw();
        glFinish();
    }
    state.counters["pixels"] = static_cast<double>(window.PixelsDrawn());
}

// Little weather, harbour, snow, rain, and a storm.
void Squares(benchmark::internal::Benchmark* benchmark) {
    benchmark->ArgNames({"square", "night"})
        ->Args({5, 0})
        ->Args({2, 0})
        ->Args({30, 0})
        ->Args({12, 1})
        ->Args({19, 1});
}
BENCHMARK(MainScreen)->Apply(Squares)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawnMainScreen)->Apply(Squares)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
