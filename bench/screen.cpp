// What it costs to bring a full screen to vertices and draw calls: 600 pictures, 80 texts and two skeletons.
// The drawing itself is left out, and so is the moving of the objects, which is told apart as "moving".
//
// Beside it, in the same run, Dear ImGui's draw lists make the same quads and glyphs. Compare the lines: the
// moving screen should take half as long as these, the still one a tenth, and draw calls a tenth of theirs.
#include <benchmark/benchmark.h>
#include <imgui.h>

#include <ctime>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

namespace {

using namespace engine;

constexpr int Pictures = 600, Texts = 80, Skeletons = 2, SkeletonParts = 24;
constexpr int PicturesToAText = Pictures / Texts;

std::string WordsOf(int number) {
    return "Price " + std::to_string(1000 + number * 7);
}
Vector2 PlaceOf(int number, int step) {
    return {static_cast<float>(60 + number * 37 % 1700 + step % 40),
            static_cast<float>(60 + number * 53 % 900)};
}

// Of the processor, which others may need, too.
double Microseconds(auto&& work) {
    auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e6 + static_cast<double>(time.tv_nsec) / 1e3;
    };
    // Asking for the time takes a good microsecond itself, which belongs to neither side.
    static const double asking = [&] {
        constexpr int Times = 10000;
        const double start = now();
        for (int i = 0; i < Times; ++i) now();
        return (now() - start) / (Times + 1);
    }();
    const double start = now();
    work();
    return now() - start - asking;
}

// Forty pictures of the kit.
std::vector<std::shared_ptr<Sprite>> LoadPictures() {
    std::vector<std::shared_ptr<Sprite>> result;
    for (const std::string& address : Catalogue::Addresses()) {
        if (!address.starts_with("Assets/Arts/UI/kit/") || result.size() == 40) continue;
        auto sprite = Catalogue::Load<Sprite>(address).Result();
        if (sprite && sprite->Size().x <= 512) result.push_back(std::move(sprite));
    }
    return result;
}

std::shared_ptr<SkeletonData> MakeFigure(const std::shared_ptr<Sprite>& picture) {
    std::string parts, moves;
    for (int i = 0; i < SkeletonParts; ++i) {
        std::string name = "p" + std::to_string(i), joint = std::to_string(i * 10);
        parts += i ? ", " : "";
        parts += Format("{{\"name\": \"{0}\", \"joint\": [50, {1}], \"box\": [40, {1}, 20, 20]", name, joint);
        if (i) parts += ", \"parent\": \"p" + std::to_string(i - 1) + "\"";
        parts += "}";
        moves += std::string(i ? ", " : "") + "\"" + name + "\": {\"turn\": {\"swing\": 5, \"every\": 2}}";
    }
    return SkeletonData::Parse("{\"parts\": [" + parts +
                                   "], \"animations\": {\"sway\": {\"seconds\": 2, \"parts\": {" + moves +
                                   "}}}}",
                               [&](const std::string&) { return picture; });
}

struct Screenful {
    std::vector<Transform*> places;
    std::vector<SkeletonGraphic*> figures;

    Screenful() {
        Clock::Use(std::make_shared<SteppedTime>());
        SceneObject& root = Scene::App().Create("canvas");
        root.Add<Canvas>();
        auto pictures = LoadPictures();
        if (pictures.size() < 40) throw std::runtime_error("the assets were not built");
        auto figure = MakeFigure(pictures[0]);
        auto add = [&]() -> SceneObject& {
            SceneObject& object = Scene::App().CreateRect("thing", &root);
            object.GetTransform().SetAnchors({0, 0}, {0, 0});
            places.push_back(&object.GetTransform());
            return object;
        };
        for (int i = 0; i < Pictures; ++i) {
            add().Add<Image>().SetSprite(pictures[i % pictures.size()]);
            if (i % PicturesToAText == 0 && i / PicturesToAText < Texts)
                add().Add<Text>().SetText(WordsOf(i / PicturesToAText));
        }
        for (int i = 0; i < Skeletons; ++i) {
            auto& graphic = add().Add<SkeletonGraphic>();
            graphic.SetData(figure);
            graphic.Tracks().Set(0, "sway", true);
            figures.push_back(&graphic);
        }
        Move(0);
        Canvas::UpdateNow();
    }
    ~Screenful() {
        Scene::App().DestroyEverything();
        Scene::FreeDestroyed();
    }

