#include "engine/media/VideoPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/media/AudioSource.h"
#include "engine/media/VideoClip.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {
ZANTOR_CLASS(VideoPlayer, "VideoPlayer");
}

void VideoPlayer::SetClip(std::shared_ptr<VideoClip> clip) {
    Stop();
    clip_ = std::move(clip);
    url_.clear();
}

void VideoPlayer::SetUrl(std::string url) {
    Stop();
    url_ = std::move(url);
    clip_ = nullptr;
}

void VideoPlayer::SetTarget(std::shared_ptr<Texture> target) {
    target_ = std::move(target);
}

void VideoPlayer::SetVolume(float volume) {
    volume_ = volume;
    TellSound();
}
void VideoPlayer::SetMuted(bool muted) {
    muted_ = muted;
    TellSound();
}

void VideoPlayer::TellSound() {
    if (!source_) return;
    source_->SetVolume(volume_);
    source_->SetMuted(muted_);
    source_->SetLooping(loop_);
}

void VideoPlayer::Prepare() {
    if (file_ || opening_.valid() || (!clip_ && url_.empty())) return;
    givenUp_ = std::make_shared<std::atomic<bool>>(false);
    const std::string name = clip_ ? clip_->Address() : url_;
    opening_ = std::async(std::launch::async, [name, data = clip_ ? clip_->Data() : nullptr, silent = silent_,
                                               givenUp = givenUp_] {
        Opened opened{std::make_shared<VideoFile>(name, data, givenUp), nullptr};
        if (std::string sound = silent ? "" : opened.file->ReadSound(); !sound.empty())
            opened.sound = std::make_shared<AudioClip>(name, std::move(sound));
        return opened;
    });
}

void VideoPlayer::Play() {
    if (!playing_ && next_ && next_->rgba.empty()) next_.reset();  // it has ended, and begins again
    if (!playing_) start_.reset();
    playing_ = true;
    Prepare();
}

void VideoPlayer::Stop() {
    if (givenUp_) *givenUp_ = true;
    opening_ = {};  // waits for the thread, which has been told
    ahead_ = {};
    file_ = nullptr;
    next_.reset();
    start_.reset();
    playing_ = false;
    time_ = 0;
    if (source_) source_->Destroy();
}

void VideoPlayer::OnEarlyUpdate() {
    try {
        if (opening_.valid()) TakeOpened();
        if (playing_ && file_) ShowDue();
    } catch (const std::exception& error) {
        Stop();
        if (onError) onError(error.what());
    }
}

// What lies in memory is opened within a frame, which is waited for; what comes from elsewhere may take long.
void VideoPlayer::TakeOpened() {
    if (!clip_ && opening_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    Opened opened = opening_.get();
    file_ = opened.file;
    if (opened.sound) {
        source_ = &Object().Add<AudioSource>();
        source_->SetClip(opened.sound);
        TellSound();
    }
    ReadAhead();
    if (onPrepared) onPrepared();
}

void VideoPlayer::ReadAhead() {
    const Vector2 size = SizeInTarget();
    ahead_ = std::async(std::launch::async, [file = file_, size] {
        return file->Next(static_cast<int>(size.x), static_cast<int>(size.y));
    });
}

Vector2 VideoPlayer::SizeInTarget() const {
    const Vector2 film(file_->Width(), file_->Height());
    if (!target_) return film;
    const Vector2 room(target_->Width(), target_->Height());
    if (aspect_ == VideoAspect::Stretch) return room;
    return glm::max(glm::round(film * std::min(room.x / film.x, room.y / film.y)), Vector2(1));
}

void VideoPlayer::ShowDue() {
    const double now = Clock::UnscaledTime();
    std::optional<VideoFile::Picture> due;
    for (;;) {
        if (!next_) {
            next_ = ahead_.get();
            ReadAhead();
        }
        if (!start_) {
            start_ = now - next_->time;
            if (source_) source_->Play();
        }
        if (now < *start_ + next_->time) break;
        if (next_->rgba.empty()) break;
        due = std::exchange(next_, std::nullopt);
    }
    const auto file = file_;
    if (due) Show(*due);
    const bool atEnd = file_ == file && next_ && next_->rgba.empty() && now >= *start_ + next_->time;
    if (!atEnd) return;
    time_ = next_->time;
    if (loop_ && time_ > 0) {
        *start_ += time_;
        next_.reset();
    } else {
        playing_ = false;
    }
    if (onEnd) onEnd();
}

void VideoPlayer::Show(const VideoFile::Picture& picture) {
    time_ = picture.time;
    if (target_) {
        const Vector2 room(target_->Width(), target_->Height()), size = SizeInTarget();
        // One that was read for a target of another size: the next one will fit.
        if (picture.rgba.size() != static_cast<std::size_t>(size.x * size.y) * 4) return;
        const Vector2 corner = glm::floor((room - size) / 2.0f);
        target_->SetPixels(static_cast<int>(corner.x), static_cast<int>(corner.y), static_cast<int>(size.x),
                           static_cast<int>(size.y), picture.rgba);
    }
    if (onFrame) onFrame();
}

void VideoPlayer::Bind(Binder& bind) {
    bind("loop", loop_);
    bind("aspect", aspect_);
    bind("clip", clip_);
}

}  // namespace engine
