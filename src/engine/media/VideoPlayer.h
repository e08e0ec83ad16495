// Plays a film into a texture, by the clock.
//
//     player.SetClip(Catalogue::Load<VideoClip>("Assets/Arts/video/skill/skill_tiaotiaowa.mp4").Result());
//     player.SetTarget(texture);
//     player.onPrepared = [&] { player.Play(); };
//     player.Prepare();
//
// The picture whose time has come is always shown, and late ones are left out, so that a stepped clock sees
// the same film as a real one. Only what somebody looks at is decoded, and the picture after it, which
// another thread does ahead. For all others the film merely takes its time.
#pragma once
#include <atomic>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>

#include "engine/core/Vectors.h"
#include "engine/scene/Component.h"

namespace engine {

class AudioClip;
class AudioSource;
class Texture;
class VideoClip;

enum class VideoAspect { FitInside, Stretch };

class VideoPlayer : public Component {
public:
    // Either a clip or a URL; each takes the place of the other, and stops what plays.
    const std::shared_ptr<VideoClip>& Clip() const { return clip_; }
    void SetClip(std::shared_ptr<VideoClip> clip);
    const std::string& Url() const { return url_; }
    void SetUrl(std::string url);

    // Where it is shown: the whole texture, what the film leaves free being clear.
    const std::shared_ptr<Texture>& Target() const { return target_; }
    void SetTarget(std::shared_ptr<Texture> target);
    VideoAspect Aspect() const { return aspect_; }

    bool IsLooping() const { return loop_; }
    void SetLooping(bool loop) { loop_ = loop; }

    // The film's own sound. Chosen before it is prepared.
    void SetSilent(bool silent) { silent_ = silent; }
    void SetVolume(float volume);
    void SetMuted(bool muted);

    void Prepare();
    bool IsPrepared() const { return reel_ != nullptr; }
    void Play();  // prepares first when nobody has
    void Stop();
    bool IsPlaying() const { return playing_; }
    double Time() const { return time_; }  // of the picture that is shown

    std::function<void()> onPrepared;
    std::function<void()> onFrame;  // a picture has come into the texture
    std::function<void()> onEnd;    // also at the end of each round of a loop
    std::function<void(const std::string& message)> onError;

    void Bind(Binder& bind) override;
    void OnEarlyUpdate() override;
    void OnDisabled() override { Stop(); }
    void OnDestroyed() override { Stop(); }

private:
    class Reel;
    struct Opened {
        std::shared_ptr<Reel> reel;
        std::shared_ptr<AudioClip> sound;
    };

    void TakeOpened();
    void ShowDue();
    void Show(std::size_t number);
    Vector2 SizeInTarget() const;
    void TellSound();

    std::shared_ptr<VideoClip> clip_;
    std::string url_;
    std::shared_ptr<Texture> target_;
    VideoAspect aspect_ = VideoAspect::FitInside;
    bool loop_ = false, silent_ = false, muted_ = false;
    float volume_ = 1;

    std::shared_ptr<std::atomic<bool>> givenUp_;
    std::future<Opened> opening_;
    std::shared_ptr<Reel> reel_;
    std::size_t come_ = 0;  // so many pictures have had their time
    bool playing_ = false;
    std::optional<double> start_;  // the clock's time at the film's beginning; none before the first picture
    double time_ = 0;
    Ref<AudioSource> source_;
};

}  // namespace engine