    void Move(int step) {
        for (std::size_t i = 0; i < places.size(); ++i)
            places[i]->SetAnchoredPosition(PlaceOf(static_cast<int>(i), step));
        for (SkeletonGraphic* figure : figures) figure->Advance(0.016f);
    }
};

void Report(benchmark::State& state, std::size_t vertices, std::size_t drawCalls) {
    state.counters["vertices"] = static_cast<double>(vertices);
    state.counters["draw_calls"] = static_cast<double>(drawCalls);
}

void MovingScreen(benchmark::State& state) {
    Screenful screen;
    int step = 0;
    double moving = 0;
    for (auto _ : state) {
        moving += Microseconds([&] { screen.Move(++step); });
        state.SetIterationTime(Microseconds(Canvas::UpdateNow) / 1e6);
    }
    const Drawing& drawing = DrawList::Of(Scene::App()).Result();
    Report(state, drawing.positions.size(), drawing.batches.size());
    state.counters["moving_us"] = moving / static_cast<double>(state.iterations());
}

void StillScreen(benchmark::State& state) {
    Screenful screen;
    for (auto _ : state) state.SetIterationTime(Microseconds(Canvas::UpdateNow) / 1e6);
}

// One thing comes or goes in every frame, and all rows are collected anew.
void ChangingTree(benchmark::State& state) {
    Screenful screen;
    bool active = false;
    for (auto _ : state) {
        screen.figures[0]->Object().SetActive(active = !active);
        state.SetIterationTime(Microseconds(Canvas::UpdateNow) / 1e6);
    }
}

void ImGuiDrawLists(benchmark::State& state) {
    ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.DisplaySize = {1920, 1080};
    io.IniFilename = nullptr;
    unsigned char* pixels;
    int width, height;
    io.Fonts->GetTexDataAsRGBA32(&pixels, &width, &height);
    std::vector<std::string> words;
    for (int i = 0; i < Texts; ++i) words.push_back(WordsOf(i));
    // Any address will do: nothing is drawn.
    static std::array<char, 64> pages;
    auto page = [](int number) -> ImTextureID { return &pages.at(static_cast<std::size_t>(number) + 1); };

    int step = 0;
    ImDrawList list(ImGui::GetDrawListSharedData());
    for (auto _ : state) {
        ImGui::NewFrame();
        ++step;
        state.SetIterationTime(
            Microseconds([&] {
                list._ResetForNewFrame();
                list.PushClipRectFullScreen();
                list.PushTextureID(io.Fonts->TexID);
                for (int i = 0; i < Pictures; ++i) {
                    Vector2 place = PlaceOf(i, step);
                    list.AddImage(page(i % 2), {place.x, place.y}, {place.x + 100, place.y + 100},
                                  {0.25f, 0.25f}, {0.5f, 0.5f});
                    int text = i / PicturesToAText;
                    if (i % PicturesToAText == 0 && text < Texts)
                        list.AddText(nullptr, 0, {place.x, place.y}, 0xFFFFFFFF, words[text].data(),
                                     words[text].data() + words[text].size());
                }
                for (int i = 0; i < Skeletons * SkeletonParts; ++i) {
                    Vector2 place = PlaceOf(i, step);
                    list.AddImageQuad(page(0), {place.x, place.y}, {place.x, place.y + 20},
                                      {place.x + 20, place.y + 20}, {place.x + 20, place.y});
                }
            }) /
            1e6);
        ImGui::EndFrame();
    }
    Report(state, static_cast<std::size_t>(list.VtxBuffer.Size),
           static_cast<std::size_t>(list.CmdBuffer.Size));
    list._ClearFreeMemory();
    ImGui::DestroyContext();
}

BENCHMARK(MovingScreen)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(StillScreen)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(ChangingTree)->UseManualTime()->Unit(benchmark::kMicrosecond);
BENCHMARK(ImGuiDrawLists)->UseManualTime()->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
