// A small film without anything to see, for tests that play films and don't look at them.
#pragma once
#include <unistd.h>

#include <filesystem>
#include <memory>

#include "engine/core/Files.h"
#include "engine/media/VideoClip.h"
#include "engine/media/VideoWriter.h"
#include "engine/render/Texture.h"

inline std::shared_ptr<engine::VideoClip> ShortFilm(double seconds = 0.5, int rate = 10) {
    const std::string path =
        std::filesystem::temp_directory_path() / ("short" + std::to_string(getpid()) + ".mp4");
    engine::VideoWriter film(path, 64, 32, {.rate = rate});
    for (int i = 0; i < seconds * rate; ++i) film.Add(*engine::Texture::Create(64, 32));
    film.Finish();
    auto clip = std::make_shared<engine::VideoClip>("short.mp4", engine::Files::Read(path));
    std::filesystem::remove(path);
    return clip;
}
