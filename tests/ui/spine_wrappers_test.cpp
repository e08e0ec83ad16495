// What panels use to play the animations of figures.
#include <stdexcept>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/scene/Scene.h"
#include "support/GameTest.h"
#include "ui/widgets/SpineAnimMgr.h"
#include "ui/widgets/SpineAnimPlayer.h"
#include "ui/widgets/SpineAnimSequence.h"
#include "ui/widgets/SpineAnimTimeline.h"
#include "ui/widgets/SpineAutoPlay.h"

namespace Zantor {
namespace {

// Builds figures from a small skeleton with no pictures, whose three animations have round
// lengths: two seconds for throw, one for fly and one for hit. The times stepped below are
// reckoned from these.
class SpineWrappersTest : public GameTest {
protected:
    static std::shared_ptr<engine::SkeletonData> Data() {
        // A cue is an event named "cue", told from others by its text. The event named "landed" in
        // throw is there to be ignored, since its name is not what is looked for.
        return engine::SkeletonData::Parse(R"({
            "stands": [0, 0],
            "parts": [{"name": "root", "joint": [0, 0]}],
            "animations": {
                "throw": {"seconds": 2, "events": [{"time": 0.5, "name": "landed", "text": "other"},
                                                    {"time": 1.2, "name": "cue", "text": "released"}]},
                "fly": {"seconds": 1, "events": [{"time": 0.8, "name": "cue", "text": "landed"}]},
                "hit": {"seconds": 1}
            }})",
                                           {});
    }
    static engine::SceneObject& Figure() {
        auto& object = engine::Scene::App().CreateRect("figure");
        object.Add<engine::SkeletonGraphic>().SetData(Data());
        return object;
    }
};

TEST_F(SpineWrappersTest, EachFollowerStartsAtTheCueBefore) {
    const auto data = Data();
    engine::SkeletonTracks tracks;
    tracks.SetData(data);
    const auto entries =
        SpineAnimTimeline::Play(tracks, *data, "throw", {"fly", "hit"}, {"released", "landed"});
    ASSERT_EQ(entries.size(), 3u);
    // Delays add up along the chain: fly starts 1.2 seconds into throw, at "released", and hit
    // starts 0.8 seconds into fly, at 1.2 + 0.8 = 2.0.
    EXPECT_FLOAT_EQ(entries[1]->Delay(), 1.2f);
    EXPECT_FLOAT_EQ(entries[2]->Delay(), 2.0f);
    EXPECT_EQ(tracks.Current(2), entries[2]);
    tracks.Clear();

    using Names = std::vector<std::string>;
    // Too few cues, a cue given by the event's name instead of its text, an unknown follower, and
    // an unknown first animation.
    const std::tuple<const char*, Names, Names> wrong[] = {{"throw", {"fly"}, {}},
                                                           {"throw", {"fly"}, {"cue"}},
                                                           {"throw", {"dance"}, {"released"}},
                                                           {"dance", {}, {}}};
    for (auto& [first, followers, cues] : wrong) {
        EXPECT_THROW(SpineAnimTimeline::Play(tracks, *data, first, followers, cues), std::invalid_argument);
        // Everything is checked before anything starts, so not even a valid first animation is
        // left playing.
        EXPECT_EQ(tracks.Current(0), nullptr);
    }
}

TEST_F(SpineWrappersTest, PlayerTellsOfStartAndEnd) {
    auto& player = Figure().Add<SpineAnimPlayer>();
    std::vector<std::string> told;
    player.OnAnimStart = [&](const std::string& name) { told.push_back("start " + name); };
    player.OnAnimComplete = [&](const std::string& name) { told.push_back("end " + name); };
    EXPECT_EQ(player.Play("dance"), -1);
    EXPECT_EQ(player.Play("hit"), 0);
    EXPECT_TRUE(player.IsPlaying());
    StepFor(1.2);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(told, (std::vector<std::string>{"start hit", "end hit"}));

    player.Play("hit");
    player.PreCleanup();
    EXPECT_FALSE(player.Object().IsActiveSelf());
    StepFor(1.2);
    // Neither the start nor the end of the second hit is told: Play itself tells nothing yet, and
    // the cleanup comes before the next step.
    EXPECT_EQ(told.size(), 2u);
}

