// What moving things cost in a frame, without drawing them: 600 tweens, and the four players' figures, posed
// and brought to triangles.
#include <benchmark/benchmark.h>

#include <memory>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/animation/Tween.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace {

using namespace engine;

void StepFrames(benchmark::State& state) {
    auto time = std::make_shared<SteppedTime>();
    Clock::Use(time);
    Frame::Run();
    for (auto _ : state) {
        time->Advance(0.016);
        Frame::Run();
    }
}

void Tweens(benchmark::State& state) {
    for (int i = 0; i < 600; ++i)
        Tween::MoveLocal(Scene::App().Create("card").GetTransform(), {100, 100, 0}, 1).SetLoops(-1);
    StepFrames(state);
    Tween::KillAll();
    Scene::App().DestroyEverything();
    Frame::Run();
}

void Figure(benchmark::State& state, const char* icon) {
    const auto data = Catalogue::Load<SkeletonData>("Assets/Arts/Animation/Spine/Role/" + std::string(icon) +
                                                    "/spineAnim.asset")
                          .Result();
    Skeleton figure(data);
    SkeletonTracks tracks;
    tracks.SetData(data);
    tracks.Set(0, "idle", true);
    Mesh mesh;
    for (auto _ : state) {
        tracks.Advance(0.016f);
        tracks.Apply(figure);
        mesh.Clear();
        figure.Build(mesh, Color());
    }
    state.counters["vertices"] = mesh.VertexCount();
}

BENCHMARK(Tweens);
BENCHMARK_CAPTURE(Figure, frog, "tiaotiaowa");
BENCHMARK_CAPTURE(Figure, duck, "dandanya");
BENCHMARK_CAPTURE(Figure, octopus, "fengzhangyu");
BENCHMARK_CAPTURE(Figure, rabbit, "haiketu");

}  // namespace

BENCHMARK_MAIN();
