// What the start of the app waits for: the catalogue's index, the font, the first picture of a page.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <fstream>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/platform/Window.h"
#include "engine/render/Font.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

using namespace engine;

static void ReadIndex(benchmark::State& state) {
    const std::string file = FindAssetIndex();
    for (auto _ : state) benchmark::DoNotOptimize(ParseAssetIndex(Files::Read(file), "build/assets"));
}
BENCHMARK(ReadIndex)->Unit(benchmark::kMillisecond);

template <class T>
static void Load(benchmark::State& state, const char* address) {
    for (auto _ : state) {
        if (!Catalogue::Load<T>(address).Succeeded()) state.SkipWithError("missing");
        Catalogue::UnloadUnused();
    }
}

static void LoadPage(benchmark::State& state) {
    Load<Sprite>(state, "Assets/Arts/UI/kit/panel.png");
}
BENCHMARK(LoadPage)->Unit(benchmark::kMillisecond);

static void LoadFont(benchmark::State& state) {
    Load<Font>(state, "Assets/Shared/Fonts/Chinese/NotoSansSC-Black SDF.asset");
}
BENCHMARK(LoadFont)->Unit(benchmark::kMillisecond);

// What the process holds now. It must not grow with all that was shown.
static void TellMemory(benchmark::State& state) {
    std::ifstream statm("/proc/self/statm");
    long whole = 0, present = 0;
    statm >> whole >> present;
    state.counters["MB"] = static_cast<double>(present) * sysconf(_SC_PAGESIZE) / 1e6;
}

static SceneObject& AddScreen() {
    SceneObject& root = Scene::App().CreateRect("screen");
    root.GetTransform().Stretch();
    root.Add<Canvas>();
    return root;
}

// The picture behind a whole screen, from its file to the window: every turn shows another one.
static void ShowBackgrounds(benchmark::State& state) {
    Window window(Scene::App(), "backgrounds", 1920, 1080, Window::Kind::Offscreen);
    SceneObject& root = AddScreen();
    Image& image = root.Add<Image>();
    std::vector<std::shared_ptr<Sprite>> sprites;
    for (const std::string& address : Catalogue::Addresses())
        if (address.find("/plotBg") != std::string::npos && address.find("/bg_") != std::string::npos)
            sprites.push_back(Catalogue::Load<Sprite>(address).Result());
    if (sprites.empty()) return state.SkipWithError("missing");
    std::size_t next = 0;
    for (auto _ : state) {
        image.SetSprite(sprites[next++ % sprites.size()]);
        window.Pixels();
    }
    TellMemory(state);
    root.Destroy();
    Scene::FreeDestroyed();
}
BENCHMARK(ShowBackgrounds)->Unit(benchmark::kMillisecond)->Iterations(146);

// One screen after another, each made, drawn once and thrown away, as in a match that leaves out nothing.
static void ShowPanels(benchmark::State& state) {
    Window window(Scene::App(), "panels", 1920, 1080, Window::Kind::Offscreen);
    SceneObject& root = AddScreen();
    std::vector<std::string> panels;
    for (const std::string& address : Catalogue::Addresses())
        if (address.starts_with("Assets/Prefabs/") && address.ends_with(".prefab")) panels.push_back(address);
    std::size_t next = 0;
    for (auto _ : state) {
        SceneObject* panel = Catalogue::Instantiate(panels[next++ % panels.size()], &root);
        window.Pixels();
        panel->Destroy();
        Scene::FreeDestroyed();
    }
    TellMemory(state);
    root.Destroy();
    Scene::FreeDestroyed();
}
BENCHMARK(ShowPanels)->Unit(benchmark::kMillisecond)->Iterations(200);

BENCHMARK_MAIN();
