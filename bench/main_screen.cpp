// The main screen in the middle of a match of four, without its drawing: the four figures breathe, a card is
// chosen, the idle dice bob. At 60 Hz a frame should take no more than a tenth of its time, 1670 us, and
// nothing is laid out as long as nothing changes.
#include <benchmark/benchmark.h>

#include "diagnostics/PanelSamples.h"
#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/LayoutGroup.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "ui/panels/ThinPanel.h"

namespace {

using namespace Zantor;

std::shared_ptr<engine::SteppedTime> time;

void Step() {
    time->Advance(1.0 / 60);
    engine::Frame::Run();
    engine::Canvas::UpdateNow();
}

void MainScreen(benchmark::State& state) {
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
    const PanelSample sample;
    sample.StartGame();
    GuideUtil::SetGuideEnabled(false);
    sample.Player()->cards = {{1, 1}, {6, 1}, {16, 1}, {25, 1}};
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    GameUIMgr::Instance()->ShowPanel("UIMainUI");
    for (int frame = 0; frame < 300; ++frame) Step();  // the banner has gone

    const int before = engine::Layout::Rebuilds();
    for (auto _ : state) Step();
    state.counters["layouts"] = engine::Layout::Rebuilds() - before;
    state.counters["vertices"] =
        static_cast<double>(engine::DrawList::Of(engine::Scene::App()).Result().positions.size());
}
BENCHMARK(MainScreen)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
