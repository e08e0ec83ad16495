// The parts of a screen jump up one after the other, a little too large, and settle. One of them, the
// artwork, then goes on breathing.
#pragma once
#include <vector>

#include "engine/animation/Tween.h"

namespace Zantor {

struct PartsEntrance {
    double between = 0.065, grow = 0.25,
           arrive = 0.36;  // seconds: from one part to the next, its growth, its way
    float tooLarge = 1.1f, tooSmall = 0.97f;
    float above = 24, below = 20;  // the first part comes from above, the others from below
    std::size_t artwork = 1;

    // They end with the owner's showing.
    void Play(const engine::Component& owner,
              const std::vector<engine::Ref<engine::SceneObject>>& parts) const;
};

}  // namespace Zantor
