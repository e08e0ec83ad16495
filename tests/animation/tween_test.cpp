/*
 * Checks tweens, which take a value to its goal over time, alone and lined up in a Sequence. The
 * tests start them on the fixture's value or on real objects, let time pass with Step or StepFor,
 * and read what was written; the notes that callbacks leave in log show their order. A Tween or
 * Sequence variable is a handle: a copy of it changes the same tween, and the tween runs on
 * without one.
 */
#include "engine/animation/UiTweens.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "support/Harness.h"

namespace engine {
namespace {

class TweenTest : public EngineTest {
protected:
    SceneObject& parent = Scene::App().CreateRect("parent");
    SceneObject& object = Scene::App().CreateRect("object", &parent);
    Transform& transform = object.GetTransform();
    float value = 0;
    std::string log;

    // No start value is given: it is read through the first function when the tween begins to
    // move, not here.
    Tween To(float to, double seconds) {
        return Tween::Value([this] { return value; }, [this](float v) { value = v; }, to, seconds);
    }
    std::function<void()> Note(std::string text) {
        return [this, text] { log += text + " "; };
    }
};

TEST_F(TweenTest, Eases) {
    // An ease that isn't named slows toward its end: a quarter of the time gives 1 - 0.75 * 0.75 =
    // 0.4375. The back eases go past their ends; out back with an overshoot of 2 is at 1 + 3 *
    // -0.125 + 2 * 0.25 = 1.125 half way. The curve's three keys are given out of order and count
    // by their times: half way from (0, 0) to (0.5, 2) is 1.
    struct Case {
        const char* name;
        Ease ease;
        float quarter, half, threeQuarters;
    } const cases[] = {
        {"none named", Ease(), 0.4375f, 0.75f, 0.9375f},
        {"linear", Ease::Linear, 0.25f, 0.5f, 0.75f},
        {"out sine", Ease::OutSine, 0.382683f, 0.707107f, 0.92388f},
        {"in-out sine", Ease::InOutSine, 0.146447f, 0.5f, 0.853553f},
        {"in quadratic", Ease::InQuad, 0.0625f, 0.25f, 0.5625f},
        {"in cubic", Ease::InCubic, 0.015625f, 0.125f, 0.421875f},
        {"out cubic", Ease::OutCubic, 0.578125f, 0.875f, 0.984375f},
        {"in-out cubic", Ease::InOutCubic, 0.0625f, 0.5f, 0.9375f},
        {"in back", Ease::InBack, -0.0641366f, -0.0876975f, 0.1825903f},
        {"out back", Ease::OutBack, 0.8174097f, 1.0876975f, 1.0641366f},
        {"out bounce", Ease::OutBounce, 0.47265625f, 0.765625f, 0.97265625f},
        {"out back, overshoot 2", {Ease::OutBack, 2}, 0.859375f, 1.125f, 1.078125f},
        {"own", Ease::Own([](float t) { return 1 - t; }), 0.75f, 0.5f, 0.25f},
        {"curve, flat at both ends", Curve::EaseInOut(0, 0, 1, 1), 0.15625f, 0.5f, 0.84375f},
        {"curve, straight", Curve::Straight(0, 0, 1, 1), 0.25f, 0.5f, 0.75f},
        {"curve of three keys", Curve{{0.5f, 2}, {0, 0}, {1, 1, 0, 0}}, 1, 2, 1.5f},
    };
    for (auto& test : cases) {
        EXPECT_NEAR(test.ease(0.25f), test.quarter, 1e-5) << test.name;
        EXPECT_NEAR(test.ease(0.5f), test.half, 1e-5) << test.name;
        EXPECT_NEAR(test.ease(0.75f), test.threeQuarters, 1e-5) << test.name;
    }
    // Outside its keys a curve holds the value of the nearest one.
    const Curve curve{{1, 3, 0, 5}, {2, 4}};
    EXPECT_EQ(curve.At(0), 3);
    EXPECT_EQ(curve.At(9), 4);
    EXPECT_EQ(Curve().At(1), 0);
}

TEST_F(TweenTest, MovesEveryKindOfValue) {
    transform.SetAnchoredPosition({10, 20});
    // A parent that is moved and scaled keeps world and local places apart: the goal (100, 0, 0)
    // of "world position" is the parent's own origin, so (0, 0, 0) within it.
    parent.GetTransform().SetLocalPosition({100, 0, 0});
    parent.GetTransform().SetLocalScale({2, 2, 2});
    // Each case starts from what the ones before left, so their order is part of the numbers:
    // "anchored x" goes from 30 to 0 and is at 15 half way, with y still 40. Turns are read from a
    // turned vector, since an angle and the same plus 360 look alike: half of 780 is 390, which
    // shows as 30.
    struct Case {
        const char* name;
        std::function<Tween()> start;
        std::function<Vector3()> read;
        Vector3 half, end;
    } const cases[] = {
        {"anchored position",
         [&] { return Tween::MoveAnchored(transform, {30, 40}, 1); },
         [&] { return transform.AnchoredPosition3(); },
         {20, 30, 0},
         {30, 40, 0}},
        {"anchored x",
         [&] { return Tween::MoveAnchoredX(transform, 0, 1); },
         [&] { return transform.AnchoredPosition3(); },
         {15, 40, 0},
         {0, 40, 0}},
        {"anchored y",
         [&] { return Tween::MoveAnchoredY(transform, 0, 1); },
         [&] { return transform.AnchoredPosition3(); },
         {0, 20, 0},
         {0, 0, 0}},
        {"local position",
         [&] { return Tween::MoveLocal(transform, {4, 6, 8}, 1); },
         [&] { return transform.LocalPosition(); },
         {2, 3, 4},
         {4, 6, 8}},
        {"world position",
         [&] { return Tween::Move(transform, {100, 0, 0}, 1); },
         [&] { return transform.LocalPosition(); },
         {2, 3, 4},
         {0, 0, 0}},
        {"scale",
         [&] { return Tween::Scale(transform, 3, 1); },
         [&] { return transform.LocalScale(); },
         {2, 2, 2},
         {3, 3, 3}},
        {"size",
         [&] { return Tween::Resize(transform, {200, 300}, 1); },
         [&] { return Vector3(transform.Size(), 0); },
         {150, 200, 0},
         {200, 300, 0}},
        {"turn over 360 degrees",
         [&] { return Tween::Turn(transform, 720 + 60, 1); },
         [&] { return transform.LocalRotation() * Vector3(2, 0, 0); },
         {std::sqrt(3.f), 1, 0},
         {1, std::sqrt(3.f), 0}},
        {"rotation, the shortest way",
         [&] {
             // From 350 to 30 it is 40 degrees by way of 0, so half way is 10.
             transform.SetLocalAngle(350);
             return Tween::Rotate(transform, 30.f, 1);
         },
         [&] { return transform.LocalRotation() * Vector3(2, 0, 0); },
         {2 * std::cos(glm::radians(10.f)), 2 * std::sin(glm::radians(10.f)), 0},
         {std::sqrt(3.f), 1, 0}},
    };
    for (auto& test : cases) {
        Tween tween = test.start().SetEase(Ease::Linear);
        Step(0.5);
        EXPECT_NEAR(glm::distance(test.read(), test.half), 0, 1e-4) << test.name;
        Step(0.5);
        EXPECT_NEAR(glm::distance(test.read(), test.end), 0, 1e-4) << test.name;
        EXPECT_FALSE(tween.IsActive()) << test.name;
    }
}

TEST_F(TweenTest, MovesWhatComponentsShow) {
    Image& image = object.Add<Image>();
    CanvasGroup& group = object.Add<CanvasGroup>();
    Text& text = Scene::App().CreateRect("text").Add<Text>();
    text.SetFontSize(40);
    Fade(image, 0, 1).SetEase(Ease::Linear);
    Fade(group, 0.5f, 1).SetEase(Ease::Linear);
    ResizeFont(text, 60, 1).SetEase(Ease::Linear);
    Step(0.5);
    EXPECT_FLOAT_EQ(image.Color().a, 0.5f);
    EXPECT_FLOAT_EQ(group.Alpha(), 0.75f);
    EXPECT_FLOAT_EQ(text.FontSize(), 50);
    // This ends the tween on the image at once, without a step; the one on the group of the same
    // object runs on.
    image.Destroy();
    EXPECT_FALSE(Tween::AnyOn(image));
    EXPECT_TRUE(Tween::AnyOn(group));
}

TEST_F(TweenTest, LoopsDelaysAndClocks) {
    // With two rounds from the start, the value at 1 s is 0 and not 4: the end of a round counts
    // as the start of the next, and only the last round stays at its end.
    struct Case {
        const char* name;
        std::function<void(Tween)> set;
        std::vector<float> values;  // one for each half second; the tween goes from 0 to 4 in one second
    } const cases[] = {
        {"once", [](Tween t) {}, {2, 4, 4}},
        {"again from the start", [](Tween t) { t.SetLoops(2); }, {2, 0, 2, 4, 4}},
        {"back and forth", [](Tween t) { t.SetLoops(2, Loops::BackAndForth); }, {2, 4, 2, 0, 0}},
        {"endless", [](Tween t) { t.SetLoops(-1, Loops::BackAndForth); }, {2, 4, 2, 0, 2, 4, 2, 0}},
        {"delayed", [](Tween t) { t.SetDelay(1); }, {0, 0, 2, 4}},
        {"unscaled",
         [](Tween t) {
             t.SetUnscaled();
             Clock::SetScale(0);
         },
         {2, 4}},
        {"standing game clock", [](Tween t) { Clock::SetScale(0); }, {0, 0}},
        {"double speed", [](Tween t) { Clock::SetScale(2); }, {4, 4}},
    };
    for (auto& test : cases) {
        value = 0;
        Clock::SetScale(1);
        Tween tween = To(4, 1).SetEase(Ease::Linear);
        test.set(tween);
        std::vector<float> values;
        for (std::size_t i = 0; i < test.values.size(); ++i) {
            Step(0.5);
            values.push_back(std::round(value * 1000) / 1000);
        }
        EXPECT_EQ(values, test.values) << test.name;
        // An endless tween, or one held up by the stopped clock, would go on writing value in the
        // next case.
        tween.Kill();
    }
}

TEST_F(TweenTest, StartsFromTheValueFoundAtItsStart) {
    To(10, 1).SetEase(Ease::Linear).SetDelay(1);
    Step(0.5);
    value = 6;
    // The step covers the last 0.5 s of the delay and 0.5 s of the tween, which starts from the 6
    // found then: half way to 10 is 8.
    Step(1);
    EXPECT_NEAR(value, 8, 1e-4);
}

TEST_F(TweenTest, EndsWithOneCallback) {
    auto start = [&] {
        log.clear();
        return Tween::Scale(transform, 2, 1)
            .OnStart(Note("start"))
            .OnComplete(Note("end"))
            .OnKill(Note("killed"));
    };
    Tween tween = start();
    EXPECT_EQ(log, "");
    StepFor(1.1);
    EXPECT_EQ(log, "start end ");

    tween = start();
    Step();
    tween.Kill();
    // The handle outlives its tween: a second Kill finds nothing to end and tells nothing.
    tween.Kill();
    Step(2);
    EXPECT_EQ(log, "start killed ");

    object.SetActive(false);
    // The scale was left at 2, and a tween from 2 to 2 wouldn't show that it ran.
    transform.SetLocalScale({1, 1, 1});
    tween = start();
    Step(2);
    EXPECT_EQ(log, "start end ") << "goes on while its target is inactive";
    EXPECT_EQ(transform.LocalScale().x, 2);

    tween = start();
    Step();
    // Losing the target ends the tween without OnComplete or OnKill, so nothing that must happen
    // can rest on those two.
    object.Destroy();
    Step(2);
    EXPECT_EQ(log, "start ");
    EXPECT_FALSE(tween.IsActive());
}

TEST_F(TweenTest, CallbacksMayThrowKillAndStart) {
    ExpectLog("bad callback");
    ExpectLog("bad setter");
    // Both are captured by reference and assigned before the first step, so the callback can end
    // its own tween through self.
    Tween self, other = To(5, 1).OnKill(Note("other"));
    self = Tween::Scale(transform, 2, 1).OnUpdate([&] {
        self.Kill();
        other.Kill();
        // Starting a hundred from within an update makes the number of tweens grow while they are
        // being gone through.
        for (int i = 0; i < 100; ++i) To(1, 0).OnComplete([this] { value = -1; });
    });
    self.OnKill(Note("self"));
    ExpectLog("bad ease");
    Tween::Resize(transform, {1, 1}, 1).OnStart([] { throw std::runtime_error("bad callback"); });
    To(3, 1).SetEase(Ease::Own([](float) -> float { throw std::runtime_error("bad ease"); }));
    Tween::Value([] { return 1.f; }, [](float) { throw std::runtime_error("bad setter"); }, 2, 1);
    Step(0.5);
    EXPECT_EQ(log, "self other ");
    Step(0.5);
    EXPECT_EQ(value, -1);
    // The tween whose OnStart threw has still reached its end.
    EXPECT_EQ(transform.Size(), Vector2(1, 1));
}

TEST_F(TweenTest, IsAwaited) {
    struct Host : Component {
        // The coroutine holds its own copy of the handle, as it does of each parameter passed by
        // value; the loop variable it came from is gone by the time it goes on. log is passed in
        // because a static function has no fixture to ask.
        static Routine Wait(Tween tween, std::string* log) {
            co_await tween.Done();
            *log += "on ";
        }
    };
    Host& host = Scene::App().Create("host").Add<Host>();
    Tween ends = To(1, 0.5), killed = To(1, 100), orphan = Tween::Scale(transform, 2, 100);
    for (Tween tween : {ends, killed, orphan, Tween()}) host.StartRoutine(Host::Wait(tween, &log));
    // The empty tween has nothing to wait for, so its routine is through before any step.
    EXPECT_EQ(log, "on ");
    Step(0.5);
    Step();
    EXPECT_EQ(log, "on on ");
    // A kill and a lost target release those who wait, too.
    killed.Kill();
    object.Destroy();
    StepFor(0.1);
    EXPECT_EQ(log, "on on on on ");
}

TEST_F(TweenTest, SequenceKeepsItsTimes) {
    float joined = 0;
    // The first tween runs from 0 to 1 s and the joined one beside it from 0 to 2. What is
    // appended goes behind the longer of them: the pause lasts from 2 to 2.5, and the way back to
    // 0 until 3.5.
    Sequence sequence;
    sequence.AppendCallback(Note("begin"));
    sequence.Append(To(10, 1).SetEase(Ease::Linear).OnComplete(Note("first")));
    sequence.Join(
        Tween::Value([&] { return joined; }, [&](float v) { joined = v; }, 10, 2).SetEase(Ease::Linear));
    sequence.AppendInterval(0.5);
    sequence.AppendCallback(Note("after pause"));
    sequence.InsertCallback(1.5, Note("inserted"));
    // This OnComplete belongs to the sequence, which Append gives back; the one that notes "first"
    // belongs to its tween.
    sequence.Append(To(0, 1).SetEase(Ease::Linear)).OnComplete(Note("end"));
    EXPECT_DOUBLE_EQ(sequence.Length(), 3.5);
    struct Case {
        float value, joined;
        const char* log;
    } const cases[] = {
        {5, 2.5f, "begin "},
        {10, 5, "begin first "},
        {10, 7.5f, "begin first inserted "},
        {10, 10, "begin first inserted "},
        {10, 10, "begin first inserted after pause "},
        {5, 10, "begin first inserted after pause "},
        {0, 10, "begin first inserted after pause end "},
    };
    for (auto& test : cases) {
        Step(0.5);
        EXPECT_NEAR(value, test.value, 1e-4) << test.log;
        EXPECT_NEAR(joined, test.joined, 1e-4) << test.log;
        EXPECT_EQ(log, test.log);
    }
}

TEST_F(TweenTest, SequenceLoopsAndEasesAsAWhole) {
    // Back and forth, the callback at 1 s is called on the way back as well. One ease over all
    // bends the time, not the values: at 1.5 of 2 s it has let 0.75 * 0.75 * 2 = 1.125 s go by,
    // which is a quarter of the way from 8 to 2, or 6.5.
    struct Case {
        const char* name;
        std::function<void(Tween)> set;
        std::vector<float> values;
        const char* log;
    } const cases[] = {
        {"twice", [](Tween t) { t.SetLoops(2); }, {4, 8, 2, 0, 4, 8, 2, 0}, "a a "},
        {"there and back",
         [](Tween t) { t.SetLoops(2, Loops::BackAndForth); },
         {4, 8, 2, 0, 2, 8, 4, 0},
         "a a "},
        {"one ease over all", [](Tween t) { t.SetEase(Ease::InQuad); }, {1, 4, 6.5f, 0}, "a "},
    };
    for (auto& test : cases) {
        value = 0;
        log.clear();
        Sequence sequence;  // 0 to 8 in 1 s, to 2 in 0.5 s, to 0 in 0.5 s
        sequence.Append(To(8, 1).SetEase(Ease::Linear)).AppendCallback(Note("a"));
        sequence.Append(To(2, 0.5).SetEase(Ease::Linear)).Append(To(0, 0.5).SetEase(Ease::Linear));
        test.set(sequence);
        std::vector<float> values;
        for (std::size_t i = 0; i < test.values.size(); ++i) {
            Step(0.5);
            values.push_back(std::round(value * 1000) / 1000);
        }
        EXPECT_EQ(values, test.values) << test.name;
        EXPECT_EQ(log, test.log) << test.name;
        EXPECT_FALSE(sequence.IsActive()) << test.name;
    }
}

TEST_F(TweenTest, SequenceIsExtendedWhileItPlays) {
    Sequence sequence;
    sequence.Append(To(4, 1)).AppendCallback([&] {
        log += "more ";
        // Called at 1 s. The insert at 0 lies in the time already played and doesn't lengthen the
        // sequence; the append runs from 1 to 1.5, where "end" follows.
        sequence.Insert(0, To(8, 0.5)).Append(To(2, 0.5)).AppendCallback(Note("end"));
    });
    Sequence paused;
    // Empty but paused, it is still there two steps later and can be filled then.
    paused.Pause();
    Step(1);
    EXPECT_EQ(log, "more ");
    Step(0.5);
    EXPECT_EQ(log, "more end ");
    EXPECT_EQ(value, 2);
    EXPECT_FALSE(sequence.IsActive());
    paused.Append(To(7, 0.5)).Resume();
    Step(0.5);
    EXPECT_EQ(value, 7);
}

TEST_F(TweenTest, SequenceTakesATweenInItsLastFrame) {
    std::optional<Sequence> sequence;
    const Tween tween = To(1, 0.1);
    tween.OnUpdate([&] {
        // value is 1 in the frame in which the tween would end, and just then the sequence takes
        // it over. The tween plays again there and comes to 1 again, so the check of sequence
        // keeps a second one from being made.
        if (!sequence && value == 1) sequence.emplace().Append(tween);
    });
    StepUntil(1, [&] { return sequence.has_value(); });
    EXPECT_TRUE(tween.IsActive());
    StepFor(0.2);
    EXPECT_FALSE(sequence.value().IsActive());
    EXPECT_FALSE(tween.IsActive());
}

TEST_F(TweenTest, ByTarget) {
    SceneObject& coin = Scene::App().Create("coin");
    Sequence flight;
    flight.Append(Tween::Scale(transform, 2, 1)).Join(Tween::Scale(coin.GetTransform(), 2, 2));
    flight.OnComplete(Note("flown"));
    Sequence breath;
    breath.Append(Tween::Scale(transform, 2, 1)).Append(Tween::Scale(transform, 1, 1)).SetLoops(-1);
    breath.OnKill(Note("breath"));
    // An object and its transform count as the same target, so this one is found by the transform,
    // too.
    Tween fade = To(1, 5).SetTarget(object).OnKill(Note("fade"));
    Tween paused = Tween::Turn(transform, 5, 5).Pause();

    EXPECT_THAT(Tween::PlayingOn(transform), testing::UnorderedElementsAre(flight, breath, fade));
    // Gives back those it has stopped, without the one paused before, so that resuming them leaves
    // that one alone.
    auto stopped = Tween::PauseOn(object);
    EXPECT_EQ(stopped.size(), 3u);
    Step(0.5);
    EXPECT_EQ(value, 0);
    EXPECT_TRUE(Tween::AnyOn(transform));
    for (Tween tween : stopped) tween.Resume();
    EXPECT_FALSE(paused.IsPlaying());
    EXPECT_TRUE(fade.IsPlaying());

    // All parts of breath move this transform, so it ends as a whole; flight only loses one part
    // and goes on for the coin.
    Tween::KillOn(transform);
    EXPECT_THAT(log, testing::AnyOf("breath fade ", "fade breath "));
    log.clear();
    EXPECT_FALSE(Tween::AnyOn(transform));
    EXPECT_TRUE(flight.IsActive()) << "the coin still flies";
    StepFor(2.1);
    EXPECT_EQ(log, "flown ");
    EXPECT_EQ(coin.GetTransform().LocalScale().x, 2);

    To(1, 5).OnKill(Note("all"));
    Tween::KillAll();
    EXPECT_EQ(log, "flown all ");
}

// A callback of the sequence ends what an earlier part moved: the rest must still play, or the game would
// wait.
TEST_F(TweenTest, SequenceOutlivesTargetsItIsDoneWith) {
    Sequence sequence;
    sequence.Append(Tween::Scale(transform, 2, 0.5)).AppendCallback([&] {
        Tween::KillOn(transform);
        object.Destroy();
    });
    sequence.AppendInterval(0.5).AppendCallback(Note("on"));
    StepFor(1.1);
    EXPECT_EQ(log, "on ");

    SceneObject& gone = Scene::App().Create("gone");
    // A loop would need its target again, so this one ends with it, unlike the sequence above,
    // which had that part behind it.
    Tween endless = Sequence().Append(Tween::Scale(gone.GetTransform(), 2, 0.5)).SetLoops(-1);
    Step();
    gone.Destroy();
    Step();
    EXPECT_FALSE(endless.IsActive());
}

}  // namespace
}  // namespace engine
