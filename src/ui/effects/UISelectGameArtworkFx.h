// Light that plays over the picture of a menu card.
#pragma once
#include "engine/core/Vectors.h"

namespace engine {
class SceneObject;
}

namespace Zantor {

class UISelectGameArtworkFx {
public:
    // The index chooses the colours. The picture lies between the two corners of the card, 0 to 1, counted
    // from its lower left.
    static void Attach(engine::SceneObject& card, int index, engine::Vector2 from = {0.06f, 0.21f},
                       engine::Vector2 to = {0.94f, 0.96f}) {}
};

}  // namespace Zantor
