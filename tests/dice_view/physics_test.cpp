/*
 * Tests two ways of moving dice without a whole game. Recorded throws are played by a die from its
 * prefab, which must end on the face asked for and tell of it in a fixed order. Dice shaken in a
 * hand are simulated in small fixed steps from a seed, and tests advance that simulation
 * themselves and ask for places now or a while ago.
 */
#include "dice_view/recorded_throw/DiceRoller.h"
#include "dice_view/recorded_throw/DiceRollerDemo.h"
#include "dice_view/roller/DiceMath.h"
#include "dice_view/shake_physics/DiceShakeDynamics.h"
#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using engine::Quaternion;
using engine::Vector3;

// --- Whole throws.

class RecordedThrows : public engine::EngineTest {
protected:
    DiceRoller& die =
        *engine::Catalogue::Instantiate("Assets/Prefabs/Dice/RecordedDie.prefab")->Get<DiceRoller>();
};

TEST_F(RecordedThrows, EndOnTheFaceThatWasAskedFor) {
    int last = -1, hits = 0;
    std::string events;
    die.OnHit.Add([&](float, Vector3) { ++hits; });
    // This handler starts the text afresh and the others append, so the comparison after each
    // throw also proves that settling comes before the pop and the pop before the end.
    die.OnSettled.Add([&](int face) { events = "settled" + std::to_string(face); });
    die.OnPop.Add([&](int) { events += " pop"; });
    die.OnFinished.Add([&] { events += " finished"; });
    EXPECT_FALSE(die.squashPivot->IsActiveSelf());
    die.hideAfterResult = true;
    // 24 throws ask for each of the six faces four times.
    for (int throws = 0; throws < 24; ++throws) {
        const int face = throws % 6 + 1;
        die.Roll(face, -1);
        // With -1 the die picks the recording itself, and it must not take the same one twice in a
        // row.
        EXPECT_NE(die.LastClip(), last);
        last = die.LastClip();
        hits = 0;
        ASSERT_TRUE(StepUntil(5, [&] { return die.State() == DiceRoller::Phase::Hold; }));
        EXPECT_EQ(die.CurrentTopFace(), face);
        EXPECT_GE(hits, 2);
        // Only in Idle is the throw over and the die hidden again; Hold comes earlier, with the
        // result still in view.
        ASSERT_TRUE(StepUntil(5, [&] { return die.State() == DiceRoller::Phase::Idle; }));
        EXPECT_EQ(events, "settled" + std::to_string(face) + " pop finished");
        EXPECT_FALSE(die.squashPivot->IsActiveSelf());
    }
    EXPECT_THROW(die.Roll(7, -1), std::out_of_range);
    ExpectLog("DiceThrowLibrary: no throws in Empty");
    DiceThrowLibrary::Load({"{}", "Empty"});
}

TEST_F(RecordedThrows, AreTriedByHand) {
    auto& demo = engine::Scene::App().Create("demo").Add<DiceRollerDemo>();
    Step();
    engine::Input::App().PressKey(engine::KeyCode::C);
    // Each key gets a step of its own: C has to be handled before the digit that asks for a throw.
    Step();
    engine::Input::App().PressKey(engine::KeyCode::Digit4);
    Step();
    ASSERT_TRUE(StepUntil(5, [&] { return die.State() == DiceRoller::Phase::Settled; }));
    EXPECT_EQ(demo.status, "clip 0  requested 4  on top 4");
}

// --- Dice in a hand.

class DiceInTheHand : public engine::EngineTest {
protected:
    // Two dice side by side, 1.4 apart and without any turn. Tests call it before they advance the
    // hand.
    void Reset() { hand.Reset({-0.7f, 0.6f, 0}, Dice::NoTurn, {0.7f, 0.6f, 0}, Dice::NoTurn); }
    DiceShakeDynamics hand{{1.1f, 0, 0}, 3};
};

