// All that the app lets hear. There is no other way to make a sound.
//
//   music    one track at a time, lowered while somebody speaks
//   effects  any number at once, on sources that are used again
//   voices   one at a time, the most urgent first
//
//     SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
//     SoundMgr::Instance()->PlaySystemVoice(SystemVoice::PassStart, [] { ... });
//
// Sounds are named by their addresses (SoundPath.h). What is below "guide/", "systems/" or "roles/" is a
// voice and waits its turn, also when it is played as an effect.
//
// Who waits for a voice should know what it is told:
//
//   heard to its end, or its clip is missing                          onComplete
//   refused before it began                                           onInterrupted, else onComplete
//   cut off or cancelled by a more important one                      onInterrupted only
//   the same voice plays or waits already, without a callback; a role introduces its skill;
//   all voices are reset                                              nothing
//
// The operations below that take only an onComplete say so where it also runs after an interruption.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "engine/animation/Tween.h"
#include "engine/media/AudioSource.h"
#include "foundation/SingletonMono.h"
#include "foundation/sound/SoundPath.h"
#include "foundation/sound/VoiceRequest.h"

namespace Zantor {

struct CardItem;
struct PlayerData;

class SoundMgr : public SingletonMono<SoundMgr> {
public:
    using Action = std::function<void()>;
    using Source = engine::Ref<engine::AudioSource>;
    using SourceCallback = std::function<void(Source)>;
    using ClipPtr = std::shared_ptr<engine::AudioClip>;
    using ClipCallback = std::function<void(ClipPtr)>;
    using Player = std::shared_ptr<PlayerData>;

    // Reads the settings. Once, when the texts are there.
    void Init();

    // Music. A track that plays already goes on; one that can't be found leaves the old one playing.
    void PlayMusic(const std::string& path, bool isLoop = true);
    void PauseMusic();
    void StopMusic();
    // Any object may ask for softer music, or for none, until it says otherwise.
    void SetGuideMusicDucking(const void* owner, bool active);
    void SetTemporaryMusicMute(const void* owner, bool active);
    void RefreshMusicOutputVolume();

    // Settings, 0 to 1. They are kept across runs.
    void SetVolume(float music, float sound);
    void ChangeMusicVolume(float volume, bool isSave = true);
    void ChangeSoundVolume(float volume);
    float GetSoundVolume() const { return soundVolume; }
    bool GetSoundMute() const { return isSoundMute; }

    // Effects. The callback runs at the end, or at once when there is no such sound.
    void PlaySound(const std::string& path, float soundVolume = 1, Action func = nullptr,
                   bool isNeedPause = false, bool loop = false);
    void PlayShortSound(ShortSound sound, float soundVolume = 1, Action onComplete = nullptr);
    void PlayShortSound(const std::string& path, float soundVolume = 1, Action onComplete = nullptr);
    // The caller gets the source and gives it back.
    void PlaySoundEx(const std::string& path, float soundVolume = 1, SourceCallback playCallback = nullptr,
                     bool isNeedPause = false, bool loop = false);
    void PlayLoadedSound(const ClipPtr& clip, float soundVolume = 1, SourceCallback playCallback = nullptr,
                         bool isNeedPause = false, bool loop = false);
    void RecycleAudioSource(const Source& audioSource);
    void PlayLoopShortSound(ShortSound sound, float soundVolume = 1);
    void SetLoopShortSoundSpeed(ShortSound sound, float pitch, float volume);
    void StopLoopShortSound(ShortSound sound);
    engine::Routine PrewarmSound(std::string path);  // ends when the sound can start without delay
    void GetAudioClip(const std::string& path, ClipCallback callback);

