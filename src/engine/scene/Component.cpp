/*
 * Passes a component's changes of state and its routines on to Scene and RoutineRunner, after
 * dropping calls that would change nothing.
 */
#include "engine/scene/Component.h"

#include "engine/scene/RoutineRunner.h"
#include "engine/scene/Scene.h"

namespace engine {

Transform& Component::GetTransform() const {
    return object_->GetTransform();
}

void Component::SetEnabled(bool enabled) {
    if (enabled == enabled_) return;
    enabled_ = enabled;
    Scene::Refresh(*this);
}

bool Component::IsActiveAndEnabled() const {
    return IsAlive() && enabled_ && object_->IsActiveInHierarchy();
}

RoutineHandle Component::StartRoutine(Routine routine) {
    return RoutineRunner::Start(*this, std::move(routine));
}

void Component::StopAllRoutines() {
    RoutineRunner::StopAll(*this);
}

void Component::Destroy() {
    if (dying_) return;
    // Set before Scene::End, so that a callback which calls Destroy again returns at once.
    dying_ = true;
    Scene::End(*this);
}

}  // namespace engine
