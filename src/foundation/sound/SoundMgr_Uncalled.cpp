// What nothing in the game calls, in the order of the header. Those that share their steps with a living one
// stand beside it.
#include "engine/core/Preferences.h"
#include "foundation/PrefsName.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"

namespace Zantor {

using namespace engine;

void SoundMgr::UnPauseMusic() {
    // Nothing happens without a source or a clip, or while the music is already playing.
    if (musicAudioSource && musicAudioSource->Clip() && !musicAudioSource->IsPlaying())
        musicAudioSource->UnPause();
}

std::string SoundMgr::ChangeMusicFadeInOut(const std::string& path, bool isLoop) {
    // The earlier change is killed before musicPath is read, so a path that its takeOver writes on
    // the kill is the one returned as the old path.
    tween.Kill();
    const std::string before = musicPath;
    const auto fadeTo = [this](float factor) {
        return Tween::Value([this] { return musicFadeFactor; }, [this](float f) { SetMusicFadeFactor(f); },
                            factor, 0.3);
    };
    // Set for completion and for a kill alike, so a change that is cut short still leaves its path
    // in musicPath. The path is copied because the caller's string may be gone by then.
    const auto takeOver = [this, path] { musicPath = path; };
    Sequence change;
    change.Append(fadeTo(0));
    change.AppendInterval(0.3);
    change.AppendCallback([this, path, isLoop] { PlayMusic(path, isLoop); });
    change.Append(fadeTo(1));
    change.SetTarget(*this).OnComplete(takeOver).OnKill(takeOver);
    tween = change;
    return before;
}

void SoundMgr::SetMusicFadeFactor(float factor) {
    musicFadeFactor = factor;
    RefreshMusicOutputVolume();
}

void SoundMgr::ChangeMusicMute(bool isMute) {
    isMusicMute = isMute;
    if (musicAudioSource) musicAudioSource->SetMuted(isMute);
    GamePreferences::SetBool(PrefsName::musicMutePrefs, isMute);
    // The flag is already switched when PlayMusic runs. It gets a copy of musicPath, so its
    // argument can't change under it if the member is written meanwhile.
    if (isMute)
        PauseMusic();
    else
        PlayMusic(std::string(musicPath), true);
}

void SoundMgr::ChangeSoundMute(bool isMute) {
    isSoundMute = isMute;
    // Idle sources are switched too, so one taken up later already has the right setting.
    for (auto* list : {&unusedSoundAudioSourceList, &usedSoundAudioSourceList})
        for (const Source& source : *list)
            if (source) source->SetMuted(isMute);
    GamePreferences::SetBool(PrefsName::soundMutePrefs, isMute);
}

void SoundMgr::Play3dSound(const std::string& path, Vector3 position) {
    GetAudioClip(path, [position](ClipPtr clip) {
        if (clip) AudioSource::PlayAt(clip, position);
    });
}

void SoundMgr::PauseAllSound() {
    for (const Source& source : needPauseAudioSourceList)
        if (source) source->Pause();
}

void SoundMgr::CancelPauseAllSound() {
    for (const Source& source : needPauseAudioSourceList)
        if (source) source->UnPause();
}

void SoundMgr::PlaySameDiceCashRewardVoice(int cashReward) {
    if (SystemVoice voice; TryGetCashRewardVoice(cashReward, voice)) PlaySystemVoice(voice);
}

bool SoundMgr::TryGetCashRewardVoice(int cashReward, SystemVoice& voice) {
    const bool known = cashReward >= 100 && cashReward <= 600 && cashReward % 100 == 0;
    // Counts on Cash100 to Cash600 being consecutive: 300 gives 300 / 100 - 1 = 2, and 18 + 2 = 20
    // is Cash300. An amount such as 250 puts Cash100 into voice and returns false.
    voice =
        static_cast<SystemVoice>(static_cast<int>(SystemVoice::Cash100) + (known ? cashReward / 100 - 1 : 0));
    return known;
}

void SoundMgr::DoDestroy() {
    for (auto* list : {&unusedSoundAudioSourceList, &usedSoundAudioSourceList})
        while (!list->empty()) {
            if (list->back()) list->back()->Destroy();
            list->pop_back();
        }
    audioClipDict.clear();
    needPauseAudioSourceList.clear();
    if (musicAudioSource) musicAudioSource->Destroy();
}

// The arguments are taken by value because a coroutine can outlive those of its caller.
Routine SoundMgr::PlayFirstAvailableRoleCardVoice(std::vector<std::string> paths, std::string fallbackPath,
                                                  Action onComplete) {
    const auto moment = [this] {
        return std::pair(guideVoiceVersion,
                         GameControlMgr::haveInstance() ? GameControlMgr::Instance()->BotStateVersion() : -1);
    };
    const auto before = moment();
    for (const std::string& path : paths) {
        ClipPtr clip;
        co_await LoadLocalizedAudio(path, [&clip](ClipPtr found) { clip = std::move(found); });
        // Either version may have moved on during the load. Then the line is dropped, but
        // onComplete still runs, so that whoever waits for it can go on.
        if (moment() != before) {
            InvokeVoiceCallback(onComplete);
            co_return;
        }
        // Loading only shows that the clip exists; what gets queued is its path.
        if (clip) {
            PlayCardVoice(path, onComplete);
            co_return;
        }
    }
    PlayCardVoice(fallbackPath, onComplete);
}

}  // namespace Zantor
