#include "engine/ui/Gui.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "support/Harness.h"

namespace engine {
namespace {

// On a canvas of half the screen's size.
struct TestPanel : Component {
    int depth = 0, clicks = 0, namedClicks = 0, rows = 0;
    float x = 0;
    bool on = false, fails = false, enabled = true;
    std::string text = "33DA00";

    void OnGui() override {
        Gui gui(*this, depth, {960, 540});
        clicks += gui.Button({x, 0, 100, 50}, "棋盘", {.active = on, .enabled = enabled});
        for (int row = 0; row < rows; ++row) gui.Tap({x + 200, 20.0f * static_cast<float>(row), 100, 20});
        namedClicks += gui.Button({x + 100, 0, 100, 50}, "go", {.name = "go"});
        on = gui.Toggle({x, 50, 100, 50}, "on", on);
        text = gui.TextField({x, 100, 100, 50}, text, 6);
        gui.BeginScroll({x, 150, 100, 100}, {50, 400}, {0, 0});
        if (fails) throw std::runtime_error("gui failure");
    }
};

class GuiTest : public EngineTest {
protected:
    TestPanel& AddPanel(int depth) {
        TestPanel& panel = Scene::App().Create("panel").Add<TestPanel>();
        panel.depth = depth;
        StepFor(0.05);
        return panel;
    }
    void Press(float x, float y) {
        Vector2 at(x * 2, Screen::App().Size().y - y * 2);
        Input::App().Move(at);
        StepFor(0.03);
        Input::App().Press(at);
        StepFor(0.03);
    }
    void Click(float x, float y) {
        Press(x, y);
        Input::App().Release();
        StepFor(0.05);
    }
};

TEST_F(GuiTest, ControlsAnswerToTouchesAndKeys) {
    TestPanel& panel = AddPanel(0);
    Click(50, 25);
    EXPECT_EQ(panel.clicks, 1);
    Click(20, 75);
    EXPECT_TRUE(panel.on);
    Click(50, 125);
    Input::App().PressKey(KeyCode::End);
    Step();
    Input::App().ReleaseKey(KeyCode::End);
    Input::App().PressKey(KeyCode::Backspace);
    Step();
    Input::App().ReleaseKey(KeyCode::Backspace);
    Step();
    Input::App().Type("A9");
    StepFor(0.05);
    EXPECT_EQ(panel.text, "33DA0A");
    Gui::ClearFocus();
    Input::App().PressKey(KeyCode::Backspace);
    StepFor(0.05);
    EXPECT_EQ(panel.text, "33DA0A");
    EXPECT_FALSE(Gui::Drawn().indices.empty());
    panel.SetEnabled(false);
    Step();
    EXPECT_TRUE(Gui::Drawn().indices.empty());
}

TEST_F(GuiTest, AFieldKeepsTheKeyboardWhileRowsComeAndGo) {
    TestPanel& panel = AddPanel(0);
    panel.text = "";
    Click(50, 125);
    for (int rows : {3, 1, 0, 2}) {
        panel.rows = rows;
        Step();
        Input::App().Type(std::to_string(rows));
        StepFor(0.05);
    }
    EXPECT_EQ(panel.text, "3102");
}

TEST_F(GuiTest, ANamedButtonKeepsItsPressWhileRowsComeAndGo) {
    TestPanel& panel = AddPanel(0);
    Press(150, 25);
    panel.rows = 3;
    StepFor(0.05);
    Input::App().Release();
    StepFor(0.05);
    EXPECT_EQ(panel.namedClicks, 1);
}

TEST_F(GuiTest, ADisabledButtonIsNotClicked) {
    TestPanel& panel = AddPanel(0);
    panel.enabled = false;
    Click(50, 25);
    EXPECT_EQ(panel.clicks, 0);
    panel.enabled = true;
    Click(50, 25);
    EXPECT_EQ(panel.clicks, 1);
}

TEST_F(GuiTest, NothingIsLeftOfPanelsThatClose) {
    Window window(Scene::App(), "test", 480, 270, Window::Kind::Offscreen);
    const auto isEmpty = [&, before = window.Pixels()] {
        return std::ranges::equal(window.Pixels()->Pixels(), before->Pixels());
    };
    TestPanel &panel = AddPanel(0), &other = AddPanel(0);
    other.x = 600;
    StepFor(0.05);
    EXPECT_FALSE(isEmpty());
    panel.SetEnabled(false);
    other.SetEnabled(false);
    Step();
    EXPECT_TRUE(isEmpty());
}

TEST_F(GuiTest, TheClipboardKeepsWhatWasCopied) {
    Gui::SetClipboard("棋盘\n2");
    EXPECT_EQ(Gui::Clipboard(), "棋盘\n2");
}

TEST_F(GuiTest, ThePanelInFrontIsClicked) {
    TestPanel& front = AddPanel(-1);
    TestPanel& back = AddPanel(0);
    Click(50, 25);
    EXPECT_EQ(front.clicks, 1);
    EXPECT_EQ(back.clicks, 0);
    back.x = 200;
    Click(250, 25);
    EXPECT_EQ(back.clicks, 1);
}

TEST_F(GuiTest, AFailingPanelLeavesTheOthersWhole) {
    TestPanel& failing = AddPanel(0);
    TestPanel& other = AddPanel(0);
    other.x = 200;
    failing.fails = true;
    ExpectLog("gui failure");
    Click(250, 25);
    EXPECT_EQ(other.clicks, 1);
}

}  // namespace
}  // namespace engine
