// Draws one of several squares on the board: they are lit, a green light jumps between them, and stays on the
// target.
#pragma once
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

class AdventureBoardLights {
public:
    // Ends when the light has found the target, which stays lit until Stop.
    engine::Routine Play(std::vector<int> candidateSquares, int targetSquare,
                         std::vector<int> revealedTargets = {}) {
        co_return;
    }
    void Stop() {}
};

}  // namespace Zantor
