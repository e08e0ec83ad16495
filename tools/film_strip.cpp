// Lays an animation out to look at: one picture every 0.1 s, row by row.
//
//     film_strip STRIP.png Assets/.../spineAnim.asset [ANIMATION...]     all of them when none is named
//     film_strip --every 0.05 --until 1 --height 300 STRIP.png ...       closer, less of it, larger
#include <algorithm>
#include <cmath>
#include <iostream>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"
#include "engine/ui/Text.h"
#include "HowToUse.h"

using namespace engine;

namespace {

constexpr int Widest = 2400;  // pixels

struct Picture {
    const SkeletonAnimation* animation;
    float time;
    int column, row;
};

SceneObject& Add(SceneObject& parent, Vector2 place, float scale) {
    SceneObject& object = parent.GetScene().CreateRect("cell", &parent);
    object.GetTransform().SetAnchors({0, 1}, {0, 1});
    object.GetTransform().SetAnchoredPosition({place.x, -place.y});
    object.GetTransform().SetLocalScale(Vector3(scale));
    return object;
}

// What reaches beyond it is cut off.
SceneObject& AddCell(SceneObject& canvas, Vector2 corner, Vector2 size) {
    SceneObject& cell = Add(canvas, corner, 1);
    cell.GetTransform().SetPivot({0, 1});
    cell.GetTransform().SetSize(size);
    cell.Add<RectMask>();
    return cell;
}

}  // namespace

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    float every = 0.1f, until = 1e9f, height = 160;
    while (arguments.size() > 1 && arguments[0].starts_with("--")) {
        float* const option = arguments[0] == "--every"    ? &every
                              : arguments[0] == "--until"  ? &until
                              : arguments[0] == "--height" ? &height
                                                           : nullptr;
        if (!option) return SayHowToUse();
        *option = std::strtof(arguments[1].c_str(), nullptr);
        arguments.erase(arguments.begin(), arguments.begin() + 2);
    }
    if (arguments.size() < 2 || !(every > 0) || !(height > 0)) return SayHowToUse();
    const auto data = Catalogue::Load<SkeletonData>(arguments[1]).Result();
    if (!data) return 1;

    // Room above the figure for a hop, and beside it for its arms. A show fills the screen: its first part is
    // the stage.
    const Rect box = data->Box();
    const bool show = data->FindPart("stage") == 0;
    const float scale = height / (box.height * (show ? 1 : 1.25f));
    const Vector2 cell(box.width * scale * (show ? 1 : 1.15f), height);
    const float below = show ? -box.y * scale : 0.04f * height;
    const int columns = std::clamp(static_cast<int>(Widest / cell.x), 1, 16);

    std::vector<Picture> pictures;
    int row = 0;
    for (const SkeletonAnimation& animation : data->Animations()) {
        if (arguments.size() > 2 && !std::count(arguments.begin() + 2, arguments.end(), animation.name))
            continue;
        const int last = static_cast<int>(std::lround(std::min(animation.seconds, until) / every));
        for (int i = 0; i <= last; ++i)
            pictures.push_back({&animation, static_cast<float>(i) * every, i % columns, row + i / columns});
        row += last / columns + 1;
    }
    if (pictures.empty()) {
        std::cerr << "there is no such animation\n";
        return 1;
    }

    const Vector2 size = glm::ceil(cell * Vector2(columns, row));
    Window window(Scene::App(), "film strip", static_cast<int>(size.x), static_cast<int>(size.y),
                  Window::Kind::Offscreen);
    window.SetBackground({0.25f, 0.3f, 0.69f, 1});
    SceneObject& canvas = Scene::App().CreateRect("canvas");
    const float unit = 1 / canvas.Add<Canvas>().ScaleFactor();
    for (const Picture& picture : pictures) {
        const Vector2 corner = cell * Vector2(picture.column, picture.row);
        SceneObject& frame = AddCell(canvas, corner * unit, (cell - Vector2(show ? 4 : 0)) * unit);
        const Vector2 feet(cell.x / 2 - box.Center().x * scale, cell.y - below);
        auto& figure = Add(frame, feet * unit, scale * unit).Add<SkeletonGraphic>();
        figure.SetFits(false);
        figure.SetData(data);
        figure.Tracks().Set(0, picture.animation->name, false);
        figure.Advance(picture.time);
        if (picture.time > 0) continue;
        auto& name = Add(canvas, (corner + Vector2(60, 12)) * unit, unit).Add<Text>();
        name.SetFontSize(18);
        name.SetText(picture.animation->name);
        name.SetWrap(false);
    }
    return window.SavePng(arguments[0]) ? 0 : 1;
}
