// Whole matches of four without a window, in frames of 0.1 s, on a file system in memory. Every long test of
// the game, and the tuning of the bots, lives on this. Once with thin panels and once with the real ones,
// which take longer for a turn, but must not for a frame.
//
// Logged is a minute of such a match at 60 Hz, drawn into a window half as wide as a usual screen, while
// something writes so many lines into the log in each frame. They may slow the game a little, and "log MB",
// the most that the log viewer counts, stays below its limit of 20.
#include <benchmark/benchmark.h>
#include <GLES3/gl3.h>
#include <malloc.h>

#include "diagnostics/Reporter.h"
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
#include "foundation/config/ConfigMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "thin_panels/ThinPanel.h"

namespace {

using namespace Zantor;

std::shared_ptr<engine::SteppedTime> time;
int frames = 0;
double frameSeconds = 0.1;
std::function<void()> afterFrame;

void Step() {
    ++frames;
    time->Advance(frameSeconds);
    engine::Frame::Run();
    if (afterFrame) afterFrame();
}

void Begin(GameControlMgr& control) {
    control.NewGame();
    control.GameControlData()->robotCount = 0;
    control.SwitchMainProcedure(GameMainProcedure::BindPiece);
    while (control.BindPieceProcedure() != BindPieceProcedure::WaitPiecePlacedCharge) Step();
    for (int piece = 0; piece < 4; ++piece) {
        MessageCenterMgr::Instance()->OnPiecePlacedCharge(0, piece, 60);
        MessageCenterMgr::Instance()->OnPieceChargeDone(piece);
    }
    control.SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
    control.PlayerMgr().GiveDefaultCards();
    control.SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
}

// Until the next seat's turn begins.
void PlayTurn(GameControlMgr& control) {
    const auto seat = control.CurPlayerData();
    while (control.MainProcedure() == GameMainProcedure::PlayGame && control.CurPlayerData() == seat) {
        const auto state = control.GetCurrentState();
        if (state == PlayGameProcedure::WaitUsePropOrThrowDice) {
            const int dice1 = engine::Random::Range(1, 7), dice2 = engine::Random::Range(1, 7);
            control.MainProcedureDiceResult(dice1, dice2);
        } else if (state == PlayGameProcedure::WaitMovePiece) {
            control.CurMovementService()->PutdownPiece();
        }
        // The prison waits for dice, and there are none.
        if (auto ui = GameUIMgr::Instance(); ui->IsActive("UIPrison")) ui->ClosePanel("UIPrison");
        // A panel that asks hears yes, which is on the left, one that offers a choice in the middle.
        const int pause = static_cast<int>(0.5 / frameSeconds);
        if (frames % pause == 0) MessageCenterMgr::Instance()->OnClickButton(1 + frames / pause % 2);
        Step();
    }
}

GameControlMgr& Prepare(bool thinPanels) {
    engine::Scene::App().DestroyEverything();
    engine::Scene::FreeDestroyed();
    engine::Reset::Run();
    time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Log::SetConsole(false);
    engine::Random::Seed(1);
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
    ThinPanel::StandInForAll(thinPanels);
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded()) Step();
    GameSaveMgr::Instance()->LoadGameData();
    auto& control = *GameControlMgr::Instance();
    Begin(control);
    frames = 0;
    return control;
}

void Turns(benchmark::State& state, bool thinPanels) {
    GameControlMgr& control = Prepare(thinPanels);
    for (auto _ : state) {
        PlayTurn(control);
        if (control.MainProcedure() == GameMainProcedure::PlayGame) continue;
        state.PauseTiming();
        control.ReturnToGameSelection();
        Begin(control);
        state.ResumeTiming();
    }
    using benchmark::Counter;
    state.counters["turns"] = Counter(static_cast<double>(state.iterations()), Counter::kIsRate);
    state.counters["frame"] = Counter(frames, Counter::kIsRate | Counter::kInvert);
}
BENCHMARK_CAPTURE(Turns, thin, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Turns, real, false)->Unit(benchmark::kMicrosecond);

void Logged(benchmark::State& state) {
    constexpr int Minute = 3600;
    constexpr double Megabyte = 1 << 20;
    engine::Window window(engine::Scene::App(), "bench", 960, 540, engine::Window::Kind::Offscreen);
    GameControlMgr& control = Prepare(false);
    auto& viewer = engine::Scene::App().Create("Reporter").Add<Reporter>();
    const auto heap = [] { return static_cast<double>(mallinfo2().uordblks) / Megabyte; };
    const double heapBefore = heap();
    double logged = 0, mostHeap = 0;
    frameSeconds = 1.0 / 60;
    afterFrame = [&] {
        for (int line = 0; line < state.range(0); ++line)
            engine::LogInfo("line {0} of frame {1}, as long as most are in the app", line, frames);
        logged = std::max<double>(logged, viewer.logs.MemoryUsage());
        if (frames % 60 == 0) mostHeap = std::max(mostHeap, heap());
        engine::Canvas::UpdateNow();
        window.Draw();
        glFinish();
    };
    for (auto _ : state) {
        while (frames < Minute) {
            PlayTurn(control);
            if (control.MainProcedure() == GameMainProcedure::PlayGame) continue;
            control.ReturnToGameSelection();
            Begin(control);
        }
    }
    frameSeconds = 0.1;
    afterFrame = nullptr;
    state.counters["frame"] =
        benchmark::Counter(frames, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
    state.counters["log MB"] = logged;
    state.counters["heap MB"] = mostHeap - heapBefore;
}
BENCHMARK(Logged)->ArgName("lines")->Arg(0)->Arg(1000)->Iterations(1)->MeasureProcessCPUTime()->Unit(
    benchmark::kSecond);

}  // namespace

BENCHMARK_MAIN();
