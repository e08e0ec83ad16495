// The developers' panels over a game at the table.
#include "board_link/TableTest.h"
#include "devices/FirmwareCompatibility.h"
#include "diagnostics/RuntimeCardDebugTool.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "led/LightsProbe.h"

namespace Zantor {
namespace {

using engine::Input;
using engine::Scene;
using engine::Vector2;

class PanelsAtTableTest : public TableTest {
protected:
    PanelsAtTableTest() {
        ThinPanel::StandInForAllBut({"UIMainUI"});
        Connect();
        Begin(2);
        const std::string newest = FirmwareCompatibility::MaxSupportedVersion + std::string(".1");
        FirmwareCompatibility::SetConnectedVersions(newest, newest);
        RuntimeLedDebugTool::Install();
    }
    // The connected versions are static and outlive the fixture, so they are emptied for the tests
    // that follow.
    ~PanelsAtTableTest() override { FirmwareCompatibility::SetConnectedVersions("", ""); }

    void Press(engine::KeyCode key) {
        Input::App().PressKey(key);
        Input::App().ReleaseKey(key);
        StepFor(0.2);
    }
    // From the upper left corner, for a panel's canvas of this height.
    void Click(Vector2 at, float height) {
        // The point is scaled from the canvas to the screen, then turned over because input counts
        // upwards from the bottom. On a screen 1360 high and a canvas of 680, {125, 84} becomes
        // {250, 168} and then {250, 1192}.
        const Vector2 screen = engine::Screen::App().Size();
        at = at * (screen.y / height);
        at.y = screen.y - at.y;
        Input::App().Move(at);
        Step();
        Input::App().Press(at);
        StepFor(0.05);
        Input::App().Release();
        StepFor(0.05);
    }
};

TEST_F(PanelsAtTableTest, EveryLightTestIsSeenAndLeavesNothingBehind) {
    constexpr float Canvas = 680;
    const Vector2 pages[] = {{125, 84}, {343, 84}, {561, 84}, {779, 84}};
    // Pairs of a page index and the place of a button on that page.
    const std::pair<int, Vector2> plays[] = {{0, {157, 397}}, {0, {157, 462}}, {0, {447, 462}},
                                             {0, {737, 462}}, {1, {227, 577}}, {2, {240, 604}},
                                             {3, {240, 470}}};
    auto& tool = *Scene::App().FindComponent<RuntimeLedDebugTool>();
    for (const auto& [page, play] : plays) {
        Press(engine::KeyCode::F10);
        Click(pages[page], Canvas);
        // Taken after the page is open and before the button is clicked, so that a difference can
        // only come from the test that was started.
        const auto before = table.View().lamps;
        Click(play, Canvas);
        EXPECT_TRUE(StepUntil(2, [&] { return table.View().lamps != before; })) << tool.Message();
        Press(engine::KeyCode::F10);
        StepFor(0.5);
        ExpectBoardAtRest(table, tool.Message());
    }
    // The game must still accept a throw after the light tests, not merely look at rest.
    Do("throw 3 4");
    EXPECT_TRUE(StepUntilState(State::WaitMovePiece));
}

TEST_F(PanelsAtTableTest, AnEventHappensToWhoeverIsInTurn) {
    auto& tool = *Scene::App().FindComponent<RuntimeCardDebugTool>();
    Press(engine::KeyCode::F9);
    Click({1016, 836}, 1080);
    EXPECT_FALSE(tool.IsVisible());
    EXPECT_EQ(tool.Message(), "已触发事件1。");
    EXPECT_TRUE(HasLogged("eventId=1"));
}

}  // namespace
}  // namespace Zantor
