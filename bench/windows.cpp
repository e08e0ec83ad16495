// The first 40 seconds of a match of four bots, as ./run shows them: 60 pictures a second in both windows,
// the app's and the table's. "cores" is how many processors that keeps busy, drawing included where there is
// no graphics card, and "MB" the memory that is left taken. Both windows on one full HD screen should need no
// more than 1.2, two windows of that size 2.5.
//
// Without a display nothing is brought to the screen; xvfb-run gives one.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <ctime>
#include <fstream>

#include "diagnostics/QuickStart.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameLauncher.h"
#include "simulator/Simulator.h"
#include "simulator/window/TableWindow.h"

namespace {

using namespace Zantor;

constexpr double Seconds = 40, Frame = 1.0 / 60;

double MegabytesTaken() {
    std::ifstream file("/proc/self/statm");
    double all = 0, resident = 0;
    file >> all >> resident;
    return resident * 4096 / (1 << 20);
}

void TwoWindows(benchmark::State& state) {
    const int width = static_cast<int>(state.range(0)), height = width * 9 / 16;
    const auto kind =
        std::getenv("DISPLAY") ? engine::Window::Kind::Visible : engine::Window::Kind::Offscreen;
    engine::Scene::App().DestroyEverything();
    engine::Scene::FreeDestroyed();
    engine::Reset::Run();
    auto time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Random::Seed(1);
    engine::Log::SetConsole(false);
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;

    simulator::Simulator simulator(time);
    engine::Window app(engine::Scene::App(), "app", width, height, kind);
    engine::Scene::App().Create("GameLauncher").Add<GameLauncher>();
    auto step = [&] {
        time->Advance(Frame);
        engine::Frame::Run();
    };
    while (!GameUIMgr::Instance()->IsActive("UISelectGame")) step();
    simulator::TableWindow table(simulator, false, kind);
    table.GetWindow().SetSize(width, height);
    for (const char* panel : {"UISelectGame", "UIBindDice"}) GameUIMgr::Instance()->ClosePanel(panel);
    QuickStart(0, 4, {});

    const std::clock_t before = std::clock();
    for (auto _ : state)
        for (int frame = 0; frame < Seconds / Frame; ++frame) {
            step();
            if (kind == engine::Window::Kind::Visible) continue;
            engine::Canvas::UpdateNow();
            app.Draw();
            table.GetWindow().Draw();
        }
    state.counters["cores"] = static_cast<double>(std::clock() - before) / CLOCKS_PER_SEC / Seconds;
    state.counters["MB"] = MegabytesTaken();
}
BENCHMARK(TwoWindows)->ArgName("width")->Arg(960)->Arg(1920)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace

BENCHMARK_MAIN();
