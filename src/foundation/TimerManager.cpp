/*
 * Keeps shared counters in a vector, so the one handed to a caller is the one OnUpdate advances. A
 * counter that reaches its delay runs its callback, if it has one, and leaves the list. A
 * non-empty owner name serves as the key for finding, arming again and removing.
 */
#include "foundation/TimerManager.h"

#include <algorithm>

#include "engine/core/Clock.h"

namespace Zantor {

std::shared_ptr<TimerCounter> TimerManager::AddTimerCounter(float time, Callback del,
                                                            engine::Ref<engine::SceneObject> obj,
                                                            const std::string& owner) {
    if (!obj) return nullptr;
    auto timer = owner.empty() ? nullptr : GetTimerCounter(owner);
    if (!timer) timer = _Timers.emplace_back(std::make_shared<TimerCounter>());
    *timer = {std::move(del), time, 0, owner, std::move(obj)};
    return timer;
}

void TimerManager::RemoveTimer(const std::string& owner) {
    if (owner.empty()) return;
    // An unknown owner gives a null pointer, which matches no stored timer, so nothing is erased.
    auto found = std::find(_Timers.begin(), _Timers.end(), GetTimerCounter(owner));
    if (found != _Timers.end()) _Timers.erase(found);
}

std::shared_ptr<TimerCounter> TimerManager::GetTimerCounter(const std::string& owner) const {
    for (auto& timer : _Timers)
        if (timer->_Owner == owner) return timer;
    return nullptr;
}

// From the last to the first: callbacks may add timers, which wait for the next frame, and may take any away.
void TimerManager::OnUpdate() {
    const float delta = engine::Clock::Delta();
    for (std::size_t i = _Timers.size(); i-- > 0;) {
        // A callback may have shortened the list: if timer 3 of 5 calls Clear, index 2 is already
        // past the end.
        if (i >= _Timers.size()) continue;
        auto timer = _Timers[i];
        if (timer->_DelObj) {
            timer->_DeltaTime += delta;
            if (timer->_DeltaTime < timer->_DelayTime) continue;
            if (auto callback = timer->_Del) engine::Guarded("a timer", [&] { callback(timer->_Owner); });
        }
        std::erase(_Timers, timer);
    }
}

}  // namespace Zantor
