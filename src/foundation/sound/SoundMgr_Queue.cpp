// The queue of voices. One is current, from the moment its clip is asked for until it ends; the others wait.
// Whoever cancels the current one may speak before them; if he doesn't, the next one begins in OnUpdate.
// While a role speaks nobody who waits begins.
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/InputHolds.h"
#include "ui/panels/setup/UIRoleSkill.h"

namespace Zantor {

using namespace engine;

bool SoundMgr::IsGuideVoicePath(const std::string& path) {
    return SoundPath::StartsWith(path, "Assets/Sounds/guide/");
}

bool SoundMgr::IsRoleVoicePath(const std::string& path) {
    return SoundPath::StartsWith(path, "Assets/Sounds/roles/");
}

bool SoundMgr::IsContextualSystemVoicePath(const std::string& path) {
    const std::string_view same = SoundPath::Systems::ChargeSamePiece;
    return SoundPath::StartsWith(path, "Assets/Sounds/systems/please") ||
           (path.size() == same.size() && SoundPath::StartsWith(path, same));
}

bool SoundMgr::IsPersistentSystemVoicePath(const std::string& path) {
    return SoundPath::StartsWith(path, "Assets/Sounds/systems/") && !IsContextualSystemVoicePath(path);
}

bool SoundMgr::IsBindingDevices() {
    if (!GameControlMgr::haveInstance()) return false;
    const GameMainProcedure procedure = GameControlMgr::Instance()->MainProcedure();
    return procedure == GameMainProcedure::BindDice || procedure == GameMainProcedure::BindPiece;
}

// In its film, or as it asks for its card. Neither waits its turn here.
bool SoundMgr::IsRoleSpeaking() {
    return InputHolds::Any();
}

bool SoundMgr::IsPromptAudioPlaying() const {
    return currentVoice || !voiceQueue.empty() ||
           std::ranges::any_of(usedSoundAudioSourceList, [](const Source& source) {
               return source && !source->IsLooping() && source->IsPlaying();
           });
}

// Entering.

bool SoundMgr::TryRouteManagedVoice(const std::string& path, Action onComplete) {
    VoicePriority priority;
    if (IsGuideVoicePath(path))
        priority = VoicePriority::Guide;
    else if (SoundPath::StartsWith(path, "Assets/Sounds/systems/"))
        priority = VoicePriority::System;
    else if (IsRoleVoicePath(path))
        priority = VoicePriority::P5;
    else
        return false;
    EnqueueVoice(std::make_shared<VoiceRequest>(path, priority, std::move(onComplete)));
    return true;
}

bool SoundMgr::EnqueueVoice(VoicePtr request) {
    if (retiredRolePaymentPaths.contains(request->Path)) {
        RefuseVoice(request, "its role is bankrupt");
        return false;
    }
    if (UIRoleSkill::IsBindingInputBlocked()) {
        LogInfo("[Voice] {0} is dropped: a role introduces its skill", request->Path);
        return false;
    }
    if (request->Path.empty()) {
        if (request->OnComplete) request->OnComplete();
        return false;
    }
    if (request->IsStale()) {
        RefuseVoice(request, "it comes too late");
        return false;
    }
    if (IsBindingDevices()) {
        const std::vector<Action> interrupted = InterruptImmediateRoleVoices();
        PlayVoiceRequest(request);
        for (const Action& callback : interrupted) InvokeVoiceCallback(callback);
        return true;
    }

    if (request->IsCardUseVoice) CancelRoundActionVoices();
    if (!request->IsCardUseVoice && !request->OnComplete && request->Priority != VoicePriority::Guide) {
        const bool plays = currentVoice && currentVoice->Path == request->Path;
        if (plays || std::ranges::any_of(voiceQueue, [&](const VoicePtr& waiting) {
                return waiting->Path == request->Path && !waiting->IsStale();
            })) {
            LogInfo("[Voice] {0} is dropped: it {1} already", request->Path, plays ? "plays" : "waits");
            return false;
        }
    }
    if (currentVoice)
        voiceQueue.push_back(std::move(request));
    else
        PlayVoiceRequest(std::move(request));
    return true;
}

void SoundMgr::RefuseVoice(const VoicePtr& request, const char* why) {
    LogInfo("[Voice] {0} is refused: {1}", request->Path, why);
    InvokeVoiceCallback(request->OnInterrupted ? request->OnInterrupted : request->OnComplete);
}

// Playing.

void SoundMgr::PlayVoiceRequest(VoicePtr request) {
    const bool stale = request->IsStale();
    if (stale || (request->CanStart && !request->CanStart())) {
        RefuseVoice(request, stale ? "it comes too late" : "its moment has passed");
        if (!currentVoice) PlayNextQueuedVoice();
        return;
    }
    request->Started = true;
    currentVoice = request;
    const int version = ++voiceRequestVersion;
    ApplyVoiceSideChain();
    GetAudioClip(request->Path, [this, request, version](ClipPtr clip) {
        if (version == voiceRequestVersion && currentVoice == request) StartVoiceClip(request, clip);
    });
}

void SoundMgr::StartVoiceClip(const VoicePtr& request, const ClipPtr& clip) {
    if (!clip || (request->CanStart && !request->CanStart())) {
        LogInfo("[Voice] {0} is passed over: {1}", request->Path,
                clip ? "its moment has passed" : "there is no such clip");
        FinishCurrentVoice(true, true);
        return;
    }
    const Source source = StartSource(clip, request->Volume, false);
    currentVoiceAudioSource = source;
    currentVoiceCoroutine = StartRoutine(WaitVoiceEnd(source));
    if (request->OnStarted) request->OnStarted();
    if (request->OnSourceStarted) request->OnSourceStarted(source);
}

Routine SoundMgr::WaitVoiceEnd(Source audioSource) {
    co_await NextFrame();  // the voice is made known before its end is
    co_await Until([audioSource] { return !audioSource || !audioSource->IsPlaying(); });
    if (audioSource && !(currentVoice && currentVoice->ExternallyOwnedSource))
        MoveFromUsedToUnused(audioSource);
    FinishCurrentVoice(true, true);
}

void SoundMgr::PlayNextQueuedVoice() {
    if (voiceQueue.empty() || IsRoleSpeaking()) return;
    auto next =
        std::ranges::min_element(voiceQueue, {}, [](const VoicePtr& voice) { return voice->Priority; });
    VoicePtr request = *next;
    voiceQueue.erase(next);
    PlayVoiceRequest(std::move(request));
}

void SoundMgr::StopCurrentVoice(bool invokeComplete, bool playQueued) {
    if (!currentVoice) return;
    ++voiceRequestVersion;
    StopRoutine(currentVoiceCoroutine);
    if (const Source source = currentVoiceAudioSource) {
        source->Stop();
        if (!currentVoice->ExternallyOwnedSource) MoveFromUsedToUnused(source);
    }
    FinishCurrentVoice(invokeComplete, playQueued);
}

void SoundMgr::FinishCurrentVoice(bool invokeComplete, bool playQueued) {
    const Action onComplete = currentVoice ? currentVoice->OnComplete : nullptr;
    if (currentVoiceAudioSource) lastVoiceEnd = Clock::RealTime();
    currentVoice = nullptr;
    currentVoiceAudioSource = nullptr;
    currentVoiceCoroutine = {};
    RestoreVoiceSideChain();
    if (invokeComplete) InvokeVoiceCallback(onComplete);
    if (playQueued && !currentVoice) PlayNextQueuedVoice();
}

// Dropping.

// Takes what fits out of the queue, from its end, then stops the current voice if that fits, too. Gives the
// callbacks of those that went; they may begin new voices, so they run when all is done.
template <class Fits, class Callback>
std::vector<SoundMgr::Action> SoundMgr::DropVoices(Fits fits, Callback callbackOf) {
    std::vector<Action> callbacks;
    const auto drop = [&](const VoicePtr& voice) {
        LogInfo("[Voice] {0} is cut off", voice->Path);
        callbacks.push_back(callbackOf(*voice));
    };
    for (std::size_t i = voiceQueue.size(); i-- > 0;) {
        if (!fits(*voiceQueue[i])) continue;
        drop(voiceQueue[i]);
        voiceQueue.erase(voiceQueue.begin() + static_cast<std::ptrdiff_t>(i));
    }
    if (currentVoice && fits(*currentVoice)) {
        drop(currentVoice);
        StopCurrentVoice(false, false);
    }
    return callbacks;
}

void SoundMgr::CancelRoundActionVoices() {
    for (const Action& callback :
         DropVoices([](const VoiceRequest& voice) { return voice.IsRoundActionVoice; },
                    [](const VoiceRequest& voice) { return voice.OnInterrupted; }))
        InvokeVoiceCallback(callback);
}

void SoundMgr::RetireRolePaymentVoice(const std::string& roleName) {
    for (auto& path : SoundPath::Roles::GetEventSounds(roleName, RoleVoiceEvent::TollPay))
        retiredRolePaymentPaths.insert(path);
    for (const Action& callback :
         DropVoices([&](const VoiceRequest& voice) { return retiredRolePaymentPaths.contains(voice.Path); },
                    [](const VoiceRequest& voice) {
                        return voice.OnInterrupted ? voice.OnInterrupted : voice.OnComplete;
                    }))
        InvokeVoiceCallback(callback);
}

std::vector<SoundMgr::Action> SoundMgr::InterruptImmediateRoleVoices() {
    std::vector<Action> callbacks;
    for (const VoicePtr& voice : voiceQueue) callbacks.push_back(voice->OnInterrupted);
    voiceQueue.clear();
    if (currentVoice) callbacks.push_back(currentVoice->OnInterrupted);
    ++guideVoiceVersion;
    StopCurrentVoice(false, false);
    return callbacks;
}

void SoundMgr::ResetVoiceRuntimeState() {
    ++guideVoiceVersion;
    StopCurrentVoice(false, false);
    voiceQueue.clear();
    retiredRolePaymentPaths.clear();
    shuffleContainers.clear();
}

void SoundMgr::OnUpdate() {
    // Whoever acts needs no more telling. A name is right in any case, but never above another voice.
    if (currentVoice) {
        const bool isAnswered = IsContextualSystemVoicePath(currentVoice->Path) && currentVoice->CanStart &&
                                !currentVoice->CanStart();
        if (currentVoice->IsRoundActionVoice && (isAnswered || IsRoleSpeaking()))
            CancelRoundActionVoices();
        else if (isAnswered)
            StopCurrentVoice(true);
    }
    std::erase_if(voiceQueue, [](const VoicePtr& voice) {
        const bool stale = voice->IsStale();
        if (stale) LogInfo("[Voice] {0} is dropped: its moment has passed", voice->Path);
        return stale;
    });
    if (!currentVoice) PlayNextQueuedVoice();
    RestoreVoiceSideChain();
}

void SoundMgr::ApplyVoiceSideChain() {
    if (!musicAudioSource || isVoiceSideChaining) return;
    isVoiceSideChaining = true;
    RefreshMusicOutputVolume();
}

// Between two voices the music stays low.
void SoundMgr::RestoreVoiceSideChain() {
    if (!musicAudioSource || !isVoiceSideChaining || currentVoice ||
        Clock::RealTime() - lastVoiceEnd < MusicReturnSeconds)
        return;
    isVoiceSideChaining = false;
    RefreshMusicOutputVolume();
}

void SoundMgr::InvokeVoiceCallback(const Action& callback) {
    if (callback) Guarded("a voice's callback", callback);
}

}  // namespace Zantor
