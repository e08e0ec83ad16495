// What saving a four-player game costs the main thread: the text alone, with its way into a file, and with
// the wait until the storage device has it, which is what the game does.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotMgr.h"

namespace {

using namespace Zantor;

GameSaveMgr& Game() {
    static GameSaveMgr& saves = [&]() -> GameSaveMgr& {
        engine::Log::SetConsole(false);
        ConfigMgr::Instance()->Load();
        while (!ConfigMgr::Instance()->IsAllConfigLoaded()) engine::Frame::Run();
        auto& game = *GameSaveMgr::Instance();
        game.gameSave = std::make_shared<GameSave>();
        auto& control = *GameControlMgr::Instance();
        control.PlotMgr().ResetPlotData();
        game.gameSave->gameControlData->robotCount = 4;
        control.PlayerMgr().FillEmptySeatsWithBots();
        return game;
    }();
    return saves;
}

// Beside the build, so that it is a real disk.
std::string Folder() {
    return (std::filesystem::current_path() / "build" / "bench_save").string();
}

void Text(benchmark::State& state) {
    auto& save = *Game().gameSave;
    std::size_t size = 0;
    for (auto _ : state) size = engine::WriteJson(save).size();
    state.counters["bytes"] = static_cast<double>(size);
}

void WithoutSync(benchmark::State& state) {
    auto& save = *Game().gameSave;
    const std::string path = engine::JoinPath(Folder(), "unsynced.json");
    for (auto _ : state) {
        engine::Files::Write(path, engine::WriteJson(save));
        std::filesystem::rename(path, path + ".new");
    }
}

void WithSync(benchmark::State& state) {
    engine::Device::Settings().filesFolder = Folder();
    for (auto _ : state) Game().SaveGameData();
    std::filesystem::remove_all(Folder());
}

BENCHMARK(Text);
BENCHMARK(WithoutSync);
BENCHMARK(WithSync)->UseRealTime();

}  // namespace

BENCHMARK_MAIN();