    // What the game says. A missing role or text runs onComplete at once.
    void PlaySystemVoice(SystemVoice voice, Action onComplete = nullptr,
                         std::function<bool()> canStart = nullptr);
    void PlayDiceResultVoice(bool isExtraRound, bool isTwiceSameDice);
    // Nobody speaks when several roles would at once (sameEventRoleCount).
    void PlayRoleVoice(const Player& playerData, RoleVoiceEvent voiceEvent, Action onComplete = nullptr,
                       int sameEventRoleCount = 1);
    void PlayRoleVoice(const std::string& roleName, RoleVoiceEvent voiceEvent, Action onComplete = nullptr,
                       int sameEventRoleCount = 1);
    void PlayRequiredRoleVoice(const Player& playerData, RoleVoiceEvent voiceEvent,
                               Action onComplete = nullptr, int sameEventRoleCount = 1);
    // Whose turn it is, then what to do. onComplete also runs when it is interrupted.
    void PlayRoundActionVoice(const Player& playerData, bool canUseCard, Action onComplete = nullptr);
    void PlayRequiredRoleNameVoice(const Player& playerData, Action onComplete = nullptr);
    void PlayRobotRoundVoice(const Player& player);
    void PlayRobotGotoVoice(const Player& player, const std::string& plotSound);
    void PlayGotoVoice(const std::string& plotSound, bool goto2 = false, Action onComplete = nullptr);
    void CancelGotoVoice();
    void PlayCardUseVoice(const Player& player, const CardItem* card);
    void PlayRolePassiveVoice(const Player& playerData);
    void PlayBombDuckTrapVoice();

    // Forgets every voice without telling anybody: a new game begins, or a game ends.
    void ResetVoiceRuntimeState();
    // Whether anything is being said or played, loops left out.
    bool IsPromptAudioPlaying() const;

    static std::string GetShortSoundPath(ShortSound sound);
    static std::string GetSystemVoicePath(SystemVoice voice);
    static bool IsGuideVoicePath(const std::string& path);
    static bool IsRoleVoicePath(const std::string& path);
    // What the game says is either about what to do now, or has to be heard even when it is late.
    static bool IsContextualSystemVoicePath(const std::string& path);
    static bool IsPersistentSystemVoicePath(const std::string& path);

    void OnCreated() override;
    void OnUpdate() override;

private:
    static constexpr float MusicMixGain = 0.8f;
    static constexpr float GuideMusicFactor = 0.5f;  // wins over the next
    static constexpr float VoiceSideChainMusicFactor = 0.35f;
    static constexpr double MusicReturnSeconds = 0.2;  // after a voice
    static constexpr std::size_t poolCount = 25;       // idle sources that are kept
    static constexpr double PleaseHoldPressedCooldownSeconds = 5;

    using VoicePtr = std::shared_ptr<VoiceRequest>;

    // Loading. Each clip is loaded once and each missing one asked for once.
    engine::Routine LoadLocalizedAudio(std::string path, ClipCallback callback);
    engine::Routine LoadAvailableAudio(std::string path, ClipCallback callback);

    // The pool. A source is in one of the two lists, never in both.
    Source GetUsableSoundAudioSource();
    Source StartSource(const ClipPtr& clip, float volume, bool loop);
    void MoveFromUsedToUnused(const Source& audioSource);
    engine::Routine WaitPlayEnd(Source audioSource, Action func);
    int NextLoopShortSoundVersion(ShortSound sound) { return ++loopingShortSoundVersions[sound]; }
    bool IsLoopShortSoundVersion(ShortSound sound, int version) const;

    // The voice queue.
    static bool IsBindingDevices();
    static bool IsRoleSpeaking();
    bool TryRouteManagedVoice(const std::string& path, Action onComplete);
    bool EnqueueVoice(VoicePtr request);
    void RefuseVoice(const VoicePtr& request, const char* why);
    void PlayVoiceRequest(VoicePtr request);
    void StartVoiceClip(const VoicePtr& request, const ClipPtr& clip);
    void PlayNextQueuedVoice();
    void StopCurrentVoice(bool invokeComplete, bool playQueued = true);
    void FinishCurrentVoice(bool invokeComplete, bool playQueued);
    engine::Routine WaitVoiceEnd(Source audioSource);
    template <class Fits, class Callback>
    std::vector<Action> DropVoices(Fits fits, Callback callbackOf);
    void CancelRoundActionVoices();
    void RetireRolePaymentVoice(const std::string& roleName);
    std::vector<Action> InterruptImmediateRoleVoices();
    void ApplyVoiceSideChain();
    void RestoreVoiceSideChain();
    static void InvokeVoiceCallback(const Action& callback);

