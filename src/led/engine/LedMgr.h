// The board's lights as a whole: everything off, and the fresh start that a game begins with. It also keeps
// the breath under the current player in step with his state, and logs now and then what the board is
// playing.
#pragma once
#include <map>
#include <vector>

#include "foundation/SingletonMono.h"
#include "led/engine/BoardLedController.h"
#include "led/engine/LedRunningEffectInfo.h"

namespace Zantor {

namespace Protocol {
class EffectInfo;
class Response;
}  // namespace Protocol
struct PlayerBuffChangedEvent;

class LedMgr : public SingletonMono<LedMgr> {
public:
    static constexpr int EffectQueryTimeoutMs = 3000;
    static constexpr double EFFECT_QUERY_INTERVAL_SECONDS = 180, EFFECT_QUERY_CONNECT_WAIT_SECONDS = 1;

    Zantor::BoardLedController& BoardLedController() { return _boardLedController; }

    void ExtinguishAllLights(bool stopHardwareActors);
    void StopAllHardwareActorEffects();
    void ResetGameLighting(bool stopHardwareActors);

    // What the board said last about its running effects; an answer that failed changes nothing.
    void StartEffectQueryPolling();
    void StopEffectQueryPolling();
    void LogEffectQueryResponse(const Protocol::Response* response);
    const std::vector<LedRunningEffectInfo>& RunningEffects() const { return _runningEffects; }
    const LedRunningEffectInfo* RunningEffect(int actorId) const;

    void OnStarted() override;
    void OnDestroyed() override;

private:
    void OnPlayerBuffChanged(const PlayerBuffChangedEvent& event);
    engine::Routine PollEffects();
    void QueryEffects();

    Zantor::BoardLedController _boardLedController;
    engine::RoutineHandle _effectQueryCoroutine;
    std::vector<LedRunningEffectInfo> _runningEffects;    // in the order of the report
    std::map<int, std::size_t> _runningEffectsByActorId;  // the last one of each slot
};

}  // namespace Zantor
