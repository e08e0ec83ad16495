#include "engine/core/Log.h"

#include <thread>

#include "support/Harness.h"

namespace engine {
namespace {

class LogTest : public EngineTest {};

TEST_F(LogTest, TellsTextTypeAndPlace) {
    LogWarning("{0} 金币", 5);
    const int line = __LINE__ - 1;
    EXPECT_EQ(Logged().back().text, "5 金币");
    EXPECT_EQ(Logged().back().type, LogType::Warning);
    EXPECT_TRUE(Logged().back().stack.ends_with("log_test.cpp:" + std::to_string(line)));
    LogInfo("{braces} stay");
    EXPECT_EQ(Logged().back().text, "{braces} stay");
    LogInfo("{bad} {0}", 1);
    EXPECT_EQ(Logged().back().text, "{bad} {0}");
}

TEST_F(LogTest, ListenersMayLogRemoveThemselvesAndThrow) {
    int number = 0, heard = 0;
    number = Log::AddListener([&](const LogLine&) {
        ++heard;
        Log::RemoveListener(number);
        LogInfo("inner");
        throw std::runtime_error("expected by the test");
    });
    LogInfo("outer");
    LogInfo("outer");
    EXPECT_EQ(heard, 1);
    EXPECT_EQ(Logged().size(), 3u);
}

class ThreadsLogTest : public EngineTest {};

TEST_F(ThreadsLogTest, AnyThreadMayWrite) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([i] {
            for (int j = 0; j < 100; ++j) {
                const int number = Log::AddListener([](const LogLine&) {});
                LogInfo("{0} {1}", i, j);
                Log::RemoveListener(number);
            }
        });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(Logged().size(), 400u);
}

}  // namespace
}  // namespace engine
