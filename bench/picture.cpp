// What it costs to fill the pixels of a full main screen, 1920 x 1080, with its four figures. The time is
// that of all processors together, since without a graphics card they do the drawing.
//
// The whole picture is what a panel costs that comes in over it. Sixty pictures a second on one processor
// leave 16 ms for each; the breathing figures should take a fifth of that, and a still screen nothing.
// Whatever fades is drawn apart before it is laid over the rest: four figures at once should cost no more
// than half as much again as while they only breathe, and so should all of the screen.
//
// A panel that closes leaves a picture behind. To keep its likeness should take less than 1 ms, and to draw
// it and lay it over the rest no more than three times a whole picture.
#include <benchmark/benchmark.h>
#include <GLES3/gl3.h>

#include <memory>
#include <stdexcept>
#include <vector>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/RawImage.h"

namespace {

using namespace engine;

struct MainScreen {
    Window window{Scene::App(), "bench", 1920, 1080, Window::Kind::Offscreen};
    std::vector<SkeletonGraphic*> figures;
    CanvasGroup* all = nullptr;

    MainScreen() {
        Clock::Use(std::make_shared<SteppedTime>());
        SceneObject& root = Scene::App().Create("canvas");
        root.Add<Canvas>();
        all = &root.Add<CanvasGroup>();
        if (!Catalogue::Instantiate("Assets/Prefabs/Examples/MainExample.prefab", &root))
            throw std::runtime_error("the assets were not built");
        for (int i = 0; i < 4; ++i) {
            SceneObject& object = Scene::App().CreateRect("figure", &root);
            object.GetTransform().SetAnchors({0, 0}, {0, 0});
            object.GetTransform().SetAnchoredPosition({700 + 300 * i, 300});
            object.GetTransform().SetSize({337, 393});
            auto& figure = object.Add<SkeletonGraphic>();
            figure.SetData(
                Catalogue::Load<SkeletonData>("Assets/Arts/Animation/Spine/Role/tiaotiaowa/spineAnim.asset")
                    .Result());
            figure.Tracks().Set(0, "idle", true);
            figures.push_back(&figure);
        }
        Draw();
    }
    ~MainScreen() {
        Scene::App().DestroyEverything();
        Scene::FreeDestroyed();
    }

    void Draw() {
        Canvas::UpdateNow();
        window.Draw();
        glFinish();
    }
    void Report(benchmark::State& state) const {
        state.counters["pixels"] = static_cast<double>(window.PixelsDrawn());
    }
};

void WholePicture(benchmark::State& state) {
    MainScreen screen;
    for (auto _ : state) {
        screen.window.SetBackground({0, 0, 0, 1});
        screen.Draw();
    }
    screen.Report(state);
}

void BreathingFigures(benchmark::State& state) {
    MainScreen screen;
    for (auto _ : state) {
        for (SkeletonGraphic* figure : screen.figures) figure->Advance(0.016f);
        screen.Draw();
    }
    screen.Report(state);
}

void FadingPicture(benchmark::State& state) {
    MainScreen screen;
    for (auto _ : state) {
        screen.all->SetAlpha(screen.all->Alpha() > 0.5f ? 0.4f : 0.6f);
        screen.Draw();
    }
    screen.Report(state);
}

void FadingFigures(benchmark::State& state) {
    MainScreen screen;
    for (auto _ : state) {
        for (SkeletonGraphic* figure : screen.figures) {
            figure->SetAlpha(figure->Color().a > 0.5f ? 0.4f : 0.6f);
            figure->Advance(0.016f);
        }
        screen.Draw();
    }
    screen.Report(state);
}

void StillPicture(benchmark::State& state) {
    MainScreen screen;
    for (auto _ : state) screen.Draw();
    screen.Report(state);
}

void KeptLikeness(benchmark::State& state) {
    MainScreen screen;
    for (auto _ : state)
        benchmark::DoNotOptimize(DrawList::Of(Scene::App()).LikenessOf(screen.all->Object()));
}

void DrawnLikeness(benchmark::State& state) {
    MainScreen screen;
    SceneObject& canvas = Scene::App().CreateRect("likeness");
    canvas.Add<Canvas>().SetSortingOrder(1);
    auto& image = canvas.Add<RawImage>();
    for (auto _ : state) {
        image.SetTexture(DrawList::Of(Scene::App()).LikenessOf(screen.all->Object()).rest);
        screen.Draw();
    }
    screen.Report(state);
}

BENCHMARK(KeptLikeness)->Unit(benchmark::kMillisecond);
BENCHMARK(DrawnLikeness)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK(WholePicture)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FadingPicture)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK(BreathingFigures)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FadingFigures)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);
BENCHMARK(StillPicture)->MeasureProcessCPUTime()->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
