// What a used card still shows on the board while the turn goes on. It ends with the turn's present state.
#pragma once
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

class CardUseAfterEffect {
public:
    static void Play(engine::Routine effect);
    static void StopAll();

    // Forgets those that run, without stopping them.
    static void Reset() { active.clear(); }

private:
    static inline std::vector<engine::RoutineHandle> active;
    static inline int stops_ = 0;
};

}  // namespace Zantor
