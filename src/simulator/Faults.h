// What can go wrong between the app and one device, on demand.
#pragma once
#include <map>

namespace simulator {

struct Faults {
    double delay = 0;            // seconds more for every answer
    int lostAnswers = 0;         // so many of the next answers never arrive
    std::map<int, int> refused;  // the status that a command is answered with
    bool unreachable = false;    // connections fail
};

}  // namespace simulator
