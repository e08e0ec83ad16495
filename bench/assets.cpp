// What the start of the app waits for: the catalogue's index, the font, the first picture of a page.
#include <benchmark/benchmark.h>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/render/Font.h"
#include "engine/render/Sprite.h"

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

BENCHMARK_MAIN();
