/*
 * Takes a snapshot of the moment a voice is asked for (the clock, the game's state version, the
 * panel on top and its show version) and later compares it with the present to tell whether the
 * voice comes too late. The constructor records and IsStale compares, changing nothing. A Guide
 * request, or one with an OnComplete, gets no panel and doesn't go stale.
 */
#include "foundation/sound/VoiceRequest.h"

#include "engine/core/Clock.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "ui/panels/setup/UISetting.h"

namespace Zantor {
namespace {

constexpr float LongestWait = 10;  // seconds of real time

int GameVersion() {
    return GameControlMgr::haveInstance() ? GameControlMgr::Instance()->BotStateVersion() : -1;
}

// The topmost open panel; of equals the one that was loaded last.
const PanelLoadInfo* TopPanel() {
    const PanelLoadInfo* top = nullptr;
    if (!GameUIMgr::haveInstance()) return nullptr;
    for (auto& info : GameUIMgr::Instance()->GetAllActivePanelInfo()) {
        // A voice asked for while the settings are open belongs to the panel beneath them.
        if (dynamic_cast<UISetting*>(info.panelScript.Get())) continue;
        if (!top || info.depth >= top->depth) top = &info;
    }
    return top;
}

}  // namespace

VoiceRequest::VoiceRequest(std::string path, VoicePriority priority, std::function<void()> onComplete)
    : Path(std::move(path)),
      Priority(priority),
      OnComplete(std::move(onComplete)),
      MustComplete(SoundMgr::IsPersistentSystemVoicePath(Path)),
      requestedAt(static_cast<float>(engine::Clock::RealTime())),
      gameVersion(GameVersion()) {
    if (Priority == VoicePriority::Guide || OnComplete) return;
    const PanelLoadInfo* top = TopPanel();
    if (!top || !top->panelScript) return;
    panel = top->panelScript;
    // An empty panel reference alone couldn't tell a request that never had a panel from one whose
    // panel is gone.
    hasPanel = true;
    panelVersion = panel->BotShowVersion();
}

bool VoiceRequest::IsStale() const {
    if (Started || MustComplete || Priority == VoicePriority::Guide || OnComplete) return false;
    if (static_cast<float>(engine::Clock::RealTime()) - requestedAt > LongestWait) return true;
    // Without a manager GameVersion gives -1, which would pass for a turn that has moved on; hence
    // the check.
    if (GameControlMgr::haveInstance() && GameVersion() != gameVersion) return true;
    return hasPanel && (!panel || !panel->IsActiveAndEnabled() || panel->BotShowVersion() != panelVersion);
}

}  // namespace Zantor
