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
    // From memory or, without data, from a file or a URL. Throws std::runtime_error, also when it is given up
    // while it waits for data.
    VideoFile(const std::string& url, std::shared_ptr<const std::string> data,
              std::shared_ptr<const std::atomic<bool>> givenUp = nullptr);
    ~VideoFile();
    VideoFile(const VideoFile&) = delete;

    int Width() const;
    int Height() const;
    double Length() const;  // in seconds; 0 when the film doesn't tell

    // To be read before the pictures: when each of them comes, in seconds, and all of the sound as a WAV
    // file, empty when there is none.
    std::vector<double> ReadTimes();
    std::string ReadSound();

    // Decodes the next picture. False at the end of the film; then the first one comes again.
    bool Next();
    void Rewind();
    // The decoded picture in this size: RGBA, the lowest row first.
    std::vector<std::uint8_t> Pixels(int width, int height);

private:
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
