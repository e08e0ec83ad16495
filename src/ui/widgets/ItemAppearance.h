// How a cell comes in: a state of its template's Animator, on unscaled time. A cell whose template has no
// such state is simply there.
#pragma once
#include <string>

namespace engine {
class Component;
class SceneObject;
}  // namespace engine

namespace Zantor::ItemAppearance {

// Poses its first moment, and holds it.
void Prepare(engine::SceneObject& cell, const char* state);
// False when there is nothing to play; with a warning when only the state is missing.
bool Play(engine::Component& cell, const char* state);
void Stop(engine::SceneObject& cell);  // holds the pose
bool IsPlaying(const engine::SceneObject& cell, const char* state);

}  // namespace Zantor::ItemAppearance
