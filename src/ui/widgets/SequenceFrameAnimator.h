// Plays a row of pictures, as sprites in an Image or textures in a RawImage of the same object:
//
//     <Image.SequenceFrameAnimator spriteFrames="shows/fire_1, shows/fire_2, shows/fire_3"
//     framesPerSecond="12"/>
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "ui/widgets/LayoutEvent.h"

namespace engine {
class Image;
class RawImage;
class Sprite;
class Texture;
}  // namespace engine

namespace Zantor {

class SequenceFrameAnimator : public engine::Component {
public:
    using Sprites = std::vector<std::shared_ptr<engine::Sprite>>;
    using Textures = std::vector<std::shared_ptr<engine::Texture>>;

    static constexpr int DiceFaceMin = 1, DiceFaceMax = 6, DiceStopFrameCount = 24;
    static constexpr const char* DiceAnimRoot = "Assets/Arts/UI/diceAnim";

    LayoutEvent onPlay, onPause, onStop, onComplete;

    int FrameCount() const;
    int CurrentFrame() const { return currentFrame; }
    bool IsPlaying() const { return isPlaying; }
    float FramesPerSecond() const { return framesPerSecond; }
    void SetSpeed(float fps) { framesPerSecond = std::max(fps, 0.01f); }
    float SpeedScale() const { return speedScale; }
    void SetSpeedScale(float scale) { speedScale = std::max(scale, 0.0f); }  // 0 holds the picture
    void SetLoop(bool value) { loop = value; }

    void Play();
    void PlayFromStart();
    void Pause();
    void Resume();
    void Stop();
    void SetFrames(Sprites sprites, bool restart = true);
    void SetTextureFrames(Textures textures, bool restart = true);
    void SetFrame(int frameIndex);

    // How a die comes to rest: die 0 or 1, face 1 to 6. The pictures stay loaded until the cache is cleared.
    void PlayDiceStopAnimation(int diceIndex, int face);
    static Sprites LoadDiceStopFrames(int diceIndex, int face);
    static void ClearDiceStopFrameCache();

    void Bind(engine::Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;

private:
    int Clamped(int frame) const;
    bool Advance();  // false when that ended it
    void GoToStart();
    void SendAhead() const;
    void Begin(bool restart);
    void Show();

    Sprites spriteFrames;  // if there are any, the textures don't count
    Textures textureFrames;
    engine::Ref<engine::Image> targetImage;
    engine::Ref<engine::RawImage> targetRawImage;
    float framesPerSecond = 30, speedScale = 1;
    bool playOnEnable = true, loop = true, resetOnPlay = true, pauseOnDisable = true;
    bool useUnscaledTime = false, setNativeSize = false;
    int startFrame = 0;

    int currentFrame = 0;
    float frameTimer = 0;  // parts of a frame
    bool isPlaying = false;
};

}  // namespace Zantor
