/*
 * Covers the recordings behind the dice and the roller that plays them. The library tests check
 * the data the roller relies on, how it is sampled between frames, and that broken data is refused
 * with a clear message. The roller tests drive a die from its real prefab by reports of motion,
 * throw and result, and advance it by hand so that moments are exact. They watch its phase, its
 * events, the face on top and its place, which must stay continuous from one motion to the next.
 */
#include "dice_view/roller/DiceMath.h"
#include "dice_view/roller/DiceRemap.h"
#include "dice_view/roller/SmartDiceDemo.h"
#include "dice_view/roller/SmartDiceRoller.h"
#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using engine::Catalogue;
using engine::Quaternion;
using engine::Scene;
using engine::TextAsset;
using engine::Vector3;
using Phase = SmartDiceRoller::Phase;

constexpr const char* WhiteDie = "Assets/Prefabs/Dice/WhiteDie.prefab";

std::shared_ptr<TextAsset> Text(const char* name) {
    return Catalogue::Load<TextAsset>(std::string("Assets/Configs/Dice/") + name + ".asset").Result();
}

// --- The recordings.

class DiceLibraries : public engine::EngineTest {};

// What the views rely on, and would only show as a die that is silent, tilted or out of the picture.
TEST_F(DiceLibraries, HoldWhatTheRollerNeeds) {
    const auto library =
        engine::FromJson<DiceSyncLibrary>(engine::Json::Parse(Text("DiceSyncLibrary")->text));
    EXPECT_GE(library.fps, 1);
    EXPECT_GE(library.clips.size(), 3u);
    ASSERT_TRUE(library.hand);
    EXPECT_GT(library.hand->frames, 12);
    // One sample more than there are frames, with three numbers for a place and four for a turn.
    EXPECT_EQ(library.hand->pos.size(), 3u * (library.hand->frames + 1));
    EXPECT_EQ(library.hand->rot.size(), 4u * (library.hand->frames + 1));
    for (const SyncClip& clip : library.clips) {
        SCOPED_TRACE(clip.id);
        EXPECT_LT(clip.startFrame, clip.firstLand);
        // Frames up to firstLand + 6 are used, the latest at which the first hit may come, so at
        // least firstLand + 7 must be stored.
        EXPECT_GE(clip.pos.size(), 3u * (clip.firstLand + 7));
        ASSERT_FALSE(clip.hits.empty());
        EXPECT_GT(clip.hits[0], clip.startFrame);
        EXPECT_LE(clip.hits[0], clip.firstLand + 6);
        EXPECT_TRUE(std::ranges::is_sorted(clip.hits));
        for (const SyncBranch& branch : clip.branches) {
            EXPECT_GE(branch.frames, 4);
            EXPECT_EQ(branch.pos.size(), 3u * branch.frames);
            const Vector3 end = DiceSyncLibrary::P(branch.pos, branch.frames - 1);
            // The die has edges of length 1, so its centre is half an edge above the floor when it
            // lies flat.
            EXPECT_NEAR(end.y, 0.5f, 0.001f);
            EXPECT_LT(std::abs(end.z), 0.3f);
            // A vector times a quaternion turns it backwards, which gives the vertical as the die
            // sees it. Lying on a face, one of the three parts is almost 1; on a tilted die none
            // is.
            const Vector3 up =
                glm::abs(Dice::Up * glm::normalize(DiceSyncLibrary::Q(branch.rot, branch.frames - 1)));
            EXPECT_GT(std::max({up.x, up.y, up.z}), 0.99999f) << "tilted";
        }
    }
    const auto shakes = DiceShakeLibrary::Load(Text("DiceShakeLibrary"));
    EXPECT_GE(shakes->variants.size(), 3u);
    for (auto& variant : shakes->variants)
        for (auto& track : variant->loop->dice) {
            const int last = variant->loop->frames;
            // The last sample must repeat the first, or the die would jump each time the loop
            // begins again.
            const Vector3 jump = DiceSyncLibrary::P(track->pos, last) - DiceSyncLibrary::P(track->pos, 0);
            EXPECT_LT(glm::length(jump), 0.001f) << variant->tag;
            const float same =
                glm::dot(DiceSyncLibrary::Q(track->rot, last), DiceSyncLibrary::Q(track->rot, 0));
            // A quaternion and its negative are the same turn, hence the absolute value.
            EXPECT_GT(std::abs(same), 0.9999f) << variant->tag;
        }
}

