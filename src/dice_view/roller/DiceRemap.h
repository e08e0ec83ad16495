// A recorded throw ends on one face. The model is turned within it, so that another one ends there.
#pragma once
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/scene/SceneObject.h"

namespace Zantor::Dice {

// The middles of faces 1 to 6, on the model.
using FaceAnchors = std::vector<engine::Ref<engine::SceneObject>>;

// The face, 1 to 6, that looks most nearly that way as the die stands now.
int TopFace(const engine::SceneObject& body, const FaceAnchors& anchors, engine::Vector3 up);

// How the model has to be turned within the body, so that the face is on top when the body has this rotation.
// The remap object, which does it, is left unturned.
engine::Quaternion RemapToTop(engine::SceneObject& body, engine::SceneObject& remap,
                              const FaceAnchors& anchors, int face, engine::Quaternion rotation,
                              engine::Vector3 up);

}  // namespace Zantor::Dice
