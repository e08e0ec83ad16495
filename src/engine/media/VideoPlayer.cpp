/*
 * Plays a film by the clock. Opening runs on another thread; the early update takes its result,
 * then shows the newest picture that is due. Decoding is left to a callback that is handed to the
 * texture and shares the reel, so a reel may outlive its place in the player. Errors of the
 * opening thread arrive through its future and those of decoding through the reel's fault; both
 * end in the early update, which stops the player before it reports them.
 */
#include "engine/media/VideoPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/media/AudioSource.h"
#include "engine/media/VideoClip.h"
#include "engine/media/VideoFile.h"
#include "engine/render/Texture.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {
ZANTOR_CLASS(VideoPlayer, "VideoPlayer");
}

// The film's pictures, one of which may be read ahead.
class VideoPlayer::Reel {
public:
    // Members are initialised in the order of their declaration, so the times are read before the
    // file is moved away.
    explicit Reel(std::unique_ptr<VideoFile> file) : times(file->ReadTimes()), file_(std::move(file)) {}

    const std::vector<double> times;  // when each comes
    // PixelsOf runs in a callback of the texture, so it leaves its error here for OnEarlyUpdate to
    // throw.
    std::string fault;                // that somebody met who looked

    int Width() const { return file_->Width(); }
    int Height() const { return file_->Height(); }
    double Length() const { return file_->Length(); }

    // None when it can't be decoded.
    std::vector<std::uint8_t> PixelsOf(std::size_t number, Vector2 size) {
        try {
            std::vector<std::uint8_t> pixels;
            // Waits for the thread that reads ahead. Only after that may this one touch the file,
            // the count and the size.
            if (ahead_.valid()) pixels = ahead_.get();
            // After picture 5 was read ahead, the count is 6. If 5 is wanted in the same size, it
            // is there already; if 8 is wanted, Read decodes 6, 7 and 8.
            if (decoded_ != number + 1 || size != size_) pixels = Read(number, size);
            // After the last picture comes the first, ready for the next round of a loop.
            const std::size_t next = (number + 1) % times.size();
            ahead_ = std::async(std::launch::async, [this, next, size] { return Read(next, size); });
            return pixels;
        } catch (const std::exception& error) {
            fault = error.what();
            return {};
        }
    }

private:
    std::vector<std::uint8_t> Read(std::size_t number, Vector2 size) {
        // The file only goes forward, so an earlier picture means beginning again. When the count
        // is just number + 1, the picture is still in the frame and is only scaled anew.
        if (decoded_ > number + 1) {
            file_->Rewind();
            decoded_ = 0;
        }
        while (decoded_ <= number) {
            ++decoded_;
            if (file_->Next()) continue;
            // The film had fewer pictures than times. Next has rewound it already, and the count
            // must follow.
            decoded_ = 0;
            return {};
        }
        size_ = size;
        return file_->Pixels(static_cast<int>(size.x), static_cast<int>(size.y));
    }

    std::unique_ptr<VideoFile> file_;
    std::size_t decoded_ = 0;  // pictures since the beginning
    Vector2 size_{0, 0};       // of the last one
    // Declared last and so destroyed first: that waits for the thread, which still uses the
    // members above.
    std::future<std::vector<std::uint8_t>> ahead_;
};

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
    if (reel_ || opening_.valid() || (!clip_ && url_.empty())) return;
    givenUp_ = std::make_shared<std::atomic<bool>>(false);
    const std::string name = clip_ ? clip_->Address() : url_;
    // The thread gets copies and no pointer to the player, whose members may change meanwhile.
    opening_ = std::async(std::launch::async, [name, data = clip_ ? clip_->Data() : nullptr, silent = silent_,
                                               givenUp = givenUp_] {
        auto file = std::make_unique<VideoFile>(name, data, givenUp);
        Opened opened;
        if (std::string sound = silent ? "" : file->ReadSound(); !sound.empty())
            opened.sound = std::make_shared<AudioClip>(name, std::move(sound));
        opened.reel = std::make_shared<Reel>(std::move(file));
        return opened;
    });
}

