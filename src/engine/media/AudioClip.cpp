#include "engine/media/AudioClip.h"

#include <AL/al.h>
#include <sndfile.h>

#include <algorithm>
#include <cstring>
#include <stdexcept>

#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/media/Loudspeaker.h"

namespace engine {
namespace {

const bool registered = Catalogue::RegisterType<AudioClip>(AssetKind::Sound, [](const AssetEntry& entry) {
    return std::make_shared<AudioClip>(entry.address, Files::Read(entry.file));
});

// A sound file that lies in memory.
class SoundFile {
public:
    explicit SoundFile(const std::string& data) : data_(data) {
        SF_VIRTUAL_IO io{Length, Seek, Read, nullptr, Tell};
        file_ = sf_open_virtual(&io, SFM_READ, &info, this);
        if (!file_) throw std::runtime_error(sf_strerror(nullptr));
    }
    ~SoundFile() { sf_close(file_); }
    SoundFile(const SoundFile&) = delete;

    std::vector<std::int16_t> Samples() {
        std::vector<std::int16_t> samples(static_cast<std::size_t>(info.frames) * info.channels);
        const sf_count_t read = sf_readf_short(file_, samples.data(), info.frames);
        samples.resize(static_cast<std::size_t>(std::max<sf_count_t>(read, 0)) * info.channels);
        return samples;
    }

    SF_INFO info{};

private:
    static SoundFile& Of(void* self) { return *static_cast<SoundFile*>(self); }
    static sf_count_t Length(void* self) { return static_cast<sf_count_t>(Of(self).data_.size()); }
    static sf_count_t Tell(void* self) { return Of(self).at_; }
    static sf_count_t Seek(sf_count_t offset, int from, void* self) {
        const sf_count_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? Of(self).at_ : Length(self);
        return Of(self).at_ = std::clamp<sf_count_t>(start + offset, 0, Length(self));
    }
    static sf_count_t Read(void* to, sf_count_t count, void* self) {
        count = std::min(count, Length(self) - Of(self).at_);
        std::memcpy(to, Of(self).data_.data() + Of(self).at_, static_cast<std::size_t>(count));
        Of(self).at_ += count;
        return count;
    }

    const std::string& data_;
    sf_count_t at_ = 0;
    SNDFILE* file_;
};

}  // namespace

AudioClip::AudioClip(std::string address, std::string data)
    : address_(std::move(address)), data_(std::move(data)) {
    const SoundFile file(data_);
    if (file.info.frames <= 0 || file.info.channels < 1 || file.info.channels > 2)
        throw std::runtime_error("no sound of one or two channels");
    rate_ = file.info.samplerate;
    channels_ = file.info.channels;
    length_ = static_cast<double>(file.info.frames) / rate_;
}

AudioClip::~AudioClip() {
    if (buffer_ && loudspeaker_ == Loudspeaker::Number()) alDeleteBuffers(1, &buffer_);
}

void AudioClip::LoadAudioData() {
    if (buffer_ && loudspeaker_ != Loudspeaker::Number()) {
        buffer_ = 0;
        state_ = LoadState::Unloaded;
    }
    if (state_ != LoadState::Unloaded) return;
    if (!Loudspeaker::IsOpen()) return;
    state_ = LoadState::Loading;
    samples_ = std::async(std::launch::async, [this] { return SoundFile(data_).Samples(); });
}

AudioClip::LoadState AudioClip::State() {
    if (!Loudspeaker::IsOpen()) return LoadState::Loaded;  // there is nothing to wait for
    if (state_ != LoadState::Loading ||
        samples_.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
        return state_;
    try {
        const std::vector<std::int16_t> samples = samples_.get();
        if (samples.empty()) throw std::runtime_error("no samples");
        alGenBuffers(1, &buffer_);
        loudspeaker_ = Loudspeaker::Number();
        alBufferData(buffer_, channels_ == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, samples.data(),
                     static_cast<ALsizei>(samples.size() * sizeof samples[0]), rate_);
        state_ = LoadState::Loaded;
    } catch (const std::exception& error) {
        LogError("{0} can't be decoded, and plays in silence: {1}", address_, error.what());
        state_ = LoadState::Failed;
    }
    return state_;
}

}  // namespace engine
