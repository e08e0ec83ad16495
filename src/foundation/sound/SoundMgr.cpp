// Music, settings, loading, and the effects with their pool. The voices are in SoundMgr_Queue.cpp and
// SoundMgr_Voices.cpp.
#include "foundation/sound/SoundMgr.h"

#include "engine/core/Clock.h"
#include "engine/core/Preferences.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/Localization.h"
#include "foundation/PrefsName.h"

namespace Zantor {

using namespace engine;

ZANTOR_CLASS(SoundMgr, "SoundMgr");

void SoundMgr::OnCreated() {
    musicAudioSource = &Object().Add<AudioSource>();
}

void SoundMgr::Init() {
    if (!std::exchange(immediateSoundsPreloaded, true)) {
        for (ShortSound sound : {ShortSound::ButtonLeftRight, ShortSound::ButtonConfirm,
                                 ShortSound::DiceLanding, ShortSound::DiceRolling})
            GetAudioClip(GetShortSoundPath(sound), [](ClipPtr clip) {
                if (clip) clip->LoadAudioData();
            });
    }
    musicVolume = GamePreferences::GetFloat(PrefsName::musicVolumePrefs, musicVolume);
    soundVolume = GamePreferences::GetFloat(PrefsName::soundVolumePrefs, soundVolume);
    isMusicMute = GamePreferences::GetBool(PrefsName::musicMutePrefs, isMusicMute);
    isSoundMute = GamePreferences::GetBool(PrefsName::soundMutePrefs, isSoundMute);
}

// Music.

void SoundMgr::PlayMusic(const std::string& path, bool isLoop) {
    const int version = ++musicRequestVersion;
    if (path.empty()) {
        LogWarning("BGM Is null  :  path   " + path);
        PauseMusic();
        return;
    }
    if (!musicAudioSource) return;
    // What counts is the track that is really there: musicPath may name one that never came.
    if (musicAudioSource->Clip() && musicAudioSource->Clip()->Address() == path) {
        musicPath = path;
        musicAudioSource->SetMuted(isMusicMute);
        musicAudioSource->SetLooping(isLoop);
        if (!musicAudioSource->IsPlaying() && !isMusicMute) musicAudioSource->Play();
        return;
    }
    GetAudioClip(path, [this, path, isLoop, version](ClipPtr clip) {
        if (version != musicRequestVersion || !clip || !musicAudioSource) return;
        musicPath = path;
        musicAudioSource->SetClip(clip);
        musicAudioSource->SetMuted(isMusicMute);
        musicAudioSource->SetLooping(isLoop);
        RefreshMusicOutputVolume();
        if (!isMusicMute) musicAudioSource->Play();
    });
}

void SoundMgr::PauseMusic() {
    if (musicAudioSource) musicAudioSource->Pause();
}

void SoundMgr::StopMusic() {
    ++musicRequestVersion;
    if (musicAudioSource) musicAudioSource->SetClip(nullptr);
}

void SoundMgr::SetGuideMusicDucking(const void* owner, bool active) {
    active ? (void)guideMusicOwners.insert(owner) : (void)guideMusicOwners.erase(owner);
    RefreshMusicOutputVolume();
}

void SoundMgr::SetTemporaryMusicMute(const void* owner, bool active) {
    if (active) {
        temporaryMusicMuteOwners.insert(owner);
    } else if (temporaryMusicMuteOwners.erase(owner) > 0) {
        // A film has spoken: the music comes back as after any voice.
        isVoiceSideChaining = true;
        lastVoiceEnd = Clock::RealTime();
    }
    RefreshMusicOutputVolume();
}

void SoundMgr::RefreshMusicOutputVolume() {
    if (!musicAudioSource) return;
    const float duck = !guideMusicOwners.empty() ? GuideMusicFactor
                       : isVoiceSideChaining     ? VoiceSideChainMusicFactor
                                                 : 1;
    musicAudioSource->SetVolume(
        temporaryMusicMuteOwners.empty() ? musicFadeFactor * duck * (musicVolume * MusicMixGain) : 0);
}

// Settings.

void SoundMgr::SetVolume(float music, float sound) {
    ChangeMusicVolume(music);
    ChangeSoundVolume(sound);
}

void SoundMgr::ChangeMusicVolume(float volume, bool isSave) {
    musicVolume = volume;
    RefreshMusicOutputVolume();
    if (isSave) GamePreferences::SetFloat(PrefsName::musicVolumePrefs, volume);
}

void SoundMgr::ChangeSoundVolume(float volume) {
    soundVolume = volume;
    for (auto* list : {&unusedSoundAudioSourceList, &usedSoundAudioSourceList})
        for (const Source& source : *list)
            if (source) source->SetVolume(volume);
    GamePreferences::SetFloat(PrefsName::soundVolumePrefs, volume);
}

// Loading.

void SoundMgr::GetAudioClip(const std::string& path, ClipCallback callback) {
    StartRoutine(LoadLocalizedAudio(path, std::move(callback)));
}

Routine SoundMgr::LoadLocalizedAudio(std::string path, ClipCallback callback) {
    ClipPtr clip;
    const auto take = [&clip](ClipPtr found) { clip = std::move(found); };
    if (Localization::Language() == TextLanguage::EN && SoundPath::MayBeEnglish(path))
        co_await LoadAvailableAudio(SoundPath::GetEnglishPath(path), take);
    if (!clip && !path.empty()) co_await LoadAvailableAudio(path, take);
    if (!clip && path == SoundPath::Shorts::BuySuccess)
        co_await LoadAvailableAudio("Assets/Sounds/short/buySuccess.mp3", take);
    callback(clip);
}

Routine SoundMgr::LoadAvailableAudio(std::string path, ClipCallback callback) {
    if (auto known = audioClipDict.find(path); known != audioClipDict.end()) {
        callback(known->second);
        co_return;
    }
    if (missingAudioPaths.contains(path)) {
        callback(nullptr);
        co_return;
    }
    if (!Catalogue::Exists<AudioClip>(path)) {
        missingAudioPaths.insert(path);
        if (SoundPath::StartsWith(path, "Assets/Sounds/cards") && !SoundPath::IsEnglish(path))
            LogWarning("[音效] 缺少卡片音频，保留通用用卡音效：" + path);
        callback(nullptr);
        co_return;
    }
    ClipPtr clip;
    co_await ResourceMgr::Instance()->LoadAsync<AudioClip>(
        path, ResourceMgr::Owner(&Object()), [this, path, &clip](AssetHandle<AudioClip> handle) {
            if (!handle.Succeeded()) return;
            auto [entry, isNew] = audioClipDict.emplace(path, handle.Result());
            clip = entry->second;
            if (!isNew) ResourceMgr::Instance()->Release(handle);
        });
    callback(clip);
}

Routine SoundMgr::PrewarmSound(std::string path) {
    ClipPtr clip;
    co_await LoadLocalizedAudio(path, [&clip](ClipPtr found) { clip = std::move(found); });
    if (!clip) co_return;
    clip->LoadAudioData();
    while (clip->State() == AudioClip::LoadState::Loading) co_await NextFrame();
}

// The pool.

SoundMgr::Source SoundMgr::GetUsableSoundAudioSource() {
    if (unusedSoundAudioSourceList.empty()) {
        AudioSource& made = Object().Add<AudioSource>();
        made.SetMuted(isSoundMute);
        made.SetVolume(soundVolume);
        unusedSoundAudioSourceList.push_back(&made);
    }
    Source source = unusedSoundAudioSourceList.back();
    unusedSoundAudioSourceList.pop_back();
    source->SetEnabled(true);
    usedSoundAudioSourceList.push_back(source);
    return source;
}

SoundMgr::Source SoundMgr::StartSource(const ClipPtr& clip, float volume, bool loop) {
    Source source = GetUsableSoundAudioSource();
    source->SetClip(clip);
    source->SetVolume(soundVolume * volume);
    source->SetLooping(loop);
    source->SetMuted(isSoundMute);
    source->Play();
    return source;
}

void SoundMgr::MoveFromUsedToUnused(const Source& audioSource) {
    std::erase(usedSoundAudioSourceList, audioSource);
    std::erase(needPauseAudioSourceList, audioSource);
    if (!audioSource ||
        std::ranges::find(unusedSoundAudioSourceList, audioSource) != unusedSoundAudioSourceList.end())
        return;
    if (unusedSoundAudioSourceList.size() >= poolCount) {
        audioSource->Destroy();
        return;
    }
    unusedSoundAudioSourceList.push_back(audioSource);
    audioSource->SetEnabled(false);
}

void SoundMgr::RecycleAudioSource(const Source& audioSource) {
    // The next voice may begin in here, and its owner put the new source where the old one is passed from.
    const Source source = audioSource.Get();
    if (source && currentVoice && currentVoice->ExternallyOwnedSource && source == currentVoiceAudioSource)
        StopCurrentVoice(false);
    MoveFromUsedToUnused(source);
}

// Effects.

void SoundMgr::PlaySound(const std::string& path, float soundVolume, Action func, bool isNeedPause,
                         bool loop) {
    if (!loop && !isNeedPause && TryRouteManagedVoice(path, func)) return;
    LogWarning("播放音效:" + path);
    GetAudioClip(path, [this, soundVolume, func, isNeedPause, loop](ClipPtr clip) {
        if (!clip) {
            if (func) func();
            return;
        }
        const Source source = StartSource(clip, soundVolume, loop);
        if (isNeedPause) needPauseAudioSourceList.push_back(source);
        StartRoutine(WaitPlayEnd(source, func));
    });
}

void SoundMgr::PlayShortSound(ShortSound sound, float soundVolume, Action onComplete) {
    PlayShortSound(GetShortSoundPath(sound), soundVolume, std::move(onComplete));
}

void SoundMgr::PlayShortSound(const std::string& path, float soundVolume, Action onComplete) {
    if (path.empty()) {
        if (onComplete) onComplete();
        return;
    }
    if (TryRouteManagedVoice(path, onComplete)) return;
    GetAudioClip(path, [this, soundVolume, onComplete](ClipPtr clip) {
        if (clip)
            StartRoutine(WaitPlayEnd(StartSource(clip, soundVolume, false), onComplete));
        else if (onComplete)
            onComplete();
    });
}

Routine SoundMgr::WaitPlayEnd(Source audioSource, Action func) {
    co_await Until(
        [audioSource] { return !audioSource || (!audioSource->IsPlaying() && !audioSource->IsPaused()); });
    MoveFromUsedToUnused(audioSource);
    if (func) func();
}

void SoundMgr::PlaySoundEx(const std::string& path, float soundVolume, SourceCallback playCallback,
                           bool isNeedPause, bool loop) {
    if (!loop && !isNeedPause && IsGuideVoicePath(path)) {
        auto request = std::make_shared<VoiceRequest>(path, VoicePriority::Guide);
        request->Volume = soundVolume;
        request->ExternallyOwnedSource = playCallback != nullptr;
        request->OnSourceStarted = std::move(playCallback);
        EnqueueVoice(std::move(request));
        return;
    }
    GetAudioClip(path, [this, soundVolume, playCallback, isNeedPause, loop](ClipPtr clip) {
        PlayLoadedSound(clip, soundVolume, playCallback, isNeedPause, loop);
    });
}

void SoundMgr::PlayLoadedSound(const ClipPtr& clip, float soundVolume, SourceCallback playCallback,
                               bool isNeedPause, bool loop) {
    if (!clip) return;
    const Source source = StartSource(clip, soundVolume, loop);
    if (isNeedPause) needPauseAudioSourceList.push_back(source);
    if (playCallback) playCallback(source);
}

// Looping short sounds. A start that is still loading counts only while its version does.

void SoundMgr::PlayLoopShortSound(ShortSound sound, float soundVolume) {
    if (auto playing = loopingShortAudioSources.find(sound);
        playing != loopingShortAudioSources.end() && playing->second && playing->second->IsPlaying())
        return;
    const int version = NextLoopShortSoundVersion(sound);
    const std::string path = GetShortSoundPath(sound);
    LogWarning("播放循环短音效:" + path);
    GetAudioClip(path, [this, sound, soundVolume, version](ClipPtr clip) {
        if (!IsLoopShortSoundVersion(sound, version) || !clip) return;
        Source& playing = loopingShortAudioSources[sound];
        if (playing) MoveFromUsedToUnused(playing);
        playing = StartSource(clip, soundVolume, true);
    });
}

void SoundMgr::SetLoopShortSoundSpeed(ShortSound sound, float pitch, float volume) {
    auto playing = loopingShortAudioSources.find(sound);
    if (playing == loopingShortAudioSources.end() || !playing->second) return;
    playing->second->SetPitch(pitch);
    playing->second->SetVolume(soundVolume * std::clamp(volume, 0.0f, 1.0f));
}

void SoundMgr::StopLoopShortSound(ShortSound sound) {
    NextLoopShortSoundVersion(sound);
    auto playing = loopingShortAudioSources.extract(sound);
    if (!playing || !playing.mapped()) return;
    playing.mapped()->Stop();
    playing.mapped()->SetPitch(1);
    MoveFromUsedToUnused(playing.mapped());
}

bool SoundMgr::IsLoopShortSoundVersion(ShortSound sound, int version) const {
    auto stored = loopingShortSoundVersions.find(sound);
    return stored != loopingShortSoundVersions.end() && stored->second == version;
}

}  // namespace Zantor
