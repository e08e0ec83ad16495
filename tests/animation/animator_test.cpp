/*
 * Plays keyed states on a small tree of objects and checks the poses that come out. The fixture
 * gives the panel's Animator two states that move the card; the tests let time pass with Step, or
 * with Advance on the animator itself, and read the card. The last two tests build other trees,
 * from a template and by copying, where the states have to find their nodes again.
 */
#include "engine/animation/Animator.h"
#include "engine/scene/Scene.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Template.h"
#include "support/Harness.h"

namespace engine {
namespace {

AnimatorKeys Keys(const char* text) {
    return AnimatorKeys::Parse(text);
}

class AnimatorTest : public EngineTest {
protected:
    SceneObject& panel = Scene::App().CreateRect("panel");
    SceneObject& card = Scene::App().CreateRect("card", &panel);
    Animator& animator = panel.Add<Animator>();

    AnimatorTest() {
        card.Add<Image>();
        card.GetTransform().SetAnchoredPosition({100, 50});
        // "open" names no length and takes that of its last key, 1 s; "travel" lasts 4 s though
        // its keys end at 2.
        AnimatorState open{.name = "open"}, travel{.name = "travel", .seconds = 4};
        open.nodes.push_back({.at = &card,
                              .scale = Keys("0 0, 1 1 Linear"),
                              .color = Keys("0 1 0 0, 1 0 0 1 Linear"),
                              .alpha = Keys("0 0, 0.5 1 Linear")});
        travel.nodes.push_back(
            {.at = &card, .move = Keys("0 0 0, 2 200 -40 Linear"), .turn = Keys("0 0, 2 90 Linear")});
        animator.SetStates({open, travel});
    }
    float Scale() { return card.GetTransform().LocalScale().x; }
};

TEST_F(AnimatorTest, ReadsKeys) {
    const AnimatorKeys keys = Keys("0 0.9, 0.35 1 OutBack,  1 -2");
    ASSERT_EQ(keys.keys.size(), 3u);
    EXPECT_EQ(keys.numbers, 1);
    EXPECT_EQ(keys.keys[1].ease, Ease::OutBack);
    EXPECT_EQ(keys.keys[2].value.x, -2);
    // In turn: no value, no number, an unknown ease, keys of different sizes, times that run back,
    // and five values.
    for (const char* bad : {"1", "0 a", "0 1 Slow", "0 1, 1 2 3", "1 0, 0 1", "0 1 2 3 4 5"})
        EXPECT_THROW(Keys(bad), FieldError) << bad;
}

TEST_F(AnimatorTest, TheFirstStateBeginsWithTheObject) {
    EXPECT_TRUE(animator.IsPlaying("open"));
    Step(0.5);
    EXPECT_FLOAT_EQ(Scale(), 0.5f);
    EXPECT_EQ(card.Get<Image>()->Color(), (Color{0.5f, 0, 0.5f, 1}));
    Step(0.5);
    EXPECT_FALSE(animator.IsPlaying("open"));
    EXPECT_EQ(animator.NormalisedTime(), 1);
    card.GetTransform().SetLocalScale({3, 3, 3});
    Step(0.5);
    EXPECT_EQ(Scale(), 3) << "what is over touches nothing";

    // Switching the object off and on starts the first state anew. Switching the component,
    // further down, goes on from 0.25 instead.
    panel.SetActive(false);
    panel.SetActive(true);
    Step(0.25);
    EXPECT_FLOAT_EQ(Scale(), 0.25f);
    animator.SetEnabled(false);
    Step(0.25);
    EXPECT_FLOAT_EQ(Scale(), 0.25f) << "disabled, the pose stays";
    EXPECT_FALSE(animator.IsPlaying("open"));
    animator.SetEnabled(true);
    Step(0.25);
    EXPECT_FLOAT_EQ(Scale(), 0.5f);
}

TEST_F(AnimatorTest, PlaysStatesByName) {
    EXPECT_FALSE(animator.Play("missing"));
    EXPECT_FALSE(animator.HasState("missing"));
    EXPECT_EQ(animator.CurrentState(), "open");
    EXPECT_EQ(animator.LengthOf("travel"), 4);
    EXPECT_EQ(animator.LengthOf("open"), 1);

    // The second argument is a share of the length: 0.25 of 4 s is second 1, half way to the keys
    // at 2. The move is added to the card's own place: (100, 50) + (100, -20).
    ASSERT_TRUE(animator.Play("travel", 0.25f));
    animator.Advance(0);
    EXPECT_EQ(card.GetTransform().AnchoredPosition(), Vector2(200, 30));
    EXPECT_NEAR(card.GetTransform().LocalAngle(), 45, 1e-3);
    animator.Play("open", 1);
    animator.Advance(0);
    EXPECT_EQ(Scale(), 1);
    EXPECT_FALSE(animator.IsPlaying("open"));

    CanvasGroup& group = card.Add<CanvasGroup>();
    Clock::SetScale(0);
    animator.SetUnscaled(true);
    animator.SetSpeed(0.5f);
    animator.Play("open");
    // Half speed makes 0.25 s of it. The alpha keys end at 0.5 s, so alpha is half way, and it
    // goes to the CanvasGroup now that there is one.
    Step(0.5);
    EXPECT_FLOAT_EQ(Scale(), 0.25f);
    EXPECT_FLOAT_EQ(group.Alpha(), 0.5f);
}

TEST_F(AnimatorTest, PlaysBackward) {
    animator.SetBackward(true);
    animator.Play("open");
    // Time is counted from the end: 0.25 s in shows the pose of 0.75.
    animator.Advance(0.25f);
    EXPECT_FLOAT_EQ(Scale(), 0.75f);
    EXPECT_TRUE(animator.IsPlaying("open"));
    animator.Advance(1);
    EXPECT_EQ(Scale(), 0);
    EXPECT_FALSE(animator.IsPlaying("open"));
}

TEST_F(AnimatorTest, IsWrittenInATemplate) {
    const auto shop = Template::Parse(R"(<Node.Animator name="shop">
            <state name="open" seconds="2">
                <node at="card" scale="0 0, 1 1 Linear"/>
                <node at="." move="0 0 0, 1 10 0 Linear"/>
            </state>
            <state name="close" loop="true"/>
            <Image name="card"/>
        </Node.Animator>)",
                                      "shop");
    EXPECT_THAT(shop->Check(), testing::IsEmpty());
    SceneObject* made = shop->Instantiate(Scene::App());
    const float x = made->GetTransform().AnchoredPosition().x;
    Step(0.5);
    EXPECT_FLOAT_EQ(made->Find("card")->GetTransform().LocalScale().x, 0.5f);
    EXPECT_FLOAT_EQ(made->GetTransform().AnchoredPosition().x, x + 5);
    EXPECT_TRUE(made->Get<Animator>()->IsPlaying("open"));
    EXPECT_TRUE(made->Get<Animator>()->HasState("close"));

    // Both mistakes have to come out of one check: the missing node and the key that is no number.
    const auto bad = Template::Parse(
        R"(<Node.Animator><state name="open"><node at="car" turn="0 x"/></state></Node.Animator>)", "bad");
    EXPECT_THAT(bad->Check(), testing::Contains(testing::HasSubstr("'car'")));
    EXPECT_THAT(bad->Check(), testing::Contains(testing::HasSubstr("is no key")));
}

TEST_F(AnimatorTest, StatesGoOverToCopies) {
    SceneObject& clone = Scene::App().Clone(panel, nullptr);
    SceneObject& other = Scene::App().CreateRect("other");
    SceneObject& otherCard = Scene::App().CreateRect("card", &other);
    other.Add<Animator>().TakeStates(animator);
    // The original stands still, so a copy that moved the original's card in place of its own
    // would spoil the scale of 1 below.
    animator.SetEnabled(false);
    Step(0.5);
    EXPECT_EQ(Scale(), 1);
    EXPECT_FLOAT_EQ(clone.Find("card")->GetTransform().LocalScale().x, 0.5f);
    EXPECT_FLOAT_EQ(otherCard.GetTransform().LocalScale().x, 0.5f);
}

}  // namespace
}  // namespace engine
