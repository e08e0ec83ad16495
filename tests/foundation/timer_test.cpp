#include "foundation/CoroutineCaller.h"
#include "foundation/TimerManager.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

class TimerTest : public engine::EngineTest {
protected:
    engine::Ref<engine::SceneObject> object = &engine::Scene::App().Create("bound");
    std::string log;
    std::shared_ptr<TimerCounter> Add(float delay, const char* mark, const char* owner = "") {
        return TimerManager::Instance()->AddTimerCounter(
            delay, [this, mark](const std::string& owner) { log += mark + owner + " "; }, object, owner);
    }
};

TEST_F(TimerTest, FiresOnceInGameTime) {
    Add(0, "now");
    Add(1, "later");
    Step(0.5);
    EXPECT_EQ(log, "now ");
    engine::Clock::SetScale(0);
    StepFor(5);
    EXPECT_EQ(log, "now ");
    engine::Clock::SetScale(1);
    StepFor(5);
    EXPECT_EQ(log, "now later ");
}

TEST_F(TimerTest, AnOwnerNameArmsTheSameTimerAgain) {
    auto first = Add(1, "first:", "owner");
    EXPECT_EQ(Add(3, "second:", "owner"), first);
    StepFor(2);
    EXPECT_EQ(log, "");
    TimerManager::Instance()->RemoveTimer("nobody");
    StepFor(2);
    EXPECT_EQ(log, "second:owner ");
}

TEST_F(TimerTest, GoesWithItsObject) {
    Add(1, "never");
    object->Destroy();
    StepFor(2);
    EXPECT_EQ(log, "");
    EXPECT_EQ(Add(1, "never"), nullptr);
}

TEST_F(TimerTest, ACallbackMayClearAndAdd) {
    auto timers = TimerManager::Instance();
    Add(0, "cleared");
    timers->AddTimerCounter(0, [&](auto&) { timers->Clear(); }, object);
    Step();
    EXPECT_EQ(log, "");
    timers->AddTimerCounter(0, [&](auto&) { Add(0, "new"); }, object);
    Step();
    EXPECT_EQ(log, "");
    Step();
    EXPECT_EQ(log, "new ");
}

}  // namespace
}  // namespace Zantor
