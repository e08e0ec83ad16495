// Reads a film picture by picture, whatever form FFmpeg knows. It knows no clock. Any thread may use it, one
// at a time.
#pragma once
#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class VideoFile {
public:
    struct Picture {
        double time;                     // in the film, in seconds
        std::vector<std::uint8_t> rgba;  // the lowest row first
    };

    // From memory or, without data, from a file or a URL. Throws std::runtime_error, also when it is given up
    // while it waits for data.
    VideoFile(const std::string& url, std::shared_ptr<const std::string> data,
              std::shared_ptr<const std::atomic<bool>> givenUp = nullptr);
    ~VideoFile();
    VideoFile(const VideoFile&) = delete;

    int Width() const;
    int Height() const;
    double Length() const;  // in seconds; 0 when the film doesn't tell

    // The next one, in this size. Without pixels at the end of the film; then the first one comes again.
    Picture Next(int width, int height);

    // All of its sound as a WAV file; empty when it has none. To be read before the pictures.
    std::string ReadSound();

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
