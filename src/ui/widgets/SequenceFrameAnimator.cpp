#include "ui/widgets/SequenceFrameAnimator.h"

#include <algorithm>
#include <map>

#include "engine/core/Clock.h"
#include "engine/core/Format.h"
#include "engine/core/Reset.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"
#include "foundation/assets/ResourceMgr.h"

namespace Zantor {

ZANTOR_CLASS(SequenceFrameAnimator, "SequenceFrameAnimator");

namespace {

std::map<std::string, SequenceFrameAnimator::Sprites> DiceStopFrameCache;
std::map<std::string, std::vector<engine::AssetHandle<engine::Sprite>>> DiceStopFrameHandles;
const bool forgets = engine::Reset::Also([] {
    DiceStopFrameCache.clear();
    DiceStopFrameHandles.clear();
});

}  // namespace

int SequenceFrameAnimator::FrameCount() const {
    return static_cast<int>(spriteFrames.empty() ? textureFrames.size() : spriteFrames.size());
}

// A picture that reaches the graphics card only when it is due comes late.
void SequenceFrameAnimator::SendAhead() const {
    for (auto& sprite : spriteFrames)
        if (sprite) engine::Texture::SendAhead(sprite->GetTexture());
    for (auto& texture : textureFrames)
        if (texture) engine::Texture::SendAhead(texture);
}

int SequenceFrameAnimator::Clamped(int frame) const {
    return std::clamp(frame, 0, std::max(FrameCount() - 1, 0));
}

void SequenceFrameAnimator::GoToStart() {
    currentFrame = Clamped(startFrame);
    frameTimer = 0;
}

void SequenceFrameAnimator::Play() {
    isPlaying = FrameCount() > 0;
    if (!isPlaying) return;
    if (resetOnPlay) GoToStart();
    Show();
    onPlay.Tell();
}

void SequenceFrameAnimator::PlayFromStart() {
    isPlaying = false;
    GoToStart();
    Play();
}

void SequenceFrameAnimator::Pause() {
    if (std::exchange(isPlaying, false)) onPause.Tell();
}

void SequenceFrameAnimator::Resume() {
    if (FrameCount() == 0) return;
    isPlaying = true;
    onPlay.Tell();
}

void SequenceFrameAnimator::Stop() {
    isPlaying = false;
    GoToStart();
    Show();
    onStop.Tell();
}

void SequenceFrameAnimator::SetFrames(Sprites sprites, bool restart) {
    spriteFrames = std::move(sprites);
    textureFrames.clear();
    Begin(restart);
}

void SequenceFrameAnimator::SetTextureFrames(Textures textures, bool restart) {
    textureFrames = std::move(textures);
    spriteFrames.clear();
    Begin(restart);
}

void SequenceFrameAnimator::Begin(bool restart) {
    SendAhead();
    GoToStart();
    Show();
    if (restart && playOnEnable && IsActiveAndEnabled()) Play();
}

void SequenceFrameAnimator::SetFrame(int frameIndex) {
    currentFrame = Clamped(frameIndex);
    frameTimer = 0;
    Show();
}

void SequenceFrameAnimator::OnUpdate() {
    if (!isPlaying || FrameCount() < 2 || speedScale <= 0) return;
    const float seconds = useUnscaledTime ? engine::Clock::UnscaledDelta() : engine::Clock::Delta();
    frameTimer += seconds * framesPerSecond * speedScale;
    while (frameTimer >= 1) {
        --frameTimer;
        if (!Advance()) return;
    }
}

bool SequenceFrameAnimator::Advance() {
    const bool isLast = currentFrame >= FrameCount() - 1;
    const bool ends = isLast && !loop;
    if (!ends) currentFrame = isLast ? 0 : currentFrame + 1;
    Show();
    if (!ends) return true;
    isPlaying = false;
    onComplete.Tell();
    return false;
}

void SequenceFrameAnimator::Show() {
    if (FrameCount() == 0) return;
    currentFrame = Clamped(currentFrame);
    if (!spriteFrames.empty()) {
        if (!targetImage) return;
        targetImage->SetSprite(spriteFrames[currentFrame]);
        if (setNativeSize && spriteFrames[currentFrame]) targetImage->SetNativeSize();
    } else if (targetRawImage) {
        const auto& texture = textureFrames[currentFrame];
        targetRawImage->SetTexture(texture);
        if (setNativeSize && texture)
            targetRawImage->GetTransform().SetSize({texture->Width(), texture->Height()});
    }
}

void SequenceFrameAnimator::PlayDiceStopAnimation(int diceIndex, int face) {
    speedScale = 1;
    loop = false;
    SetFrames(LoadDiceStopFrames(diceIndex, face), false);
    PlayFromStart();
}

SequenceFrameAnimator::Sprites SequenceFrameAnimator::LoadDiceStopFrames(int diceIndex, int face) {
    face = std::clamp(face, DiceFaceMin, DiceFaceMax);
    const std::string key = engine::Format(
        diceIndex == 0 ? "{0}/dice1_stop_{1}/bstz" : "{0}/dice2_stop{1}/hstz", DiceAnimRoot, face);
    if (const auto found = DiceStopFrameCache.find(key); found != DiceStopFrameCache.end())
        return found->second;
    auto& handles = DiceStopFrameHandles[key];
    auto& sprites = DiceStopFrameCache[key];
    for (int frame = 0; frame < DiceStopFrameCount; ++frame)
        sprites.push_back(BaseLoader::Instance().LoadSync(engine::Format("{0}_{1:D5}.png", key, frame),
                                                          handles.emplace_back()));
    return sprites;
}

void SequenceFrameAnimator::ClearDiceStopFrameCache() {
    for (auto& [key, handles] : DiceStopFrameHandles)
        for (auto& handle : handles)
            if (handle.IsValid()) ResourceMgr::Instance()->Release(handle);
    DiceStopFrameHandles.clear();
    DiceStopFrameCache.clear();
}

void SequenceFrameAnimator::OnCreated() {
    if (!targetImage) targetImage = Object().Get<engine::Image>();
    if (!targetRawImage) targetRawImage = Object().Get<engine::RawImage>();
    SendAhead();
    GoToStart();
    Show();
}

void SequenceFrameAnimator::OnEnabled() {
    playOnEnable ? Play() : Show();
}

void SequenceFrameAnimator::OnDisabled() {
    if (pauseOnDisable) isPlaying = false;
}

void SequenceFrameAnimator::Bind(engine::Binder& bind) {
    bind("spriteFrames", spriteFrames);
    bind("textureFrames", textureFrames);
    bind.Optional("targetImage", targetImage);
    bind.Optional("targetRawImage", targetRawImage);
    bind("framesPerSecond", framesPerSecond);
    bind("speedScale", speedScale);
    bind("playOnEnable", playOnEnable);
    bind("loop", loop);
    bind("resetOnPlay", resetOnPlay);
    bind("pauseOnDisable", pauseOnDisable);
    bind("useUnscaledTime", useUnscaledTime);
    bind("setNativeSize", setNativeSize);
    bind("startFrame", startFrame);
    bind("onPlay", onPlay.wired);
    bind("onPause", onPause.wired);
    bind("onStop", onStop.wired);
    bind("onComplete", onComplete.wired);
}

}  // namespace Zantor
