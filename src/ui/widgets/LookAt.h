// Lets a figure follow something with its face. To be called in every frame: a face needs a moment to turn.
//
//     LookAt(*figure, die->GetTransform().Position());
#pragma once
#include "engine/core/Vectors.h"

namespace engine {
class SceneObject;
}  // namespace engine

namespace Zantor {

void LookAt(engine::SceneObject& figure, const engine::Vector3& place);

}  // namespace Zantor