TEST_F(SpineWrappersTest, SequenceGoesFromStepToStep) {
    auto& sequence = Figure().Add<SpineAnimSequence>();
    const auto name = [&] { return sequence.CurrentStep() ? sequence.CurrentStep()->animName : ""; };
    int completed = 0;
    sequence.onSequenceComplete.listener = [&] { ++completed; };
    // After 1.2 seconds hit is over and fly waits out its delay, so the step has changed while
    // nothing plays. Fly then runs from about 1.5 to 2.5; one round of a loop ends its step, so by
    // 2.6 the sequence is complete.
    sequence.animSteps = {{.animName = "hit"}, {.animName = "fly", .loop = true, .delay = 0.5f}};
    sequence.PlaySequence();
    EXPECT_EQ(name(), "hit");
    StepFor(1.2);
    EXPECT_EQ(name(), "fly");
    EXPECT_FALSE(sequence.Object().Get<SpineAnimPlayer>()->IsPlaying());
    StepFor(1.4);
    EXPECT_EQ(name(), "");
    EXPECT_EQ(completed, 1);

    sequence.animSteps[0].continueNext = false;
    sequence.PlaySequence();
    StepFor(2);
    // A step that does not continue holds the sequence there: it still counts as playing long
    // after its animation ended, until the object is hidden.
    EXPECT_EQ(sequence.CurrentStepIndex(), 0);
    EXPECT_TRUE(sequence.IsPlaying());
    ExpectLog("[SpineAnimSequence] 步骤索引越界: 2");
    sequence.JumpToStep(2);
    sequence.Object().SetActive(false);
    EXPECT_EQ(sequence.CurrentStepIndex(), -1);
}

TEST_F(SpineWrappersTest, AutoPlayGoesOnOnce) {
    auto& object = Figure();
    // The fields have to be set before the component wakes, so the object sleeps until then.
    object.SetActive(false);
    auto& play = object.Add<SpineAutoPlay>();
    play.animName = "hit";
    play.nextAnimName = "fly";
    play.delay = 0.3f;
    object.SetActive(true);
    auto& player = *object.Get<SpineAnimPlayer>();
    Step();
    EXPECT_FALSE(player.IsPlaying());
    // The delay and hit take 0.3 + 1 = 1.3 seconds, so fly is under way here and over a second
    // later, with no third round.
    StepFor(1.5);
    EXPECT_EQ(player.CurrentAnimName(), "fly");
    StepFor(1);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_TRUE(play.HasPlayed());
}

TEST_F(SpineWrappersTest, QueuePassesOverWhatCannotPlay) {
    auto& object = Figure();
    auto manager = SpineAnimMgr::Instance();
    std::string ended;
    manager->QueuePlayAnim(&object, "hit", false, [&] { ended += "1"; });
    manager->QueuePlayAnim(nullptr, "hit", false, [&] { ended += "2"; });
    manager->QueuePlayAnim(&object, "fly", false, [&] { ended += "3"; });
    EXPECT_TRUE(manager->IsPlaying(&object));
    ExpectLog("[SpineAnimMgr]");
    StepFor(2.3);
    // The entry without a figure is logged and passed over. Its callback is not called, yet the
    // queue goes on to the third: two animations of one second fit into 2.3.
    EXPECT_EQ(ended, "13");
    manager->QueuePlayAnim(&object, "hit");
    EXPECT_TRUE(manager->IsPlaying(&object));
}

TEST_F(SpineWrappersTest, QueueGoesOnOnceForALoop) {
    auto &first = Figure(), &second = Figure(), &third = Figure();
    auto manager = SpineAnimMgr::Instance();
    manager->QueuePlayAnim(&first, "hit", true);
    manager->QueuePlayAnim(&second, "hit", false, {}, 0.1f);
    manager->QueuePlayAnim(&third, "hit");
    // The loop finishes a round at 1 second and another at 2. The first moves the queue on to the
    // second figure; if the next did so too, the third would be playing by now.
    StepFor(2.5);
    EXPECT_TRUE(manager->IsPlaying(&second));
    EXPECT_FALSE(manager->IsPlaying(&third));
}

}  // namespace
}  // namespace Zantor
