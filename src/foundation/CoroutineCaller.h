// The shared host for routines that outlive whoever started them.
#pragma once
#include "foundation/SingletonMono.h"

namespace Zantor {

class CoroutineCaller : public SingletonMono<CoroutineCaller> {
public:
    engine::RoutineHandle Call(engine::Routine routine) { return StartRoutine(std::move(routine)); }
    void Stop(const engine::RoutineHandle& handle) { handle.Stop(); }
};

}  // namespace Zantor
