#include "foundation/MainThreadQueueMgr.h"

#include <algorithm>
#include <deque>
#include <mutex>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/scene/Scene.h"
#include "foundation/RuntimeShutdown.h"

namespace Zantor {
namespace {

// Both outlive every instance: work waits in the queue until one drains it.
struct Queue {
    std::mutex lock;
    std::deque<std::function<void()>> actions;

    std::function<void()> Take() {
        std::lock_guard guard(lock);
        if (actions.empty()) return nullptr;
        auto action = std::move(actions.front());
        actions.pop_front();
        return action;
    }
};

Queue& The() {
    static auto* queue = new Queue;
    return *queue;
}

const bool reset = engine::Reset::Also([] {
    std::lock_guard guard(The().lock);
    The().actions.clear();
});

}  // namespace

void MainThreadQueueMgr::Enqueue(std::function<void()> action) {
    if (!action) return;
    std::lock_guard guard(The().lock);
    The().actions.push_back(std::move(action));
}

const engine::Ref<MainThreadQueueMgr>& MainThreadQueueMgr::Instance() {
    if (!instance) instance = engine::Scene::App().FindComponent<MainThreadQueueMgr>();
    if (!instance) engine::Scene::App().Create("MainThreadQueueMgr").Add<MainThreadQueueMgr>();
    return instance;
}

void MainThreadQueueMgr::OnCreated() {
    if (instance) {
        Object().Destroy();
        return;
    }
    instance = this;
    if (!Object().Parent()) Object().GetScene().KeepAlways(Object());
}

void MainThreadQueueMgr::OnUpdate() {
    using engine::Clock;
    if (RuntimeShutdown::IsStopping()) return;
    const std::int64_t start = Clock::Ticks();
    const int most = std::max(maxActionsPerFrame, 1);
    const double budget = std::max(static_cast<double>(maxProcessingMilliseconds), 0.1);
    for (int count = 1; count <= most; ++count) {
        auto action = The().Take();
        if (!action) return;
        engine::Guarded("a queued action", action);
        double elapsed = static_cast<double>(Clock::Ticks() - start) * 1000 / Clock::TicksPerSecond;
        if (elapsed >= budget) return;
    }
}

}  // namespace Zantor