TEST_F(DiceLibraries, AreSampledBetweenFramesAndAtTheirEnds) {
    // Three frames: the places are {0, 0, 0}, {2, 0, 0} and {2, 4, 0}, and the turns are none,
    // then half a turn twice. Frame 1.25 lies a quarter of the way from the second to the third,
    // so y is 1 and the turn stays at 180. Frames -3 and 9 are held at the ends.
    const std::vector<float> pos{0, 0, 0, 2, 0, 0, 2, 4, 0}, rot{0, 0, 0, 1, 0, 1, 0, 0, 0, 1, 0, 0};
    struct {
        float frame;
        Vector3 place;
        float turned;  // degrees about the vertical
    } const cases[] = {
        {-3, {0, 0, 0}, 0}, {0.5f, {1, 0, 0}, 90}, {1.25f, {2, 1, 0}, 180}, {9, {2, 4, 0}, 180}};
    for (auto& c : cases) {
        Vector3 place;
        Quaternion turn;
        DiceSyncLibrary::Sample(pos, rot, c.frame, place, turn);
        EXPECT_EQ(place, c.place) << c.frame;
        EXPECT_GT(std::abs(glm::dot(turn, Dice::Turn(c.turned, Dice::Up))), 0.9999f) << c.frame;
    }
}

TEST_F(DiceLibraries, OfBrokenShakesAreRefusedByName) {
    const std::string good = Text("DiceShakeLibrary")->text;
    // Replaces the first place where the part occurs, so that each case has a single fault in an
    // otherwise good text. An extra number in a list makes its length wrong.
    auto broken = [&](std::string_view part, std::string_view by) {
        std::string text = good;
        text.replace(text.find(part), part.size(), by);
        return std::make_shared<TextAsset>(TextAsset{text, "Broken"});
    };
    const std::pair<std::shared_ptr<TextAsset>, const char*> cases[] = {
        {broken("\"fps\":60", "\"fps\":0"), "Invalid dice shake library: Broken"},
        {broken("\"restPos\":[", "\"restPos\":[1,"), "Invalid dice shake library: Broken"},
        {broken("\"rotFrames\":", "\"rotFrames\":0,\"x\":"), "Invalid paired dice shake loop: Broken"},
        {broken("\"pos\":[", "\"pos\":[1,"), "Invalid dice shake samples: hand 1"}};
    const auto kept = Text("DiceShakeLibrary");
    const auto library = DiceShakeLibrary::Load(kept);
    for (auto& [asset, message] : cases) {
        try {
            DiceShakeLibrary::Load(asset);
            ADD_FAILURE() << message;
        } catch (const std::runtime_error& error) {
            EXPECT_STREQ(error.what(), message);
        }
    }
    // The refused ones must not have displaced the library loaded before: the same asset still
    // gives the same object. No asset gives no library.
    EXPECT_EQ(DiceShakeLibrary::Load(kept), library);
    EXPECT_EQ(DiceShakeLibrary::Load(nullptr), nullptr);
}

// --- A die of the real template.

class DiceRolls : public engine::EngineTest {
protected:
    DiceRolls() {
        // Switched off so that the scene does not advance it too; time passes for this die only
        // through Advance.
        die.SetEnabled(false);
        die.OnHit.Add([this](float strength, Vector3) { hits.push_back(strength); });
        die.OnWaiting.Add([this] { events += "waiting "; });
        die.OnSettling.Add([this] { events += "settling "; });
        die.OnSettled.Add([this](int face) { events += "settled" + std::to_string(face) + " "; });
        die.OnPop.Add([this](int) { events += "pop "; });
        die.OnRollTimeout.Add([this] { events += "timeout "; });
    }
    int Top() const { return Dice::TopFace(*die.body, die.faceAnchors, Dice::Up); }
    // The pivot carries the place on the floor and the body its height and its own shift, so only
    // the sum tells where the die is seen.
    Vector3 Place() const {
        const Vector3 floor = die.squashPivot->GetTransform().LocalPosition();
        return floor + die.body->GetTransform().LocalPosition();
    }
    Quaternion Shown() const {
        // The remap is a turn beneath the body that decides which face appears where. The body
        // alone may jump when it changes, and the product is what the eye sees.
        return die.body->GetTransform().LocalRotation() * die.remap->GetTransform().LocalRotation();
    }
    void Play(float seconds) {
        // Goes on in whole frames until the time is reached, so it may run over by up to a frame.
        for (float passed = 0; passed < seconds; passed += 1.0f / 60) die.Advance(1.0f / 60);
    }

    SmartDiceRoller& die = *Catalogue::Instantiate(WhiteDie)->Get<SmartDiceRoller>();
    std::string events;
    std::vector<float> hits;
};

