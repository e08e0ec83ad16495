#include "ui/panels/cards/PresentationSound.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/media/AudioSource.h"

namespace Zantor {

void PresentationSound::GiveBack(const Source& source) {
    if (source) {
        source->Stop();
        source->SetPitch(1);
    }
    if (source && SoundMgr::haveInstance()) SoundMgr::Instance()->RecycleAudioSource(source);
}

void PresentationSound::Play(const std::string& path, std::function<double()> elapsed, float speed) {
    Stop();
    sound_ = std::make_shared<Sound>(Sound{std::move(elapsed), speed, {}});
    SoundMgr::Instance()->PlaySoundEx(path, 1, [waiting = std::weak_ptr(sound_)](const Source& started) {
        const auto sound = waiting.lock();
        if (!sound) return GiveBack(started);
        sound->source = started;
        sound->KeepStep();
    });
}

void PresentationSound::Play(const std::string& path) {
    Play(path, [start = engine::Clock::Time()] { return engine::Clock::Time() - start; });
}

void PresentationSound::PlayWhole(const std::string& path) {
    Play(path, nullptr);
}

engine::Routine PresentationSound::PlayAboveMusic(std::string path) {
    PlayWhole(path);
    co_await engine::Until([this] { return IsPlaying(); });
    SoundMgr::Instance()->SetGuideMusicDucking(this, true);
    const engine::Finally over([this] {
        if (SoundMgr::haveInstance()) SoundMgr::Instance()->SetGuideMusicDucking(this, false);
    });
    co_await engine::Until([this] { return !IsPlaying(); });
}

void PresentationSound::Sound::KeepStep() const {
    source->SetPitch(speed);
    if (!elapsed) return;
    const double passed = std::max(elapsed(), 0.0);
    if (source->Clip() && passed < source->Clip()->Length())
        source->SetPosition(passed);
    else
        source->Stop();
}

void PresentationSound::SetSpeed(float speed) {
    if (!sound_) return;
    sound_->speed = speed;
    if (sound_->source) sound_->KeepStep();
}

void PresentationSound::Stop() {
    if (const auto last = std::exchange(sound_, nullptr)) GiveBack(last->source);
}

bool PresentationSound::IsPlaying() const {
    return sound_ && sound_->source && sound_->source->IsPlaying();
}

}  // namespace Zantor
