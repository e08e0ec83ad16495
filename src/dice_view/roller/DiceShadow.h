// The soft shadow of a die: a flat square on the floor, where the light through the die's middle meets it.
#pragma once
#include "engine/core/Vectors.h"

namespace engine {
class SceneObject;
class Solid;
}  // namespace engine

namespace Zantor::Dice {

// The position is the die's; the light's direction leads towards it, upwards.
void PlaceShadow(engine::SceneObject& shadow, engine::Solid* renderer, engine::Vector3 position,
                 engine::Vector3 light, float size, float alpha);

}  // namespace Zantor::Dice