TEST_F(DiceRolls, FollowTheRealDie) {
    // A negative variant leaves the choice of the shake to the die.
    die.NotifyMotion(-1);
    Play(1);
    EXPECT_EQ(die.State(), Phase::Shake);
    EXPECT_GT(Place().y, 0.5f);
    die.NotifyThrown();
    // The die is hidden as soon as it is thrown and is rolling by 0.4 seconds later.
    EXPECT_FALSE(die.squashPivot->IsActiveSelf());
    Play(0.4f);
    EXPECT_EQ(die.State(), Phase::Roll);
    ASSERT_FALSE(hits.empty());
    // The first hit of a throw has full strength.
    EXPECT_EQ(hits[0], 1);
    Play(1);
    die.SettleWithin(0.7f);
    die.NotifyResult(3);
    Play(1);
    // The order is part of the contract: waiting once it was thrown without a result, then
    // settling, the face, and the pop.
    EXPECT_EQ(events, "waiting settling settled3 pop ");
    EXPECT_EQ(Top(), 3);
    EXPECT_NEAR(Place().y, 0.5f, 0.001f);
}

// Every recording, turned for every face, with and without keeping where it lands.
TEST_F(DiceRolls, EndOnTheFaceThatWasReported) {
    for (const bool keep : {false, true}) {
        die.preserveLandingPose = keep;
        die.LandingXLimits = {-0.2f, 0.3f};
        for (int throws = 0; throws < 150; ++throws) {
            const int face = throws % 6 + 1;
            die.ResetRoll();
            // A result without a throw before it starts one, so the test needs no other call.
            die.NotifyResult(face);
            Play(1);
            ASSERT_EQ(die.State(), Phase::Result);
            EXPECT_EQ(Top(), face);
            const Vector3 place = Place(), edge = die.body->GetTransform().LocalRotation() * Dice::Right;
            EXPECT_NEAR(place.y, 0.5f, 0.001f);
            // When the landing is kept, only the limits on x bind it. Otherwise the die must end
            // in the middle, which is checked below.
            if (keep) {
                EXPECT_GE(place.x, -0.201f);
                EXPECT_LE(place.x, 0.301f);
                continue;
            }
            EXPECT_LT(glm::length(engine::Vector2(place.x, place.z)), 0.001f);
            // In the middle the die also stands on the diagonal, where an edge has equal parts
            // along x and z. If this edge points up or down it says nothing about that, so it is
            // passed over.
            if (std::abs(edge.y) < 0.5f) EXPECT_NEAR(std::abs(edge.x), std::abs(edge.z), 0.01f);
        }
    }
}

// From one motion to the next the die never jumps: neither its place nor how its faces look.
TEST_F(DiceRolls, GoOverIntoEachOtherWithoutAJump) {
    die.NotifyMotion(0);
    Play(0.5f);
    // Compares before and after the call itself, with no time advanced between them, so any
    // difference is a jump made by the change of motion.
    auto expectSame = [&](const char* what, const std::function<void()>& change) {
        const Vector3 place = Place();
        const Quaternion shown = Shown();
        change();
        EXPECT_LT(glm::length(Place() - place), 0.001f) << what;
        EXPECT_GT(std::abs(glm::dot(Shown(), shown)), 0.9999f) << what;
    };
    expectSame("smooth stop", [&] { die.StopSmoothly(4, 0.5f); });
    Play(0.6f);
    EXPECT_EQ(Top(), 4);
    die.NotifyThrown();
    Play(0.7f);
    expectSame("settle", [&] { die.NotifyResult(2); });
    Play(0.2f);
    // Comes 0.2 seconds into the way to 2, so the new motion must start from a pose that belongs
    // to no recording's beginning.
    expectSame("another face on the way", [&] { die.StopSmoothly(6, 0.5f); });
    Play(0.6f);
    EXPECT_EQ(Top(), 6);
}

TEST_F(DiceRolls, HearOnlyWhatFitsTheirPhase) {
    // Faces outside 1 to 6 are ignored and do not start a throw.
    die.NotifyResult(0);
    die.NotifyResult(7);
    EXPECT_EQ(die.State(), Phase::Idle);
    die.NotifyResult(2);
    EXPECT_EQ(die.State(), Phase::Throw);
    die.NotifyMotion(0);
    die.NotifyThrown();
    // While the die is still being thrown a newer result replaces the 2. Motion and a second throw
    // are not heard in this phase.
    die.NotifyResult(5);
    EXPECT_EQ(die.State(), Phase::Throw);
    Play(0.4f);
    // Too late: the die already settles on 5, and the events show that only 5 was told.
    die.NotifyResult(1);
    Play(1);
    EXPECT_EQ(events, "settling settled5 pop ");
    events = "";
    // The 5 already lies on top, so there is nothing to play and nothing to tell.
    die.StopSmoothly(5, 1);
    EXPECT_EQ(events, "");
    die.NotifyThrown();
    // So short a time is not taken literally. Settling is still going on after 0.09 seconds and
    // over by 0.11.
    die.SettleWithin(0.05f);
    die.NotifyResult(1);
    while (die.State() != Phase::Settle) die.Advance(0.01f);
    die.Advance(0.09f);
    EXPECT_EQ(die.State(), Phase::Settle);
    die.Advance(0.02f);
    EXPECT_EQ(die.State(), Phase::Result);
    die.ResetRoll();
    // 0 stands for no result and must not be left over from the last throw.
    EXPECT_EQ(die.Result(), 0);
}

