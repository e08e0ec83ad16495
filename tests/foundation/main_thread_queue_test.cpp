/*
 * Checks that actions enqueued by other threads run inside Step on the test's own thread, in order
 * and within a limit for each frame. That is why the cases change plain variables without locks.
 */
#include <thread>

#include "foundation/MainThreadQueueMgr.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using ThreadsMainThreadQueue = engine::EngineTest;

TEST_F(ThreadsMainThreadQueue, RunsABoundedShareInEachFrame) {
    MainThreadQueueMgr::Instance();
    std::vector<int> order;
    std::thread([&] {
        for (int i = 0; i < 300; ++i) MainThreadQueueMgr::Enqueue([&order, i] { order.push_back(i); });
    }).join();
    // Records how many actions each frame ran: 300 are split into 128, 128 and the remaining 44.
    std::vector<std::size_t> counts;
    for (std::size_t before = 0; before < 300; before = order.size()) {
        Step();
        counts.push_back(order.size() - before);
    }
    EXPECT_THAT(counts, testing::ElementsAre(128, 128, 44));
    EXPECT_TRUE(std::is_sorted(order.begin(), order.end()));
}

TEST_F(ThreadsMainThreadQueue, TakesWorkFromManyThreadsWhileItDrains) {
    MainThreadQueueMgr::Instance();
    int done = 0;
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] {
            for (int k = 0; k < 500; ++k) MainThreadQueueMgr::Enqueue([&] { ++done; });
        });
    while (done < 2000) Step();
    for (auto& thread : threads) thread.join();
}

TEST_F(ThreadsMainThreadQueue, StopsAfterTheActionThatUsesUpTheTime) {
    std::string log;
    auto slow = [&] {
        log += 's';
        // Uses up the frame's time, so the remaining actions wait for the next step. There the
        // exception is logged without stopping the queue, and the nested action still runs in that
        // same step.
        time->Advance(0.05);
    };
    MainThreadQueueMgr::Enqueue(slow);
    MainThreadQueueMgr::Enqueue([&] { throw std::runtime_error("bad action"); });
    MainThreadQueueMgr::Enqueue([&] { MainThreadQueueMgr::Enqueue([&] { log += 'n'; }); });
    ExpectLog("bad action");
    MainThreadQueueMgr::Instance();
    Step();
    EXPECT_EQ(log, "s");
    Step();
    EXPECT_EQ(log, "sn");
}

}  // namespace
}  // namespace Zantor
