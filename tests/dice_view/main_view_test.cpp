/*
 * Plays the pair of dice of the main screen through their view, in a small copy of that screen. A
 * throw goes from StartRolling to PlayReleased and StopAt, though StopAt also works alone, and a
 * later call replaces one still on its way. The tests read the faces from the dice models
 * themselves and collect the completion callbacks as letters in one string, so that a missing,
 * doubled or late callback shows. The last test mixes these calls at random over many rounds.
 */
#include "dice_view/roller/DiceRemap.h"
#include "dice_view/views/MainUIDice3DView.h"
#include "engine/animation/SkeletonGraphic.h"
#include "engine/media/Loudspeaker.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Template.h"
#include "foundation/sound/SoundMgr.h"
#include "support/GameTest.h"
#include "support/Rounds.h"
#include "ui/widgets/UpDownAnim.h"

namespace Zantor {
namespace {

using engine::SceneObject;
using Phase = SmartDiceRoller::Phase;

// As on the main screen: two questions, the group that rolls, the group that lies.
constexpr const char* Screen = R"(
    <Canvas>
        <Image.UpDownAnim name="question1" center="984 682" size="132 132" startPos="-30" endPos="30"/>
        <Image.UpDownAnim name="question2" center="1404 738" size="132 132" startPos="-30" endPos="30"/>
        <Node name="rolling">
            <Skeleton center="900 500" size="100 100" scale="0.75"/>
            <Skeleton center="1000 500" size="100 100" scale="0.75"/>
        </Node>
        <Node name="result">
            <Skeleton name="result1" center="900 500" size="100 100" scale="0.75"/>
            <Skeleton name="result2" center="1000 500" size="100 100" scale="0.75"/>
        </Node>
    </Canvas>)";

class MainDice : public GameTest {
protected:
    // The view is given its parts before the dice are looked up, as they hang under a render rig
    // that is not in the template above. The rig's children give the indices: dice[0] shows the
    // first face, dice[1] the second.
    MainDice() {
        SoundMgr::Instance();
        view.Initialize("Assets/Prefabs/Dice/WhiteDie.prefab", "Assets/Prefabs/Dice/BlackDie.prefab",
                        Part("rolling"), *Part("result1").Get<engine::SkeletonGraphic>(),
                        *Part("result2").Get<engine::SkeletonGraphic>(), &Part("question1"),
                        &Part("question2"));
        for (SceneObject* child : Scene().Find("Main UI Dice Render Rig", true)->Children())
            dice.push_back(child->Get<SmartDiceRoller>());
    }
    static engine::Scene& Scene() { return engine::Scene::App(); }
    SceneObject& Part(const char* name) { return *screen.FindBelow(name); }
    // Reads what really lies on top, by comparing the face anchors with the vertical, instead of
    // asking the roller for its result. A 3 and a 5 give "35".
    std::string Faces() const {
        std::string faces;
        for (auto* die : dice)
            faces += std::to_string(Dice::TopFace(*die->body, die->faceAnchors, {0, 1, 0}));
        return faces;
    }
    // Appends and never overwrites, so "ab" means that both callbacks ran, in this order.
    std::function<void()> Note(const std::string& name) {
        return [this, name] { done += name; };
    }