TEST_F(DiceRolls, TellOnceWhenTheResultStaysAway) {
    die.NotifyThrown();
    // Still within the time allowed for a result, so only the waiting was told.
    Play(6.2f);
    EXPECT_EQ(events, "waiting ");
    Play(10);
    // Told once although the time goes far past the limit, and the die keeps rolling so that a
    // late result can still be used.
    EXPECT_EQ(events, "waiting timeout ");
    EXPECT_EQ(die.State(), Phase::Roll);
    // Meanwhile its lowest corner stays on the floor.
    const Quaternion turn = die.body->GetTransform().LocalRotation();
    // The height of a turned cube with edges of 1 is the sum of the upward parts of its three
    // edges, and its centre lies at half of that. Flat this gives 0.5; tipped onto an edge by 45
    // degrees, (0.707 + 0.707) / 2, or 0.707.
    const float reach =
        std::abs((turn * Dice::Right).y) + std::abs((turn * Dice::Up).y) + std::abs((turn * Dice::Forward).y);
    EXPECT_NEAR(Place().y, reach / 2, 0.001f);
}

TEST_F(DiceRolls, ShakeInEveryWayBeforeOneComesAgain) {
    const int count = static_cast<int>(DiceShakeLibrary::Load(Text("DiceShakeLibrary"))->variants.size());
    int last = -1;
    for (int round = 0; round < 20; ++round) {
        std::set<int> seen;
        for (int i = 0; i < count; ++i) {
            die.ResetRoll();
            die.NotifyMotion(-1);
            // Also holds from the end of one round to the start of the next, where a fresh order
            // could begin with the variant just shown.
            EXPECT_NE(die.CurrentShakeVariant(), last);
            seen.insert(last = die.CurrentShakeVariant());
        }
        // As many picks as there are variants must yield each of them once.
        EXPECT_EQ(static_cast<int>(seen.size()), count);
    }
}

TEST_F(DiceRolls, ShakeByTheHandLoopWithoutAnotherLibrary) {
    auto& other = *Catalogue::Instantiate(WhiteDie)->Get<SmartDiceRoller>();
    // Builds a roller with the clip library but no shake library. It borrows the body and anchors
    // of a second die, so that it does not move the one of the fixture.
    auto create = [&]() -> SmartDiceRoller& {
        const Scene::Assembly assembly;
        auto& made = Scene::App().Create("plain").Add<SmartDiceRoller>();
        made.syncLibraryJson = die.syncLibraryJson;
        made.squashPivot = other.squashPivot;
        made.body = other.body;
        made.remap = other.remap;
        made.faceAnchors = other.faceAnchors;
        return made;
    };
    SmartDiceRoller& plain = create();
    plain.SetEnabled(false);
    plain.ResetRoll();
    // No variant to pick; the shake then falls back to the hand loop of the clip library.
    EXPECT_EQ(plain.PickNextShakeVariant(), -1);
    plain.NotifyMotion(-1);
    Vector3 before = plain.body->GetTransform().LocalPosition();
    for (int i = 0; i < 300; ++i) {
        plain.Advance(1.0f / 60);
        const Vector3 now = plain.body->GetTransform().LocalPosition();
        // 300 frames are five seconds. No frame may move the body by 0.3 or more, the one where
        // the loop begins again included.
        EXPECT_LT(glm::length(now - before), 0.3f) << i;
        before = now;
    }
}

TEST_F(DiceRolls, AreTriedByHand) {
    // The demo leaves the advancing to the scene, so the die is switched on again here.
    die.SetEnabled(true);
    auto& demo = Scene::App().Create("demo").Add<SmartDiceDemo>();
    Step();
    engine::Input::App().PressKey(engine::KeyCode::R);
    Step();
    EXPECT_NE(demo.status.find("现实：摇"), std::string::npos);
    // The status ends with the digit of the face drawn, which the die must then settle on.
    const int face = demo.status.back() - '0';
    EXPECT_TRUE(StepUntil(8, [&] { return die.State() == Phase::Result; }));
    EXPECT_EQ(demo.status, "落定：" + std::to_string(face));
    engine::Input::App().PressKey(engine::KeyCode::Digit2);
    // Both keys are pressed before the step. What counts is that the die leaves the result it was
    // lying on.
    engine::Input::App().PressKey(engine::KeyCode::T);
    Step();
    Step();
    EXPECT_TRUE(StepUntil(2, [&] { return die.State() != Phase::Result; }));
}

}  // namespace
}  // namespace Zantor
