// One voice on its way through the queue of SoundMgr: what is to be said, how urgent it is, when it has lost
// its moment, and who wants to know what became of it.
#pragma once
#include <functional>
#include <string>

#include "engine/media/AudioSource.h"

namespace Zantor {

class UIPanelBase;

// Smaller ones come first.
enum class VoicePriority { Guide = -1, System = 0, P0 = 1, P1 = 2, P2 = 3, P3 = 4, P4 = 5, P5 = 6, P6 = 7 };

struct VoiceRequest {
    VoiceRequest(std::string path, VoicePriority priority, std::function<void()> onComplete = nullptr);

    std::string Path;
    VoicePriority Priority;
    std::function<void()> OnComplete;  // it was heard, or can't be
    std::function<void()> OnStarted;
    std::function<bool()> CanStart;       // asked before its clip is loaded, and again then
    std::function<void()> OnInterrupted;  // it was refused, cut off or cancelled
    std::function<void(engine::Ref<engine::AudioSource>)> OnSourceStarted;
    bool ExternallyOwnedSource = false;  // whoever got the source gives it back with RecycleAudioSource
    float Volume = 1;
    bool IsGotoVoice = false, IsRoundActionVoice = false, IsCardUseVoice = false;
    bool MustComplete = false;  // never loses its moment
    bool Started = false;

    // Nobody waits for it, and it is too late for it: ten seconds have passed, the turn has moved on, or the
    // panel that it belonged to is no longer what it was.
    bool IsStale() const;

private:
    float requestedAt;
    int gameVersion = -1;
    engine::Ref<UIPanelBase> panel;
    bool hasPanel = false;
    int panelVersion = -1;
};

}  // namespace Zantor
