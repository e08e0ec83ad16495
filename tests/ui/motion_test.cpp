// Endless motions, the light that marks what is chosen, and rows of pictures.
#include "engine/animation/Tween.h"
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "support/GameTest.h"
#include "ui/widgets/BreathAnim.h"
#include "ui/widgets/LotteryAnimItem.h"
#include "ui/widgets/PendulumSelf.h"
#include "ui/widgets/RotationSelf.h"
#include "ui/widgets/SequenceFrameAnimator.h"
#include "ui/widgets/UIImageSweepLight.h"
#include "ui/widgets/UIMainCardSelectedMotion.h"
#include "ui/widgets/UIStatusBubbleLoop.h"
#include "ui/widgets/UpDownAnim.h"

namespace Zantor {
namespace {

class MotionTest : public GameTest {
protected:
    MotionTest() { Step(); }
    engine::SceneObject& object = engine::Scene::App().CreateRect("object");
    engine::Transform& transform = object.GetTransform();
};

TEST_F(MotionTest, BreathFadesPictureAndTexts) {
    auto& image = object.Add<engine::Image>();
    auto& text = object.GetScene().CreateRect("text", &object).Add<engine::Text>();
    text.SetAlpha(0.5f);
    auto& breath = object.Add<BreathAnim>();
    StepFor(0.5);
    EXPECT_NEAR(image.Color().a, 0.5, 0.02);
    EXPECT_NEAR(text.Color().a, 0.25, 0.02);
    breath.SetEnabled(false);
    StepFor(0.5);
    breath.SetEnabled(true);
    StepFor(0.5);
    EXPECT_NEAR(image.Color().a, 0, 0.04);
    StepFor(1);
    EXPECT_NEAR(image.Color().a, 1, 0.04);
}

TEST_F(MotionTest, MovesForEver) {
    auto& drift = object.Add<UpDownAnim>();
    drift.startPos = 10;
    drift.endPos = 30;
    object.Add<PendulumSelf>();
    StepFor(0.5);
    EXPECT_NEAR(transform.AnchoredPosition().y, 20, 0.5);
    EXPECT_NEAR(transform.LocalAngle(), 20, 0.5);
    StepFor(1);
    EXPECT_NEAR(transform.AnchoredPosition().y, 20, 0.5);
    EXPECT_NEAR(transform.LocalAngle(), 20, 0.5);

    auto& wheel = object.GetScene().CreateRect("wheel");
    wheel.Add<RotationSelf>().useUnscaledTime = true;
    engine::Clock::SetScale(0);
    Step(0.25);
    EXPECT_NEAR(wheel.GetTransform().LocalAngle(), -90, 0.5);
    engine::Clock::SetScale(1);
}

TEST_F(MotionTest, LotteryStepsToTheLeftAndBeginsAgain) {
    object.Add<LotteryAnimItem>();
    std::vector<int> places;
    for (int i = 0; i < 7; ++i) {
        for (int frame = 0; frame < 4; ++frame) Step(0.125);
        places.push_back(static_cast<int>(transform.AnchoredPosition().x));
    }
    EXPECT_EQ(places, (std::vector{1060, 888, 716, 544, 372, 200, 1060}));
}

TEST_F(MotionTest, BubblePopsStaysAndHides) {
    transform.SetLocalScale({2, 2, 2});
    auto& bubble = object.Add<UIStatusBubbleLoop>();
    const std::pair<double, float> scales[] = {{0, 0},    {0.273, 2.24f}, {1, 2},  {4.4, 2},
                                               {4.75, 0}, {7.1, 0},       {8.2, 2}};
    double now = 0;
    for (auto [time, scale] : scales) {
        if (time > now) Step(time - now);
        now = time;
        EXPECT_NEAR(transform.LocalScale().x, scale, 0.01) << time;
    }
    bubble.SetEnabled(false);
    EXPECT_EQ(transform.LocalScale().x, 2);
}

TEST_F(MotionTest, SweepGlidesAcrossAndRests) {
    auto& image = object.Add<engine::Image>();
    auto& sweep = object.Add<UIImageSweepLight>();
    const auto value = [&](const char* name) { return image.Material()->GetFloat(name); };
    EXPECT_NEAR(value("_SweepProgress"), -0.18, 0.001);
    Step(1);
    EXPECT_NEAR(value("_SweepProgress"), 0.5, 0.001);
    EXPECT_EQ(value("_SweepIntensity"), 1);
    Step(1.5);
    EXPECT_NEAR(value("_SweepProgress"), 1.18, 0.001);
    EXPECT_EQ(value("_SweepIntensity"), 0);
    Step(2.5);
    EXPECT_NEAR(value("_SweepProgress"), 0.5, 0.001);

    sweep.ConfigureAppearance({1, 1, 1, 1}, 0, 5, 0, 0, -1);
    EXPECT_EQ(value("_SweepWidth"), 0.01f);
    EXPECT_EQ(value("_SweepIntensity"), 3);
    sweep.ConfigureAppearance({1, 1, 1, 1}, 0.28f, 1, 0, 8, 0);
    sweep.PlaySweepFromProgress(0.12f);
    EXPECT_NEAR(value("_SweepProgress"), 0.12, 0.001);

    const auto& corner = image.DrawnMesh().vertices[0];
    EXPECT_EQ(corner.uv.z, corner.position.x > 0 ? 1 : 0);
    const auto material = image.Material();
    sweep.SetEnabled(false);
    EXPECT_EQ(image.Material(), nullptr);
    sweep.SetEnabled(true);
    EXPECT_EQ(image.Material(), material);
}

TEST_F(MotionTest, SelectedCardFloatsUnlessATweenHoldsIt) {
    object.Add<engine::Image>();
    auto& card = object.Add<UIMainCardSelectedMotion>();
    card.SetSelected(true);
    auto& sweep = *object.Get<UIImageSweepLight>();
    EXPECT_TRUE(sweep.IsSweepActive());
    Step(0.4);  // a quarter of its way
    EXPECT_NEAR(transform.LocalPosition().y, 6, 0.01);
    Step(0.4);
    EXPECT_NEAR(transform.LocalPosition().y, 0, 0.01);
    Step(0.4);
    const auto tween = engine::Tween::MoveLocal(transform, {0, 100, 0}, 1).SetEase(engine::Ease::Linear);
    Step(0.5);
    EXPECT_NEAR(transform.LocalPosition().y, 50, 0.01);
    tween.Kill();
    Step(0.4);
    card.SetSelected(false);
    EXPECT_NEAR(transform.LocalPosition().y, 50, 0.01);
    EXPECT_FALSE(sweep.IsSweepActive());
}

TEST_F(MotionTest, SelectedCardKeepsItsPlaceWhenItsRowIsLaidOutAnew) {
    auto& row = object.Add<engine::HorizontalLayoutGroup>();
    auto& card = object.GetScene().CreateRect("card", &object).Add<UIMainCardSelectedMotion>();
    Step();
    const engine::Vector3 place = card.GetTransform().LocalPosition();
    card.SetSelected(true);
    Step(0.4);
    row.SetSpacing(10);
    Step();
    Step();
    card.SetSelected(false);
    EXPECT_EQ(card.GetTransform().LocalPosition(), place);
}

TEST_F(MotionTest, FramesFollowEachOther) {
    auto& image = object.Add<engine::Image>();
    auto& frames = object.Add<SequenceFrameAnimator>();
    SequenceFrameAnimator::Sprites sprites;
    for (int i = 0; i < 10; ++i)
        sprites.push_back(engine::Sprite::FromTexture(engine::Texture::Create(1, 1), std::to_string(i)));
    int completed = 0;
    frames.onComplete.listener = [&] { completed += frames.IsPlaying() ? 100 : 1; };
    frames.SetFrames(sprites);
    frames.SetSpeedScale(2);
    Step(0.101);
    EXPECT_EQ(image.GetSprite()->Name(), "6");
    Step(0.1);
    EXPECT_EQ(image.GetSprite()->Name(), "2");
    frames.SetLoop(false);
    Step(1);
    EXPECT_EQ(image.GetSprite()->Name(), "9");
    EXPECT_EQ(completed, 1);

    for (auto [asked, shown] : {std::pair{99, 9}, {-1, 0}}) {
        frames.SetFrame(asked);
        EXPECT_EQ(frames.CurrentFrame(), shown);
    }
    frames.SetFrames({sprites[3]});
    Step(1);
    EXPECT_TRUE(frames.IsPlaying());
    EXPECT_EQ(completed, 1);
}

TEST_F(MotionTest, DiceStopFramesAreLoadedOnce) {
    for (int i = 0; i < 24; ++i)
        engine::Catalogue::Add(engine::Format("Assets/Arts/UI/diceAnim/dice2_stop6/hstz_{0:D5}.png", i),
                               engine::Sprite::FromTexture(engine::Texture::Create(1, 1)));
    const auto frames = SequenceFrameAnimator::LoadDiceStopFrames(1, 9);
    ASSERT_EQ(frames.size(), 24u);
    EXPECT_EQ(SequenceFrameAnimator::LoadDiceStopFrames(1, 6), frames);
    SequenceFrameAnimator::ClearDiceStopFrameCache();
}

}  // namespace
}  // namespace Zantor
