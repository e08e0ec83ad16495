// Says a prompt again when nobody has acted for a while. Whoever waits for the players owns one, and calls
// ResetDelay whenever they do something.
#pragma once
#include <functional>

#include "engine/scene/Component.h"

namespace Zantor {

class IdleVoiceReminder {
public:
    // Runs until Stop, until the owner is disabled or gone, or until isValid says no. The count starts anew
    // whenever canRemind says no, something is being said, the menu is open, the board is lost, or dice or a
    // piece are to be charged.
    void Start(engine::Component* owner, float interval, std::function<bool()> isValid,
               std::function<bool()> canRemind, std::function<void()> play);
    void Stop();
    void ResetDelay() { elapsed = 0; }

    IdleVoiceReminder() = default;
    IdleVoiceReminder(const IdleVoiceReminder&) = delete;
    ~IdleVoiceReminder() { Stop(); }

private:
    engine::Routine Remind(float interval, std::function<bool()> isValid, std::function<bool()> canRemind,
                           std::function<void()> play);

    engine::Ref<engine::Component> owner;
    engine::RoutineHandle routine;
    float elapsed = 0;  // game seconds without anybody acting
};

}  // namespace Zantor
