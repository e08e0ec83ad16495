/*
 * Checks coroutines that a component hosts, by stepping frames by hand and comparing a string that
 * the routines write as they run. The letters show where a body has got to, and the text written
 * by Finally guards shows when its locals are destroyed. Calling a routine function gives a
 * Routine, StartRoutine runs it on a host and returns a handle, and Step lets the waiting ones go
 * on. The tests cover nesting, stopping from outside and inside, the host's lifetime, kinds of
 * wait and exceptions.
 */
#include "engine/core/Clock.h"
#include "engine/scene/Frame.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace engine {
namespace {

// Has no behaviour of its own; routines need a component to belong to.
struct Host : Component {};

class RoutineTest : public EngineTest {
protected:
    Host& host = Scene::App().Create("host").Add<Host>();
    std::string log;

    // Marks before it waits, so the last mark still costs a frame: Count(2, 'a') logs "a" at the
    // start, "aa" after one step and "aa." after two. The dot comes from the guard, so it appears
    // both when the loop ends and when the routine is stopped halfway.
    Routine Count(int frames, char mark) {
        Finally end([this] { log += '.'; });
        for (int i = 0; i < frames; ++i) {
            log += mark;
            co_await NextFrame();
        }
    }
    Routine Outer() {
        log += 'o';
        co_await Count(2, 'i');
        log += 'O';
        co_await NextFrame();
        log += 'E';
    }
};

TEST_F(RoutineTest, RunsToTheFirstWaitInsideTheStart) {
    Routine routine = Count(2, 'a');
    // Calling a coroutine only makes it; the body does not run before StartRoutine.
    EXPECT_EQ(log, "");
    RoutineHandle handle = host.StartRoutine(std::move(routine));
    EXPECT_EQ(log, "a");
    Step();
    EXPECT_EQ(log, "aa");
    EXPECT_TRUE(handle.IsRunning());
    Step();
    EXPECT_EQ(log, "aa.");
    EXPECT_EQ(handle.State(), RoutineState::Ended);
    // Stopping a routine that has ended must leave its state at Ended and not turn it into
    // Stopped.
    handle.Stop();
    EXPECT_EQ(handle.State(), RoutineState::Ended);
    EXPECT_EQ(RoutineRunner::WaitingCount(), 0u);
}

TEST_F(RoutineTest, OuterGoesOnInTheFrameInWhichTheInnerEnds) {
    host.StartRoutine(Outer());
    EXPECT_EQ(log, "oi");
    Step();
    EXPECT_EQ(log, "oii");
    Step();
    // The inner guard's dot comes before 'O', as the inner locals are destroyed before the outer
    // body goes on, all within one step.
    EXPECT_EQ(log, "oii.O");
    Step();
    EXPECT_EQ(log, "oii.OE");
}

TEST_F(RoutineTest, StopRunsGuardsInnermostFirst) {
    // Static functions take what they need as parameters, which are kept in the coroutine's frame.
    // The captures of a lambda coroutine would live in the lambda object and could be gone at the
    // next resumption.
    struct Maker {
        static Routine Inner(std::string& log) {
            Finally guard([&log] { log += "inner "; });
            co_await Seconds(100);
            log += "never ";
        }
        static Routine Outer(std::string& log) {
            Finally guard([&log] { log += "outer "; });
            co_await Inner(log);
            log += "never ";
        }
    };
    auto handle = host.StartRoutine(Maker::Outer(log));
    {
        // Destroyed without being started, so its body never reached the guard. Otherwise a second
        // "outer " would stand in the log.
        auto unbegun = Maker::Outer(log);
    }
    handle.Stop();
    EXPECT_EQ(log, "inner outer ");
    EXPECT_EQ(handle.State(), RoutineState::Stopped);
}

// A turn state's routine asks for the next state, whose entry stops that very routine.
TEST_F(RoutineTest, MayBeStoppedFromInside) {
    struct Maker {
        static Routine Inner(RoutineTest* test, RoutineHandle* self, std::string& log) {
            Finally guard([&log] { log += "guard "; });
            co_await NextFrame();
            // The routine is on the stack here, so Stop cannot destroy it yet: "on " is still
            // logged, and the end comes at the next co_await, even though that condition is
            // already true.
            self->Stop();
            log += "on ";
            co_await Until([] { return true; });
            log += "never ";
        }
        static Routine Outer(RoutineTest* test, RoutineHandle* self, std::string& log) {
            co_await Inner(test, self, log);
            log += "never ";
        }
    };
    // The address is handed over before the handle is assigned. Inner waits a frame before it uses
    // it, by which time StartRoutine has returned and filled it.
    RoutineHandle self;
    self = host.StartRoutine(Maker::Outer(this, &self, log));
    Step();
    EXPECT_EQ(log, "on guard ");
    EXPECT_EQ(self.State(), RoutineState::Stopped);
    Step();
    EXPECT_EQ(log, "on guard ");
}

TEST_F(RoutineTest, EndsWithItsHostAndObject) {
    struct Case {
        const char* name;
        std::function<void(SceneObject& parent, Host& host)> end;
        // Whether the action stops the routine. Disabling the component alone does not.
        bool ends;
    } const cases[] = {
        {"component destroyed", [](auto&, auto& host) { host.Destroy(); }, true},
        {"object destroyed", [](auto&, auto& host) { host.Object().Destroy(); }, true},
        {"parent deactivated", [](auto& parent, auto&) { parent.SetActive(false); }, true},
        {"component disabled", [](auto&, auto& host) { host.SetEnabled(false); }, false},
    };
    for (auto& test : cases) {
        SceneObject& parent = Scene::App().Create("parent");
        Host& host = Scene::App().Create("child", &parent).Add<Host>();
        log.clear();
        auto handle = host.StartRoutine(Count(9, 'x'));
        test.end(parent, host);
        // Checked before the step: the guard must have run inside the call that ended the host.
        EXPECT_EQ(log, test.ends ? "x." : "x") << test.name;
        Step();
        EXPECT_EQ(handle.IsRunning(), !test.ends) << test.name;
        // Some cases leave the parent or child alive, so each round removes its own tree.
        parent.Destroy();
    }
}

TEST_F(RoutineTest, NeedsALivingActiveHost) {
    host.Object().SetActive(false);
    auto handle = host.StartRoutine(Count(1, 'x'));
    // Not even a dot: the body was never entered, so there was no guard to run.
    EXPECT_EQ(log, "");
    EXPECT_EQ(handle.State(), RoutineState::Stopped);
}

TEST_F(RoutineTest, WaitsForTimeAndConditions) {
    struct Maker {
        static Routine Game(std::string& log) {
            co_await Seconds(0.5);
            log += "game ";
        }
        static Routine Real(std::string& log) {
            co_await RealSeconds(0.5);
            log += "real ";
        }
        static Routine Condition(std::string& log, bool* flag) {
            co_await Until([] { return true; });
            log += "at once ";
            co_await Until([flag] { return *flag; });
            log += "flag ";
            co_await FrameEnd();
            log += "end ";
        }
        static Routine Waiter(std::string& log, RoutineHandle other) {
            co_await other;
            log += "after ";
        }
    };
    bool flag = false;
    // At scale 0 game time stands still while real time passes, so Step(0.5) completes
    // RealSeconds(0.5) but not Seconds(0.5).
    Clock::SetScale(0);
    auto game = host.StartRoutine(Maker::Game(log));
    host.StartRoutine(Maker::Real(log));
    host.StartRoutine(Maker::Condition(log, &flag));
    host.StartRoutine(Maker::Waiter(log, game));
    EXPECT_EQ(log, "at once ");
    Step(0.5);
    EXPECT_EQ(log, "at once real ");
    flag = true;
    Step(0.5);
    // FrameEnd waits for the end of the same frame, so "flag " and "end " come from one step.
    EXPECT_EQ(log, "at once real flag end ");
    Clock::SetScale(1);
    Step(0.5);
    // Only now do 0.5 game seconds pass. The routine waiting on the handle follows in the same
    // step.
    EXPECT_EQ(log, "at once real flag end game after ");
}

TEST_F(RoutineTest, AnExceptionEndsOnlyTheRoutineThatThrew) {
    struct Maker {
        static Routine Inner() {
            co_await NextFrame();
            throw std::runtime_error("inner trouble");
        }
        static Routine Outer(std::string& log) {
            co_await Inner();
            log += "on ";
            co_await Until([]() -> bool { throw std::runtime_error("bad condition"); });
            log += "never ";
        }
    };
    ExpectLog("inner trouble");
    ExpectLog("bad condition");
    // The exception in Inner is logged and does not pass through co_await, so Outer goes on as
    // after a normal end. Its own throwing condition then fails it within the same step.
    auto handle = host.StartRoutine(Maker::Outer(log));
    Step();
    EXPECT_EQ(log, "on ");
    EXPECT_EQ(handle.State(), RoutineState::Failed);
}

// The return to game selection stops every routine of the shared host while one of them is on the stack.
TEST_F(RoutineTest, StopAllFromInsideOneOfThem) {
    struct Maker {
        static Routine Killer(Host* host, std::string& log) {
            Finally guard([&log] { log += "killer "; });
            co_await NextFrame();
            host->StopAllRoutines();
            log += "on ";
        }
    };
    host.StartRoutine(Count(9, 'a'));
    host.StartRoutine(Maker::Killer(&host, log));
    host.StartRoutine(Count(9, 'b'));
    // Drops the "ab" of the two starts.
    log.clear();
    Step();
    // The first Count marks 'a', then the killer ends both Counts inside its call, hence two dots
    // and no 'b'. The killer itself runs on to its end, and its guard comes last.
    EXPECT_EQ(log, "a..on killer ");
    EXPECT_EQ(RoutineRunner::WaitingCount(), 0u);
}

}  // namespace
}  // namespace engine
