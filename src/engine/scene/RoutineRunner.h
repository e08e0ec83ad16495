// Starts, resumes and ends routines. Waits are rows of one table, walked once a frame in the order in which
// the routines started; a row is touched only when its wait is over.
#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Routine.h"

namespace engine {

class RoutineRunner {
public:
    static RoutineHandle Start(Component& host, Routine routine);
    static void Stop(const std::shared_ptr<detail::Chain>& chain);
    static void StopAll(Component& host);

    // The frame's two places for them.
    static void RunFrame();
    static void RunFrameEnd();

    static std::size_t WaitingCount();
    static std::vector<Component*> Hosts();  // of all that wait, one for each

private:
    static void Resume(detail::Chain& chain);
    static bool Holds(detail::Chain& chain);  // the condition it waits for
    static void Settle(detail::Chain& chain);
    static void Finish(detail::Chain& chain, RoutineState state);
};

}  // namespace engine
