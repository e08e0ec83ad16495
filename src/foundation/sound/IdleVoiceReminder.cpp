#include "foundation/sound/IdleVoiceReminder.h"

#include "engine/core/Clock.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/sound/SoundMgr.h"

namespace Zantor {

void IdleVoiceReminder::Start(engine::Component* owner, float interval, std::function<bool()> isValid,
                              std::function<bool()> canRemind, std::function<void()> play) {
    Stop();
    if (!owner) return;
    this->owner = owner;
    routine =
        owner->StartRoutine(Remind(interval, std::move(isValid), std::move(canRemind), std::move(play)));
}

void IdleVoiceReminder::Stop() {
    if (owner) owner->StopRoutine(routine);
    routine = {};
    owner = nullptr;
    elapsed = 0;
}

engine::Routine IdleVoiceReminder::Remind(float interval, std::function<bool()> isValid,
                                          std::function<bool()> canRemind, std::function<void()> play) {
    for (;;) {
        co_await engine::NextFrame();
        if (!owner || !owner->IsActiveAndEnabled() || !isValid()) break;
        if (!canRemind() || SoundMgr::Instance()->IsPromptAudioPlaying() ||
            GameUIMgr::Instance()->IsActive("UIMenu") || GameUIMgr::Instance()->IsActive("UIDisconnectBLE") ||
            UIPanelMgr::IsChargeTips()) {
            elapsed = 0;
            continue;
        }
        elapsed += engine::Clock::Delta();
        if (elapsed < interval) continue;
        elapsed = 0;
        play();
    }
    routine = {};
}

}  // namespace Zantor
