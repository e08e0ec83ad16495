// Plays one clip at a time. It plays by the clock, at its pitch, whether anybody hears it or not: so a sound
// always ends, and tests that step the clock know when.
//
//     AudioSource& source = object.Add<AudioSource>();
//     source.SetClip(Catalogue::Load<AudioClip>("Assets/Sounds/short/coin.wav").Result());
//     source.Play();
//     co_await Until([&] { return !source.IsPlaying(); });
//
// A clip that is not decoded yet begins when it is. A disabled source is silent and stopped; a muted one runs
// on silently.
#pragma once
#include <memory>
#include <optional>

#include "engine/media/AudioClip.h"
#include "engine/scene/Component.h"

namespace engine {

class AudioSource : public Component {
public:
    const std::shared_ptr<AudioClip>& Clip() const { return clip_; }
    void SetClip(std::shared_ptr<AudioClip> clip);  // stops the one before
    float Volume() const { return volume_; }
    void SetVolume(float volume);  // 0 to 1
    float Pitch() const { return pitch_; }
    void SetPitch(float pitch);  // 0.05 to 3
    bool IsLooping() const { return loop_; }
    void SetLooping(bool loop);
    bool IsMuted() const { return muted_; }
    void SetMuted(bool muted);

    void Play();  // from the start, or on from a pause
    void Pause();
    void UnPause();
    void Stop();
    bool IsPlaying() const;  // neither paused nor at its end
    bool IsPaused() const { return state_ == State::Paused; }

    // Seconds into the clip.
    double Position() const;
    void SetPosition(double seconds);

    // Plays a clip once at a place of the app's scene, on a source that goes by itself.
    static void PlayAt(std::shared_ptr<AudioClip> clip, Vector3 position);

    void OnCreated() override;
    void OnDisabled() override { Stop(); }
    void OnDestroyed() override;

private:
    enum class State { Stopped, Waiting, Playing, Paused };

    static void UpdateAll();
    void Update();
    void Begin();
    void End(bool cut);
    void LetGo(bool silenced);
    double PassedSince() const;
    void Hold();      // takes the position over before something changes
    void Tell();      // tells the loudspeaker volume, pitch and loop
    void MoveOver();  // goes on at another loudspeaker

    std::shared_ptr<AudioClip> clip_;
    float volume_ = 1, pitch_ = 1;
    bool loop_ = false, muted_ = false, goesByItself_ = false;
    State state_ = State::Stopped;
    double position_ = 0, since_ = 0;  // the place in the clip at this real time
    std::optional<std::size_t> played_;
    unsigned speaker_ = 0;  // the loudspeaker's number for it, while it plays
};

}  // namespace engine
