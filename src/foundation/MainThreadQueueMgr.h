// Brings work from any thread to the main thread: first in, first out, a bounded share of it in each frame,
// so that a flood of callbacks cannot stall the picture.
//
// Whoever posts work that may grow stale captures a version counter in it and compares: the queue knows
// nothing of that.
#pragma once
#include <functional>

#include "engine/scene/Component.h"

namespace Zantor {

class MainThreadQueueMgr : public engine::Component {
public:
    static constexpr int UpdateOrder = -300;

    // From any thread. The action never runs inside this call, and not at all once the app is quitting.
    static void Enqueue(std::function<void()> action);

    // The one that drains the queue, made on first use. Main thread only.
    static const engine::Ref<MainThreadQueueMgr>& Instance();

    float maxProcessingMilliseconds = 2;
    int maxActionsPerFrame = 128;

    void OnCreated() override;
    void OnUpdate() override;

private:
    static inline engine::Ref<MainThreadQueueMgr> instance;
};

}  // namespace Zantor
