#include "engine/core/Reset.h"

#include <vector>

namespace engine {
namespace {
std::vector<std::function<void()>>& Work() {
    static std::vector<std::function<void()>> work;
    return work;
}
}  // namespace

bool Reset::Also(std::function<void()> work) {
    Work().push_back(std::move(work));
    return true;
}

void Reset::Run() {
    auto work = Work();  // it may add more
    for (auto& each : work) each();
}

}  // namespace engine