    // Declared before the view and the dice, which are made from it.
    SceneObject& screen = *engine::Template::Parse(Screen, "Screen")->Instantiate(Scene());
    MainUIDice3DView& view = screen.Add<MainUIDice3DView>();
    std::vector<SmartDiceRoller*> dice;
    std::string done;
};

TEST_F(MainDice, ShakeFlyAndStopOnBothFaces) {
    view.SetTraceContext("roll 1");
    view.StartRolling();
    StepFor(1);
    EXPECT_EQ(dice[0]->State(), Phase::Shake);
    // Both dice must shake by the same variant, since the two tracks of a recording belong
    // together.
    EXPECT_EQ(dice[0]->CurrentShakeVariant(), dice[1]->CurrentShakeVariant());
    view.PlayReleased();
    // A second release during the same throw must change nothing.
    view.PlayReleased();
    StepFor(1);
    EXPECT_EQ(dice[1]->State(), Phase::Roll);
    // Although 3 is passed as the time, the stop is over between 0.6 and 0.8 seconds after the
    // call.
    view.StopAt(3, 5, 3, Note("a"));
    StepFor(0.6);
    EXPECT_EQ(done, "");
    StepFor(0.2);
    EXPECT_EQ(done, "a");
    EXPECT_EQ(Faces(), "35");
    // An event of the pair is logged with die=-1, one of a single die with its index.
    EXPECT_TRUE(HasLogged("roll 1, presentation=1, die=-1, event=both-results:3,5, scaledTime="));
    EXPECT_TRUE(HasLogged("die=1, event=settled:5"));
    // Each on its own side of the middle, at least an edge from the other.
    const float apart = dice[1]->squashPivot->GetTransform().LocalPosition().x -
                        dice[0]->squashPivot->GetTransform().LocalPosition().x;
    EXPECT_GE(apart, -0.01f);
}

// What is asked of the dice at a moment, and what comes of it.
TEST_F(MainDice, StopWhereTheLastCallWants) {
    // Each case stops on 2 and 6, waits, then stops again. Where the first stop had time to end,
    // both callbacks run and done is "ab"; where it was overtaken, only "b" runs, even if the
    // faces are the same. The faces 0 and 9 are brought into the range of a die, giving "16".
    struct {
        const char* name;
        double after;  // the first stop
        int first, second;
        const char *faces, *done;
    } const cases[] = {
        {"without a throw before", 5, 2, 6, "26", "ab"}, {"the same while they settle", 0.6, 2, 6, "26", "b"},
        {"others while they fly", 0.2, 4, 4, "44", "b"}, {"others while they settle", 0.7, 4, 6, "46", "b"},
        {"others when they lie", 5, 1, 1, "11", "ab"},   {"no faces", 5, 0, 9, "16", "ab"}};
    for (auto& c : cases) {
        // Hiding the dice first keeps the result of the previous case from counting as the start
        // of this one.
        view.Hide();
        done = "";
        view.StopAt(2, 6, 0.7f, Note("a"));
        StepFor(c.after);
        view.StopAt(c.first, c.second, 0.7f, Note("b"));
        StepFor(3);
        EXPECT_EQ(Faces(), c.faces) << c.name;
        EXPECT_EQ(done, c.done) << c.name;
        // Showing the faces that already lie there must not set the dice moving: they are settled
        // right after the call and still found so when stepped.
        view.ShowResult(c.faces[0] - '0', c.faces[1] - '0');
        EXPECT_TRUE(view.BothSettled()) << c.name;
        EXPECT_TRUE(StepUntil(0.1, [&] { return view.BothSettled(); }));
    }
}

TEST_F(MainDice, HearNothingAfterARetryUntilTheNextThrow) {
    view.StopAt(2, 3, 0, Note("a"));
    StepFor(0.1);
    // After this the view ignores a whole throw: "a" is dropped, "b" is never taken, and the dice
    // stay idle. Setting a trace context opens it again.
    view.ResetForRetry();
    view.StartRolling();
    view.PlayReleased();
    view.StopAt(2, 3, 0, Note("b"));
    StepFor(3);
    EXPECT_EQ(done, "");
    EXPECT_EQ(dice[0]->State(), Phase::Idle);
    view.SetTraceContext("again");
    view.StopAt(2, 3, 0, Note("c"));
    // Withdraws only the callback. The dice still go on to 2 and 3.
    view.CancelCompletion();
    StepFor(3);
    EXPECT_EQ(done, "");
    EXPECT_EQ(Faces(), "23");
}

TEST_F(MainDice, StandStillWhileNobodySeesThem) {
    view.StopAt(2, 3, 0, Note("a"));
    // With both groups hidden the dice get no time, so three seconds do not end the stop. Showing
    // one of the groups is enough for it to go on.
    Part("rolling").SetActive(false);
    Part("result").SetActive(false);
    StepFor(3);
    EXPECT_EQ(done, "");
    Part("result").SetActive(true);
    StepFor(3);
    EXPECT_EQ(done, "a");
}

// They lie where the "?" would rest, whatever its bob and the group's scale.
TEST_F(MainDice, LieInTheMiddleOfTheBob) {
    // The waits add up, so the bob is looked at after 0, 0.3 and 1.4 seconds, at different
    // heights.
    for (double wait : {0.0, 0.3, 1.1}) {
        StepFor(wait);
        const engine::Vector3 middle =
            MainUIDice3DView::GetSlotCenter(Part("question1"), Part("question1").Get<UpDownAnim>());
        EXPECT_NEAR(middle.x, 984, 0.5f);
        // The bob runs from -30 to 30, whose middle is 0, and that is half of 1080 on the screen.
        // The 682 in the template plays no part.
        EXPECT_NEAR(middle.y, 540, 0.5f) << wait;  // the anchored heights are those of the bob
    }
}

TEST_F(MainDice, AreHeardWhenTheyLand) {
    view.StartRolling();
    view.PlayReleased();
    StepFor(1);
    int landings = 0;
    for (auto& sound : engine::Loudspeaker::Played()) landings += sound.address.ends_with("diceLanding.wav");
    EXPECT_GE(landings, 2);
    // A stop without a callback is allowed, and it must also end the rolling sound, which would
    // otherwise be left with a negative end.
    view.StopAt(1, 2, 0, nullptr);
    StepFor(2);
    EXPECT_FALSE(std::ranges::any_of(engine::Loudspeaker::Played(), [](auto& sound) {
        return sound.address.ends_with("diceRolling.mp3") && sound.end < 0;
    }));
}

class LongMainDice : public MainDice {};

// As throws come in a match: sometimes the result is there at once, sometimes late, sometimes it is
// corrected.
TEST_F(LongMainDice, NeverShowAWrongFace) {
    // A fixed seed, so that a failure in round i comes again.
    engine::RandomGenerator draws(5);
    for (int i = 0; i < Rounds(500); ++i) {
        view.SetTraceContext("roll");
        done = "";
        // The upper bound is left out for whole numbers: 0 to 3 is drawn, and three rounds in four
        // begin with a throw, while the rest stop straight away.
        if (draws.Range(0, 4) > 0) {
            view.StartRolling();
            StepFor(draws.Range(0.0f, 0.6f));
            view.PlayReleased();
            StepFor(draws.Range(0.0f, 0.9f));
        }
        int faces[2];
        for (int calls = draws.Range(1, 3); calls > 0; --calls) {
            for (int& face : faces) face = draws.Range(1, 7);
            // At most two calls are made, and the array keeps the faces of the last one, which is
            // what must lie there in the end.
            view.StopAt(faces[0], faces[1], 0.7f, Note("a"));
            if (calls > 1) StepFor(draws.Range(0.0f, 1.2f));
        }
        ASSERT_TRUE(StepUntil(3, [&] { return view.BothSettled(); })) << i;
        EXPECT_EQ(Faces(), std::to_string(faces[0] * 10 + faces[1])) << i;
        // An earlier call may have ended before it was corrected, so "aa" is as right as "a".
        EXPECT_TRUE(done.ends_with("a")) << i;
    }
}

}  // namespace
}  // namespace Zantor
