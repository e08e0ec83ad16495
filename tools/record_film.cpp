// Records an animation of a figure as a film, as the engine draws it.
//
//     record_film FILM.mp4 Assets/Arts/Animation/Spine/film_frog/film_frog_SkeletonData.asset film
//     record_film --size 1280x720 --rate 30 --quality 24 FILM.mp4 ...
#include <cmath>
#include <cstdio>
#include <iostream>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/media/VideoWriter.h"
#include "engine/platform/Window.h"
#include "engine/render/Texture.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "HowToUse.h"

using namespace engine;

int main(int count, char** values) {
    std::vector<std::string> arguments(values + 1, values + count);
    int width = 1280, height = 720;
    VideoWriter::Options options;
    while (arguments.size() > 1 && arguments[0].starts_with("--")) {
        if (arguments[0] == "--size")
            std::sscanf(arguments[1].c_str(), "%dx%d", &width, &height);
        else if (arguments[0] == "--rate")
            options.rate = std::atoi(arguments[1].c_str());
        else if (arguments[0] == "--quality")
            options.quality = std::atoi(arguments[1].c_str());
        else
            return SayHowToUse();
        arguments.erase(arguments.begin(), arguments.begin() + 2);
    }
    if (arguments.size() != 3 || options.rate < 1) return SayHowToUse();
    const auto data = Catalogue::Load<SkeletonData>(arguments[1]).Result();
    const SkeletonAnimation* animation = data ? data->FindAnimation(arguments[2]) : nullptr;
    if (!animation) {
        std::cerr << "there is no such figure or animation\n";
        return 1;
    }

    Window window(Scene::App(), "film", width, height, Window::Kind::Offscreen);
    SceneObject& canvas = Scene::App().CreateRect("canvas");
    canvas.Add<Canvas>();
    SceneObject& object = Scene::App().CreateRect("figure", &canvas);
    object.GetTransform().SetPivot({0.5f, 0});
    object.GetTransform().SetAnchors({0.5f, 0}, {0.5f, 0});
    object.GetTransform().SetAnchoredPosition({0, 0});
    auto& figure = object.Add<SkeletonGraphic>();
    figure.SetFits(false);
    figure.SetData(data);
    figure.Tracks().Set(0, animation->name, false);

    try {
        VideoWriter film(arguments[0], width, height, options);
        const auto pictures = std::lround(animation->seconds * static_cast<float>(options.rate));
        for (long i = 0; i < pictures; ++i) {
            figure.Advance(i == 0 ? 0 : 1 / static_cast<float>(options.rate));
            film.Add(*window.Pixels());
        }
        film.Finish();
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
