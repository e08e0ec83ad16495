/*
 * Checks how presses, moves, keys and typed text reach buttons, scroll views, sliders, toggles and
 * text fields. Tests queue events on Input::App(), and Step lets a frame pass in which the
 * elements see them. Changes of a touch are spread over frames, so a test must step often enough
 * before it looks at the result; Tap does so for a whole click. Touch positions have y up from the
 * bottom of a canvas 1080 high, while templates measure y down from the top.
 */
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Input.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Template.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "support/Harness.h"

namespace engine {
namespace {

class PointerTest : public EngineTest {
public:
    PointerTest() { canvas.Add<Canvas>(); }

    SceneObject& Make(const std::string& xml) {
        return *Template::Parse(xml, "Assets/Test.prefab")->Instantiate(scene, &canvas);
    }
    // Press and release show in different frames, so two steps are needed until both have been
    // seen.
    void Tap(Vector2 position) {
        Input::App().Press(position);
        Input::App().Release();
        Step();
        Step();
    }

    Scene& scene = Scene::App();
    SceneObject& canvas = scene.CreateRect("CanvasRoot");
};

TEST_F(PointerTest, InputShowsOneChangeInEachFrame) {
    Input& input = Input::App();
    input.Press({10, 20});
    input.Move({15, 20});
    input.Move({30, 20});
    input.Release();
    input.Press({50, 50});
    input.PressKey(KeyCode::Escape);
    std::vector<std::pair<TouchPhase, Vector2>> seen;
    for (int i = 0; i < 6; ++i) {
        Step();
        // The key was queued last but shows in the first frame: keys do not wait for the touches
        // before them.
        EXPECT_EQ(input.KeyPressed(KeyCode::Escape), i == 0);
        for (auto& touch : input.Touches()) seen.emplace_back(touch.phase, touch.position);
    }
    // Both moves are absorbed by the release, which carries the last position, 30. The second
    // press waits for a frame of its own and then rests in place for the remaining three.
    EXPECT_EQ(seen, (std::vector<std::pair<TouchPhase, Vector2>>{{TouchPhase::Began, {10, 20}},
                                                                 {TouchPhase::Ended, {30, 20}},
                                                                 {TouchPhase::Began, {50, 50}},
                                                                 {TouchPhase::Stationary, {50, 50}},
                                                                 {TouchPhase::Stationary, {50, 50}},
                                                                 {TouchPhase::Stationary, {50, 50}}}));
}

TEST_F(PointerTest, ClicksGoToTheNearestButtonAboveWhatIsHit) {
    // Later children lie above earlier ones: cover hides the left quarter of the button, and open
    // lies over below but lets touches through.
    SceneObject& made = Make(R"(
        <Node>
            <Image.Button name="below" at="0 0" size="400 400"/>
            <Image.Button name="button" at="100 100" size="200 100"><Text name="label" text="yes"/></Image.Button>
            <Image name="cover" at="100 100" size="50 100"/>
            <Image name="open" at="300 0" size="100 100" takesTouches="false"/>
        </Node>)");
    std::string clicked;
    for (const char* name : {"below", "button"})
        made.Find(name)->Get<Button>()->AddListener([&clicked, name] { clicked += name; });
    auto clickedAt = [&](float x, float y) {
        clicked.clear();
        // Turns a distance from the top, as in the template, into a height from the bottom.
        Tap({x, 1080 - y});
        return clicked;
    };
    EXPECT_EQ(clickedAt(250, 150), "button");
    EXPECT_EQ(clickedAt(120, 150), "") << "the cover takes it, and has no button above it";
    EXPECT_EQ(clickedAt(350, 50), "below");
    EXPECT_EQ(clickedAt(900, 50), "");

    auto& group = made.Find("button")->Add<CanvasGroup>();
    group.SetAlpha(0);
    EXPECT_EQ(clickedAt(250, 150), "button") << "an invisible group still takes touches";
    // The button no longer answers but still takes the touch, so below hears nothing. Only without
    // blocking, further down, does the touch pass through.
    group.SetInteractable(false);
    EXPECT_EQ(clickedAt(250, 150), "");
    group.SetBlocksTouches(false);
    EXPECT_EQ(clickedAt(250, 150), "below");

    clicked.clear();
    EXPECT_TRUE(Pointer::Click(scene, "Node/below"));
    EXPECT_EQ(clicked, "below");
    // The label exists, but under the button and not under the cover, so the path matches nothing
    // and that is logged.
    EXPECT_FALSE(Pointer::Click(scene, "cover/label"));
    EXPECT_TRUE(HasLogged("there is no active cover/label to click"));
}

TEST_F(PointerTest, ReleasingElsewhereOrDraggingIsNoClick) {
    // The view is centred on 1920 by 1080 and spans x from 760 to 1160. At height 540 button a
    // lies from 760 to 960 and b from there to 1160.
    SceneObject& made = Make(R"(
        <ScrollView size="400 100" vertical="false">
            <Node name="content" at="0 30" size="1000 50">
                <Image.Button name="a" at="0 0" size="200 50"/>
                <Image.Button name="b" at="200 0" size="200 50"/>
            </Node>
        </ScrollView>)");
    int clicks = 0;
    for (const char* name : {"a", "b"}) made.FindBelow(name)->Get<Button>()->AddListener([&] { ++clicks; });
    auto& view = *made.Get<ScrollView>();

    Input& input = Input::App();
    // Begins on a and ends 300 further left, outside the view. The content can travel 1000 - 400 =
    // 600, so that is about half the way.
    input.Press({900, 540});
    input.Move({600, 540});
    input.Release();
    for (int i = 0; i < 3; ++i) Step();
    EXPECT_EQ(clicks, 0);
    EXPECT_GT(view.HorizontalPosition(), 0.4f);
    // Ends any movement left over from the drag, which could otherwise shift the positions set
    // next.
    view.StopMovement();

    view.SetHorizontalPosition(1);
    EXPECT_EQ(made.Find("content")->GetTransform().WorldCorners()[2].x, 1160);
    view.SetHorizontalPosition(0);
    EXPECT_EQ(made.Find("content")->GetTransform().WorldCorners()[0], Vector3(760, 510, 0));
    Tap({800, 540});
    EXPECT_EQ(clicks, 1);
}

TEST_F(PointerTest, ASecondTapIsNotForWhatHasJustCome) {
    const auto makePanel = [&](const char* name) -> SceneObject& {
        return Make(std::string("<Image.Button.Canvas name=\"") + name + "\" fill=\"0\"/>");
    };
    SceneObject &above = makePanel("above"), &below = makePanel("below");
    // Made first, above would lie beneath the later panel.
    above.SetAsLastSibling();
    int taken = 0, used = 0;
    // Stays open for two taps and closes itself at the third, which uncovers below.
    above.Get<Button>()->AddListener([&] { above.SetActive(++taken < 3); });
    below.Get<Button>()->AddListener([&] { ++used; });
    for (int i = 0; i < 3; ++i) Tap({500, 500});
    EXPECT_EQ(taken, 3) << "the same button hears each of them";
    // After 0.3 seconds a tap only 10 away in x and y is still withheld from below, while one at
    // another place counts at once.
    StepFor(0.3);
    Tap({510, 490});
    EXPECT_EQ(used, 0);
    Tap({900, 500});
    EXPECT_EQ(used, 1) << "it was aimed at";
    above.SetActive(true);
    // The next tap that counts will close the panel again.
    taken = 2;
    Tap({900, 500});
    EXPECT_EQ(taken, 2) << "it has just come, too";
    // After 0.5 seconds even a tap at the same place counts. The first closes above, and after a
    // further pause the next reaches below.
    StepFor(0.5);
    Tap({900, 500});
    StepFor(0.5);
    Tap({900, 500});
    EXPECT_EQ(taken, 3);
    EXPECT_EQ(used, 2) << "there was time to look";
}

TEST_F(PointerTest, SlidersAndTogglesTellChangesOnce) {
    SceneObject& made = Make(R"(
        <Node>
            <Image.Slider name="slider" at="0 0" size="100 20" max="10" wholeNumbers="true" value="2">
                <Image name="fill" fill="0"/>
            </Image.Slider>
            <Image.Toggle name="toggle" at="0 50" size="50 50"><Image name="mark"/></Image.Toggle>
        </Node>)");
    auto& slider = *made.Find("slider")->Get<Slider>();
    std::vector<float> values;
    slider.AddListener([&](float value) { values.push_back(value); });
    const Transform& fill = made.Find("slider/fill")->GetTransform();
    EXPECT_FLOAT_EQ(fill.Size().x, 20);
    slider.SetValueSilently(3);
    slider.SetValue(3);
    slider.SetValue(99);
    // Neither the silent change nor setting the same 3 again is told; 99 is limited to 10 and told
    // once.
    EXPECT_EQ(values, std::vector<float>{10});
    // The slider is 100 wide for values up to 10: 42 gives 4.2 and so 4, and 58 gives 5.8 and so
    // 6. The step between keeps the press and the move apart; without it only one change would be
    // seen.
    Input::App().Press({42, 1070});
    Step();
    Input::App().Move({58, 1070});
    Step();
    EXPECT_EQ(values, (std::vector<float>{10, 4, 6}));
    EXPECT_FLOAT_EQ(fill.Size().x, 60);
    Input::App().Release();
    Step();

    auto& toggle = *made.Find("toggle")->Get<Toggle>();
    int told = 0;
    toggle.AddListener([&](bool) { ++told; });
    EXPECT_FALSE(made.Find("toggle/mark")->IsActiveSelf());
    // The toggle lies from 50 to 100 below the top, so its middle is at 1080 - 75.
    Tap({25, 1005});
    EXPECT_TRUE(toggle.IsOn());
    EXPECT_TRUE(made.Find("toggle/mark")->IsActiveSelf());
    toggle.SetOnSilently(false);
    // Only the tap was told, not the silent change after it.
    EXPECT_EQ(told, 1);
}

TEST_F(PointerTest, TextFieldsTakeWhatIsTyped) {
    SceneObject& made = Make(R"(
        <Image.TextField at="0 0" size="400 60" maxLength="3"><Text name="shown"/></Image.TextField>)");
    auto& field = *made.Get<TextField>();
    // Typed before anything has focus, so it must be lost and not turn up in the field later.
    Input::App().Type("no focus");
    Tap({10, 1070});
    EXPECT_EQ(TextField::Focused(), &field);
    // An escape takes four hex digits, so the 2 after 5df4 is a character of its own. Of these
    // four characters maxLength keeps three, counting characters and not bytes.
    Input::App().Type("1\u5df42\u9ece");
    Step();
    EXPECT_EQ(field.GetText(), "1\u5df42");
    Input::App().PressKey(KeyCode::Backspace);
    Step();
    EXPECT_EQ(field.GetText(), "1\u5df4");
    // Lies outside the field, which takes the focus away but leaves the text.
    Tap({800, 500});
    EXPECT_FALSE(TextField::Focused());
    EXPECT_EQ(made.Find("shown")->Get<Text>()->GetText(), "1\u5df4");
}

}  // namespace
}  // namespace engine
