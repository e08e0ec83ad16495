// Writes pictures into a film: H.264 in an .mp4, without sound.
#pragma once
#include <memory>
#include <string>

namespace engine {

class Texture;

class VideoWriter {
public:
    struct Options {
        int rate = 30;     // pictures in a second
        int quality = 24;  // as the encoder counts: 18 can't be told from the pictures, 30 is poor and small
    };

    // Sizes are even. All throw std::runtime_error.
    VideoWriter(const std::string& path, int width, int height, Options options);
    ~VideoWriter();
    VideoWriter(const VideoWriter&) = delete;

    void Add(const Texture& picture);
    void Finish();  // without it the film can't be played

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
