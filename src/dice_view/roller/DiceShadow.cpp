/*
 * Slides a die's place along the light down to the floor and lays the shadow there.
 */
#include "dice_view/roller/DiceShadow.h"

#include "dice_view/roller/DiceMath.h"
#include "engine/render/Solid.h"
#include "engine/scene/SceneObject.h"

namespace Zantor::Dice {

void PlaceShadow(engine::SceneObject& shadow, engine::Solid* renderer, Vector3 position, Vector3 light,
                 float size, float alpha) {
    // From height 2 with light (0, 1, 1) it moves by (0, -2, -2). The light's y must not be zero.
    const Vector3 towards = DirectionOf(light), floor = position - towards * (position.y / towards.y);
    shadow.GetTransform().SetLocalPosition({floor.x, 0.002f, floor.z});
    shadow.GetTransform().SetLocalScale({size, size, 1});
    if (renderer && renderer->Material()) renderer->Material()->SetFloat("_Alpha", alpha);
}

}  // namespace Zantor::Dice
