// Brings what lives for the whole process back to its first state, so that tests (and nobody else) can start
// the app many times in one process.
#pragma once
#include <functional>

namespace engine {

class Reset {
public:
    // The work is done at every Run, in the order of adding.
    static bool Also(std::function<void()> work);
    static void Run();
};

}  // namespace engine
