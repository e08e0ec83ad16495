#include "engine/media/AudioSource.h"

#include <AL/al.h>

#include <algorithm>
#include <cmath>
#include <deque>
#include <utility>

#include "engine/core/Clock.h"
#include "engine/media/Loudspeaker.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

namespace engine {
namespace {

ZANTOR_CLASS(AudioSource, "AudioSource");

std::vector<AudioSource*> sources;

// Speakers that were let go, in that order. A sound that stops in the middle of a wave clicks, and the
// loudspeaker begins each a little late: so they outlast their sounds.
struct Leaving {
    unsigned speaker;
    std::shared_ptr<AudioClip> clip;  // its samples are needed until then
    double end;
};
std::deque<Leaving> leaving;
constexpr double LeavingSeconds = 0.5;  // more than any loudspeaker takes at once

}  // namespace

void AudioSource::OnCreated() {
    static const bool updated = (Frame::On(Phase::Input, UpdateAll), true);
    (void)updated;
    sources.push_back(this);
}

void AudioSource::OnDestroyed() {
    Stop();
    std::erase(sources, this);
}

void AudioSource::UpdateAll() {
    if (Loudspeaker::Replace()) {
        leaving.clear();
        for (AudioSource* source : sources) source->MoveOver();
    }
    const std::vector<AudioSource*> all = sources;  // ended ones may leave the list
    for (AudioSource* source : all) source->Update();
    for (; !leaving.empty() && Clock::RealTime() >= leaving.front().end; leaving.pop_front())
        alDeleteSources(1, &leaving.front().speaker);
}

void AudioSource::Update() {
    if (state_ == State::Waiting && clip_->State() != AudioClip::LoadState::Loading) Begin();
    if (state_ != State::Playing || IsPlaying()) return;
    End(false);
    if (goesByItself_) Object().Destroy();
}

void AudioSource::SetClip(std::shared_ptr<AudioClip> clip) {
    if (clip == clip_) return;
    Stop();
    clip_ = std::move(clip);
}

void AudioSource::SetVolume(float volume) {
    volume_ = std::clamp(volume, 0.0f, 1.0f);
    Tell();
}

void AudioSource::SetPitch(float pitch) {
    Hold();
    pitch_ = std::clamp(pitch, 0.05f, 3.0f);
    Tell();
}

void AudioSource::SetLooping(bool loop) {
    if (loop == loop_) return;
    Hold();
    loop_ = loop;
    Tell();
}

void AudioSource::SetMuted(bool muted) {
    muted_ = muted;
    Tell();
}

void AudioSource::Play() {
    if (!clip_ || !IsActiveAndEnabled()) return;
    if (state_ == State::Paused) return UnPause();
    Stop();
    clip_->LoadAudioData();
    state_ = State::Waiting;
    if (clip_->State() != AudioClip::LoadState::Loading) Begin();
}

// The clip is ready, and its time begins.
void AudioSource::Begin() {
    state_ = State::Playing;
    since_ = Clock::RealTime();
    if (!played_) played_ = Loudspeaker::NoteStart(clip_->Address(), since_, muted_ ? 0 : volume_);
    if (!clip_->buffer_) return;
    alGenSources(1, &speaker_);
    alSourcei(speaker_, AL_SOURCE_RELATIVE, !goesByItself_);
    const Vector3 place = goesByItself_ ? GetTransform().Position() : Vector3(0, 0, 0);
    alSource3f(speaker_, AL_POSITION, place.x, place.y, -place.z);
    alSourcei(speaker_, AL_BUFFER, static_cast<ALint>(clip_->buffer_));
    Tell();
    alSourcef(speaker_, AL_SEC_OFFSET, static_cast<float>(position_));
    alSourcePlay(speaker_);
}

void AudioSource::Pause() {
    if (state_ == State::Waiting) {
        state_ = State::Paused;
    } else if (IsPlaying()) {
        Hold();
        state_ = State::Paused;
        LetGo(true);
    }
}

void AudioSource::UnPause() {
    if (state_ == State::Paused) state_ = State::Waiting;
    if (state_ == State::Waiting && clip_->State() != AudioClip::LoadState::Loading) Begin();
}

void AudioSource::Stop() {
    if (state_ != State::Stopped) End(state_ != State::Playing || IsPlaying());
}

// Silenced, it fades out; otherwise it plays what is left of its sound.
void AudioSource::LetGo(bool silenced) {
    if (!speaker_) return;
    if (silenced) alSourcef(speaker_, AL_GAIN, 0);
    leaving.push_back({std::exchange(speaker_, 0), clip_, Clock::RealTime() + LeavingSeconds});
}

void AudioSource::End(bool cut) {
    LetGo(cut);
    // A sound that ended between two frames ended when it did, not when that was seen.
    const double late = cut ? 0 : (position_ + PassedSince() - clip_->Length()) / pitch_;
    if (played_) Loudspeaker::NoteEnd(*played_, Clock::RealTime() - late, cut);
    played_.reset();
    state_ = State::Stopped;
    position_ = 0;
}

double AudioSource::PassedSince() const {
    return state_ == State::Playing ? (Clock::RealTime() - since_) * pitch_ : 0;
}

bool AudioSource::IsPlaying() const {
    return state_ == State::Waiting ||
           (state_ == State::Playing && (loop_ || position_ + PassedSince() < clip_->Length()));
}

double AudioSource::Position() const {
    if (state_ == State::Stopped) return 0;
    const double position = position_ + PassedSince();
    return loop_ ? std::fmod(position, clip_->Length()) : std::min(position, clip_->Length());
}

void AudioSource::SetPosition(double seconds) {
    if (state_ == State::Stopped) return;
    position_ = std::clamp(seconds, 0.0, clip_->Length());
    since_ = Clock::RealTime();
    if (!speaker_) return;
    LetGo(true);  // one that plays jumps with a click, and a new one fades in
    if (IsPlaying()) Begin();
}

void AudioSource::Hold() {
    if (state_ != State::Playing) return;
    position_ = Position();
    since_ = Clock::RealTime();
}

void AudioSource::Tell() {
    if (!speaker_) return;
    alSourcef(speaker_, AL_GAIN, muted_ ? 0 : volume_);
    alSourcef(speaker_, AL_PITCH, pitch_);
    alSourcei(speaker_, AL_LOOPING, loop_);
}

void AudioSource::MoveOver() {
    speaker_ = 0;
    if (state_ == State::Stopped) return;
    clip_->LoadAudioData();
    if (state_ != State::Playing || !IsPlaying()) return;
    Hold();
    state_ = State::Waiting;
}

void AudioSource::PlayAt(std::shared_ptr<AudioClip> clip, Vector3 position) {
    SceneObject& object = Scene::App().Create("One-shot sound");
    object.GetTransform().SetPosition(position);
    AudioSource& source = object.Add<AudioSource>();
    source.goesByItself_ = true;
    source.SetClip(std::move(clip));
    source.Play();
}

}  // namespace engine
