// The board's lights while somebody is beamed away: they run round it once, and then on to where he lands or
// to the squares that he may choose from. Without either they run round it twice.
#pragma once
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

struct TeleportLights {
    // For a show of so many seconds. Squares that the board doesn't have are left out.
    TeleportLights(float seconds, int target, std::vector<int> candidates);

    // How long they take, in whole steps of the board: the show is stretched to that.
    float Seconds() const { return static_cast<float>(steps * stepMs) / 1000; }
    // The lights are as before when it ends, but for the candidates: they stay white once all were shown.
    static engine::Routine Play(TeleportLights lights);

    std::vector<int> candidates;  // in their order on the board, each once
    int target;                   // -1 for none
    int stepMs, steps;

private:
    void Log() const;
    engine::Routine RunTo(int from, int count) const;
    engine::Routine ShowCandidates() const;
    engine::Routine ApproachTarget() const;
};

}  // namespace Zantor
