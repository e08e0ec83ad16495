// Whole matches of four without a window, in frames of 0.1 s, on a file system in memory: turns in a second.
// Every long test of the game, and the tuning of the bots, lives on this.
#include <benchmark/benchmark.h>

#include "engine/core/Clock.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/platform/Device.h"
#include "engine/scene/Frame.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlayerMovementService.h"
#include "ui/panels/ThinPanel.h"

namespace {

using namespace Zantor;

std::shared_ptr<engine::SteppedTime> time;

void Step(double seconds = 0.1) {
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
        Step();
    }
}

void Turns(benchmark::State& state) {
    time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Log::SetConsole(false);
    engine::Random::Seed(1);
    engine::Device::Settings().filesFolder = engine::Files::MemoryFolder;
    ThinPanel::StandInForAll();
    ConfigMgr::Instance()->Load();
    while (!ConfigMgr::Instance()->IsAllConfigLoaded()) Step();
    GameSaveMgr::Instance()->LoadGameData();
    auto& control = *GameControlMgr::Instance();
    Begin(control);
    for (auto _ : state) {
        PlayTurn(control);
        if (control.MainProcedure() == GameMainProcedure::PlayGame) continue;
        state.PauseTiming();
        control.ReturnToGameSelection();
        Begin(control);
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations());
}
BENCHMARK(Turns)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
