#include "engine/core/OnceCallback.h"

#include "support/Harness.h"

namespace engine {
namespace {

class OnceCallbackTest : public EngineTest {
protected:
    int calls = 0;
};

TEST_F(OnceCallbackTest, RunsOnceAndReportsTheSecondCall) {
    OnceCallback<int> callback = [this](int value) { calls += value; };
    std::function<void(int)> copy = callback;
    copy(5);
    ExpectLog("a callback was called again");
    callback(5);
    EXPECT_EQ(calls, 5);
    EXPECT_THAT(Logged().back().stack, testing::HasSubstr("once_callback_test.cpp:"));
}

TEST_F(OnceCallbackTest, ReportsBeingDropped) {
    auto take = [](OnceCallback<> callback) {};
    take(nullptr);
    take(std::function<void()>());
    OnceCallback<> unwanted = [] {};
    unwanted.Cancel();
    EXPECT_FALSE(unwanted);
    unwanted();
    EXPECT_TRUE(Logged().empty());
    take([this] { ++calls; });
    EXPECT_TRUE(HasLogged("a callback was dropped without its call"));
    EXPECT_EQ(calls, 0);
}

// What it holds is free as soon as it has run, even when the callback itself is kept.
TEST_F(OnceCallbackTest, LetsGoOfWhatItHolds) {
    auto held = std::make_shared<int>();
    OnceCallback<> callback = [held] {};
    callback();
    EXPECT_EQ(held.use_count(), 1);
}

}  // namespace
}  // namespace engine
