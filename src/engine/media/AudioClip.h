// A sound of the catalogue. Its length is known from the start; its samples are decoded on another thread
// when they are first wanted, and only when there is a loudspeaker to hear them.
#pragma once
#include <cstdint>
#include <future>
#include <memory>
#include <string>
#include <vector>

namespace engine {

class AudioClip {
public:
    enum class LoadState { Unloaded, Loading, Loaded, Failed };

    // Any form that libsndfile reads, whatever the address ends in. Throws std::runtime_error.
    AudioClip(std::string address, std::string data);
    ~AudioClip();
    AudioClip(const AudioClip&) = delete;

    const std::string& Address() const { return address_; }
    double Length() const { return length_; }  // in seconds

    void LoadAudioData();
    LoadState State();

private:
    friend class AudioSource;

    std::string address_;
    std::string data_;  // as it lies on disk
    double length_ = 0;
    int rate_ = 0, channels_ = 0;
    LoadState state_ = LoadState::Unloaded;
    std::future<std::vector<std::int16_t>> samples_;
    int loudspeaker_ = 0;  // the one that knows the samples
    unsigned buffer_ = 0;  // its name for them
};

}  // namespace engine
