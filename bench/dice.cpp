// What the main screen's two dice cost: a frame of a full HD window in which they roll, and one in which they
// lie. The difference should stay below 4 ms, a quarter of a frame, also where a processor does the drawing.
#include <benchmark/benchmark.h>
#include <GLES3/gl3.h>

#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Template.h"

namespace {

using namespace Zantor;

// At the size in which the result is shown.
constexpr const char* Screen = R"(
    <Canvas>
        <Node name="rolling">
            <Skeleton center="984 682" size="100 100" scale="0.75"/>
            <Skeleton center="1404 738" size="100 100" scale="0.75"/>
        </Node>
        <Node name="result">
            <Skeleton name="result1" center="984 682" size="100 100" scale="0.75"/>
            <Skeleton name="result2" center="1404 738" size="100 100" scale="0.75"/>
        </Node>
    </Canvas>)";

void Dice(benchmark::State& state, bool rolling) {
    engine::Log::SetConsole(false);
    const auto time = std::make_shared<engine::SteppedTime>();
    engine::Clock::Use(time);
    engine::Scene& scene = engine::Scene::App();
    engine::Window window(scene, "dice", 1920, 1080, engine::Window::Kind::Offscreen);
    engine::SceneObject& screen = *engine::Template::Parse(Screen, "Screen")->Instantiate(scene);
    auto result = [&](const char* name) -> engine::SkeletonGraphic& {
        return *screen.FindBelow(name)->Get<engine::SkeletonGraphic>();
    };
    auto& view = screen.Add<MainUIDice3DView>();
    view.Initialize("Assets/Prefabs/Dice/WhiteDie.prefab", "Assets/Prefabs/Dice/BlackDie.prefab",
                    *screen.FindBelow("rolling"), result("result1"), result("result2"));
    auto frame = [&] {
        time->Advance(1.0 / 60);
        engine::Frame::Run();
        engine::Canvas::UpdateNow();  // which only a visible window does by itself
        window.Draw();
        glFinish();
    };
    if (rolling)
        view.PlayReleased();
    else
        view.StopAt(3, 5, 0, nullptr);
    for (int i = 0; i < 120; ++i) frame();
    for (auto _ : state) frame();
    screen.Destroy();
    engine::Frame::Run();
}
BENCHMARK_CAPTURE(Dice, lying, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Dice, rolling, true)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