TEST_F(DiceInTheHand, TumbleWithoutLeavingIt) {
    Reset();
    float turning[2] = {};
    // Ten seconds at 60 frames a second.
    constexpr int Frames = 600;
    for (int i = 0; i < Frames; ++i) {
        hand.Advance(1.0f / 60);
        for (int die = 0; die < 2; ++die) {
            const Vector3 place = hand.PositionInContainer(die);
            ASSERT_LT(std::abs(place.x), hand.HalfWidth()) << i;
            ASSERT_LT(std::abs(place.z), DiceShakeDynamics::HalfDepth) << i;
            ASSERT_GT(place.y, 0) << i;
            ASSERT_LT(place.y, DiceShakeDynamics::Ceiling) << i;
            // Adds up to the mean turning speed over the whole run. A die that stuck in a corner
            // would keep within the walls but fail this.
            turning[die] += glm::length(hand.AngularVelocity(die)) / Frames;
        }
    }
    for (float speed : turning) EXPECT_GT(speed, 10);
    // And come to rest when the hand does.
    hand.ShakingEnabled = false;
    // Five seconds without shaking are enough for the first die to come nearly to rest.
    for (int i = 0; i < 300; ++i) hand.Advance(1.0f / 60);
    EXPECT_LT(glm::length(hand.Velocity(0)), 0.3f);
}

TEST_F(DiceInTheHand, MoveInStepsAndAreSeenBetweenThem) {
    Reset();
    auto poseOf = [&](int die) {
        Vector3 place;
        Quaternion turn;
        hand.GetPose(die, place, turn);
        return place;
    };
    const Vector3 start = hand.Position(0);
    // Shorter than one step of the simulation, so nothing may move yet. The time is kept: together
    // with the next 0.003 it is enough for exactly one step.
    hand.Advance(0.003f);
    EXPECT_EQ(hand.Position(0), start);
    hand.Advance(0.003f);
    const Vector3 after = hand.Position(0);
    EXPECT_NE(after, start);
    // The step is 1/240 s, about 0.00417. From 0.006 that leaves 0.00183, or 0.44 of a step, and
    // the pose shown lies that far between the last two places.
    EXPECT_LT(glm::length(poseOf(0) - glm::mix(start, after, 0.44f)), 0.0001f);

    // What was a while ago; further back than is known, the oldest.
    for (int i = 0; i < 120; ++i) hand.Advance(1.0f / 60);
    Vector3 now, before, floor;
    Quaternion turn, floorTurn;
    hand.SampleExposure(0, 0, now, turn, floor, floorTurn);
    EXPECT_LT(glm::length(now - poseOf(0)), 0.0001f);
    hand.Advance(0.05f);
    // After advancing by 0.05, looking back by 0.05 must find the place noted as now.
    hand.SampleExposure(0, 0.05f, before, turn, floor, floorTurn);
    EXPECT_LT(glm::length(before - now), 0.001f);
    hand.SampleExposure(0, 1, before, turn, floor, floorTurn);
    hand.SampleExposure(0, 10, now, turn, floor, floorTurn);
    // The history is limited: one second and ten seconds back both give the oldest pose held.
    EXPECT_EQ(before, now);
}

TEST_F(DiceInTheHand, FollowFromTheirSeed) {
    auto place = [](int seed) {
        DiceShakeDynamics dynamics({0, 0, 0}, seed);
        dynamics.Reset({-0.7f, 0.6f, 0}, Dice::NoTurn, {0.7f, 0.6f, 0}, Dice::NoTurn);
        for (int i = 0; i < 60; ++i) dynamics.Advance(1.0f / 60);
        return dynamics.Position(0);
    };
    EXPECT_EQ(place(1), place(1));
    EXPECT_NE(place(1), place(2));
    // Advancing after the end and ending twice must both pass without failing.
    hand.Dispose();
    hand.Advance(1);
    hand.Dispose();
}

}  // namespace
}  // namespace Zantor
