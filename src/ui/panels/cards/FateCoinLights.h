// The two squares between which a coin decides: they blink in turn until it lies, then only one is lit.
#pragma once
#include "engine/scene/Routine.h"

namespace Zantor::FateCoinLights {

constexpr int First = 9, Second = 27;

constexpr bool IsSide(int square) {
    return square == First || square == Second;
}

// Up to this time of the game; the last half second shows the target. The squares are as before when it ends,
// and before anything else goes on.
engine::Routine Play(double finish, int target);

}  // namespace Zantor::FateCoinLights