    // The game's voices.
    struct ShuffleContainer {
        std::vector<std::string> clips;
        std::vector<std::string> queue;  // what is left of this round, the next one last
        std::string Next();
    };
    std::string GetShuffleClip(const std::string& key, const std::vector<std::string>& pool);
    void PlayRoleVoiceInternal(const std::string& roleName, RoleVoiceEvent voiceEvent, Action onComplete,
                               int sameEventRoleCount, VoicePriority priority);
    void PlayRoleClip(const std::string& roleName, const std::string& clipName);
    void PlayRobotVoiceSequence(std::vector<std::string> paths, std::function<bool()> isOnTheWay = nullptr,
                                std::size_t index = 0);

    std::string musicPath;
    Source musicAudioSource;
    std::vector<Source> unusedSoundAudioSourceList, usedSoundAudioSourceList;
    std::unordered_map<std::string, ClipPtr> audioClipDict;
    std::unordered_set<std::string> missingAudioPaths;
    float musicVolume = 1, soundVolume = 1, musicFadeFactor = 1;
    bool isMusicMute = false, isSoundMute = false;
    std::set<const void*> guideMusicOwners, temporaryMusicMuteOwners;
    int musicRequestVersion = 0;
    engine::Tween tween;
    bool immediateSoundsPreloaded = false;
    std::vector<Source> needPauseAudioSourceList;
    std::map<ShortSound, Source> loopingShortAudioSources;
    std::map<ShortSound, int> loopingShortSoundVersions;

    std::vector<VoicePtr> voiceQueue;  // by arrival
    VoicePtr currentVoice;             // loading or playing
    Source currentVoiceAudioSource;
    engine::RoutineHandle currentVoiceCoroutine;
    bool isVoiceSideChaining = false;
    double lastVoiceEnd = 0;  // of one that was heard
    int voiceRequestVersion = 0, guideVoiceVersion = 0;
    std::set<std::string, SoundPath::IgnoreCase> retiredRolePaymentPaths;  // refused until the next reset
    std::map<std::string, ShuffleContainer> shuffleContainers;
    std::optional<std::int64_t> _lastPleaseHoldPressedTimestamp;

public:
    // --- Uncalled: nothing in the game calls these. Those that share their steps with a living one stand
    // beside it.
    void UnPauseMusic();
    std::string ChangeMusicFadeInOut(const std::string& path, bool isLoop = true);  // gives the old path
    void SetMusicFadeFactor(float factor);
    const std::string& GetCurrentMusicPath() const { return musicPath; }
    void ChangeMusicMute(bool isMute);
    void ChangeSoundMute(bool isMute);
    float GetMusicVolume() const { return musicVolume; }
    bool GetMusicMute() const { return isMusicMute; }
    void Play3dSound(const std::string& path, engine::Vector3 position);
    void PauseAllSound();  // those that were started with isNeedPause
    void CancelPauseAllSound();
    void PlaySameDiceCashRewardVoice(int cashReward);
    static bool TryGetCashRewardVoice(int cashReward, SystemVoice& voice);
    void PlayRoundTipsVoice(const Player& playerData, Action onStarted, Action onComplete);
    void PlayRoleCardVoice(const Player& playerData, const std::vector<std::string>& clipNames,
                           const std::string& fallbackPath = {}, Action onComplete = nullptr);
    void PlayPlotNameSound(const std::string& plotSound, Action onComplete = nullptr);

    // Lets go of every source and clip.
    void DoDestroy();

private:
    engine::Routine PlayFirstAvailableRoleCardVoice(std::vector<std::string> paths, std::string fallbackPath,
                                                    Action onComplete);
    void PlayCardVoice(const std::string& path, Action onComplete);
};

}  // namespace Zantor
