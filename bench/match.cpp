// Whole matches of four without a window, in frames of 0.1 s, on a file system in memory. Every long test of
// the game, and the tuning of the bots, lives on this. Once with thin panels and once with the real ones,
// which take longer for a turn, but must not for a frame.
#include <benchmark/benchmark.h>

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Reset.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "foundation/config/ConfigMgr.h"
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

void Step(double seconds = 0.1) {
    ++frames;
    time->Advance(seconds);
    engine::Frame::Run();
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
        // A panel that asks hears yes.
        if (frames % 5 == 0) MessageCenterMgr::Instance()->OnClickButton(1);
        Step();
    }
}

void Turns(benchmark::State& state, bool thinPanels) {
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

}  // namespace

BENCHMARK_MAIN();
