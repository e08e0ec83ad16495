// What an idle frame costs: 2,000 objects, 1,000 components with a per-frame callback and 500 waiting
// routines, against a plain loop over as many virtual calls. Compare the two lines: the ratio should stay at
// 3 or below.
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace {

using namespace engine;

constexpr int Objects = 2000, Components = 1000, Routines = 500;

struct Worker : Component {
    int count = 0;
    void OnUpdate() override { ++count; }
};

struct PlainWorker {
    virtual ~PlainWorker() = default;
    virtual void Work() { ++count; }
    int count = 0;
};

Routine WaitLong() {
    co_await Seconds(1e9);
}

void IdleFrame(benchmark::State& state) {
    auto time = std::make_shared<SteppedTime>();
    Clock::Use(time);
    for (int i = 0; i < Objects; ++i) {
        SceneObject& object = Scene::App().Create("object");
        if (i >= Components) continue;
        Worker& worker = object.Add<Worker>();
        if (i < Routines) worker.StartRoutine(WaitLong());
    }
    Frame::Run();
    for (auto _ : state) {
        time->Advance(0.016);
        Frame::Run();
    }
    Scene::App().DestroyEverything();
    Scene::FreeDestroyed();
}

void PlainCalls(benchmark::State& state) {
    std::vector<std::unique_ptr<PlainWorker>> workers;
    for (int i = 0; i < Components + Routines; ++i) workers.push_back(std::make_unique<PlainWorker>());
    for (auto _ : state) {
        for (auto& worker : workers) worker->Work();
        benchmark::ClobberMemory();
    }
}

BENCHMARK(IdleFrame);
BENCHMARK(PlainCalls);

}  // namespace

BENCHMARK_MAIN();
