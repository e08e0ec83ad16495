// One-shot timers in game time, each bound to a scene object: when that is gone, the timer goes without a
// sound.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "foundation/SingletonMono.h"

namespace Zantor {

struct TimerCounter {
    std::function<void(const std::string& owner)> _Del;
    float _DelayTime = 0;
    float _DeltaTime = 0;
    std::string _Owner;
    engine::Ref<engine::SceneObject> _DelObj;

    float GetLeftTime() const { return _DelayTime - _DeltaTime; }
    void SetCallBack(std::function<void(const std::string&)> callback) { _Del = std::move(callback); }
};

class TimerManager : public SingletonMono<TimerManager> {
public:
    static constexpr int UpdateOrder = -100;
    using Callback = std::function<void(const std::string& owner)>;

    // None when the object is gone. A timer with the same, non-empty owner name is armed again in place of a
    // new one.
    std::shared_ptr<TimerCounter> AddTimerCounter(float time, Callback del,
                                                  engine::Ref<engine::SceneObject> obj,
                                                  const std::string& owner = "");
    void RemoveTimer(const std::string& owner);
    std::shared_ptr<TimerCounter> GetTimerCounter(const std::string& owner) const;
    void Clear() { _Timers.clear(); }
    std::size_t Count() const { return _Timers.size(); }

    void OnUpdate() override;

private:
    std::vector<std::shared_ptr<TimerCounter>> _Timers;
};

}  // namespace Zantor
