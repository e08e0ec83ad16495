// The lights of moves, properties, cards, traps and lasting states, each by a name, on a board with a game
// under way: for looking at them (tools/light_shot, tests/led/lights.txt) and for trying them all. A new
// sequence gets its line in LightSamples.cpp.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"

namespace Zantor {

struct LightSample {
    std::string name;
    std::function<engine::Routine()> play;  // first puts on the board what the lights are about
    std::vector<int> staysLit = {};         // squares that the lights leave in a colour of their own

    static const std::vector<LightSample>& All();
    static const std::vector<std::string>& Panels();  // those that samples open; they must be real

    // Where the four players stand, and what lies and belongs to whom. It takes a second until the current
    // player's square breathes.
    static constexpr int Places[] = {5, 14, 22, 31};
    static void LayBoard();
};

}  // namespace Zantor