void VideoPlayer::Play() {
    if (!playing_) {
        // A film that has ended begins anew; one that is playing isn't disturbed.
        start_.reset();
        come_ = 0;
    }
    playing_ = true;
    Prepare();
}

void VideoPlayer::Stop() {
    if (givenUp_) *givenUp_ = true;
    opening_ = {};  // waits for the thread, which has been told
    reel_ = nullptr;
    start_.reset();
    come_ = 0;
    playing_ = false;
    time_ = 0;
    if (source_) source_->Destroy();
}

void VideoPlayer::OnEarlyUpdate() {
    try {
        if (opening_.valid()) TakeOpened();
        if (reel_ && !reel_->fault.empty()) throw std::runtime_error(reel_->fault);
        if (playing_ && reel_) ShowDue();
    } catch (const std::exception& error) {
        // Before the callback, which may set another film and prepare it; stopping afterwards
        // would undo that.
        Stop();
        if (onError) onError(error.what());
    }
}

// What lies in memory is opened within a frame, which is waited for; what comes from elsewhere may take long.
void VideoPlayer::TakeOpened() {
    if (!clip_ && opening_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    Opened opened = opening_.get();
    // Set before onPrepared is called, so that a Play in there finds the film prepared.
    reel_ = opened.reel;
    if (opened.sound) {
        source_ = &Object().Add<AudioSource>();
        source_->SetClip(opened.sound);
        TellSound();
    }
    if (onPrepared) onPrepared();
}

Vector2 VideoPlayer::SizeInTarget() const {
    const Vector2 film(reel_->Width(), reel_->Height());
    const Vector2 room(target_->Width(), target_->Height());
    if (aspect_ == VideoAspect::Stretch) return room;
    // A film of 1920 x 1080 in a target of 960 x 960 is scaled by 0.5 to 960 x 540. A very narrow
    // one keeps at least one pixel.
    return glm::max(glm::round(film * std::min(room.x / film.x, room.y / film.y)), Vector2(1));
}

void VideoPlayer::ShowDue() {
    // Keeps the reel and its times alive when a callback stops the player, and shows below whether
    // it is still the same.
    const auto reel = reel_;
    const std::vector<double>& times = reel->times;
    const double now = Clock::UnscaledTime();
    if (!start_) {
        // A film whose first picture comes at 0.5 seconds is taken to have begun half a second
        // ago, so there is no wait for it.
        start_ = now - (times.empty() ? 0 : times.front());
        if (source_) source_->Play();
    }
    const auto later = std::ranges::find_if(times, [&](double time) { return now < *start_ + time; });
    // So many pictures are due: with times of 0, 0.04 and 0.08 and 0.05 seconds gone, it is 2, and
    // picture 1 is shown.
    const auto come = static_cast<std::size_t>(later - times.begin());
    if (std::exchange(come_, come) < come) Show(come - 1);

    // The last picture stands until the film's length is over. onFrame may have stopped the player
    // or changed the film, hence the first two conditions.
    const bool atEnd = reel_ == reel && playing_ && come == times.size() && now >= *start_ + reel->Length();
    if (!atEnd) return;
    time_ = reel->Length();
    // The start moves by the length and not to now, so that late updates don't add up. A film of
    // unknown length has 0 here and ends after one round.
    if (loop_ && time_ > 0) {
        *start_ += time_;
        come_ = 0;
    } else {
        playing_ = false;
    }
    if (onEnd) onEnd();
}

void VideoPlayer::Show(std::size_t number) {
    time_ = reel_->times[number];
    if (target_) {
        const Vector2 room(target_->Width(), target_->Height()), size = SizeInTarget();
        const Vector2 corner = glm::floor((room - size) / 2.0f);
        target_->SetPixelsLater(static_cast<int>(corner.x), static_cast<int>(corner.y),
                                static_cast<int>(size.x), static_cast<int>(size.y),
                                [reel = reel_, number, size] { return reel->PixelsOf(number, size); });
    }
    if (onFrame) onFrame();
}

void VideoPlayer::Bind(Binder& bind) {
    bind("loop", loop_);
    bind("aspect", aspect_);
    bind("clip", clip_);
}

}  // namespace engine
