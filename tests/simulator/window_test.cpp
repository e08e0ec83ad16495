// The table's window under a person's mouse: what hands do there reaches the app, and the app's lights are
// seen.
#include "simulator/window/TableWindow.h"

#include "AppSide.h"
#include "engine/ui/Image.h"
#include "engine/ui/Input.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "simulator/window/Ring.h"
#include "simulator/window/TableScreen.h"

using namespace Zantor::Protocol;
using engine::Vector2;
using simulator::Place;

namespace {

class TableWindowTest : public TableTest {
protected:
    void SetUp() override {
        TableTest::SetUp();
        StepFor(0.5);
    }

    engine::SceneObject& Find(const std::string& name) {
        engine::SceneObject* found = window.GetScene().Roots()[0]->FindBelow(name);
        EXPECT_TRUE(found) << name;
        return *found;
    }
    Vector2 MiddleOf(const std::string& name) {
        const engine::Transform& place = Find(name).GetTransform();
        return Vector2(place.ToWorld(engine::Vector3(place.LocalRect().Center(), 0)));
    }
    static Vector2 OnScreen(Vector2 tablePoint) { return tablePoint + Vector2(960, 540); }

    void Press(Vector2 point) {
        Input().Press(point);
        Step();
    }
    void Release() {
        Input().Release();
        Step();
        Step();
    }
    void Click(const std::string& name) {
        Press(MiddleOf(name));
        Release();
    }
    void Drag(const std::string& name, Vector2 to) {
        const Vector2 from = MiddleOf(name);
        Press(from);
        for (int i = 1; i <= 10; ++i) {
            Input().Move(from + (to - from) * (static_cast<float>(i) / 10));
            Step();
        }
        Release();
    }
    engine::Input& Input() { return engine::Input::Of(window.GetScene()); }

    // What the board told of one kind.
    std::vector<Notification> Told(Notification::Cmd kind) const {
        std::vector<Notification> told;
        for (auto& notification : notes->notifications)
            if (notification.cmd() == kind) told.push_back(notification);
        return told;
    }

    simulator::TableWindow window{simulator, false, engine::Window::Kind::Offscreen};
};

TEST_F(TableWindowTest, APieceIsDraggedFromSquareToSquare) {
    for (int square : {0, 5, 9, 12, 18, 21, 27, 30, 35}) {
        Drag("duck", OnScreen(simulator::SquareCenter(square)));
        StepFor(1);
        EXPECT_EQ(simulator.View().pieces[1].square, square);
        const auto told = Told(Notification::PIECE_REPORT);
        ASSERT_GE(told.size(), 2u);
        EXPECT_EQ(told[0].piece_report().id(), 1u);
        EXPECT_EQ(told[0].piece_report().status(), 1u);
        EXPECT_EQ(told[1].piece_report().status(), 0u);
        notes->notifications.clear();
        // It stands at its square, and nothing moves any more.
        const Vector2 place = MiddleOf("duck") - Vector2(960, 540);
        EXPECT_EQ(simulator::SquareAt(place), square);
        StepFor(0.5);
        EXPECT_LT(glm::length(MiddleOf("duck") - Vector2(960, 540) - place), 1);
    }
    Drag("duck", OnScreen(simulator::At(600, 840)));
    EXPECT_EQ(simulator.View().pieces[1].place, Place::Away);
}

// At the start of a game all stand on one square: each must be within reach of the mouse.
TEST_F(TableWindowTest, PiecesThatShareASquareCanAllBeTaken) {
    for (int square = 0; square < simulator::SquareCount; ++square) {
        for (const char* piece : {"frog", "duck", "octopus", "rabbit"})
            Do(std::string("stand ") + piece + " " + std::to_string(square));
        StepFor(1.5, 1.0 / 30);
        for (const char* piece : {"frog", "duck", "octopus", "rabbit"}) {
            const auto* hit = engine::Pointer::ObjectAt(window.GetScene(), MiddleOf(piece));
            ASSERT_TRUE(hit);
            EXPECT_TRUE(hit->IsBelow(Find(piece))) << piece << " on " << square;
        }
    }
}

TEST_F(TableWindowTest, TheChargerTakesPiecesAndDice) {
    const Vector2 charger = OnScreen(simulator::At(908, 390));
    Drag("rabbit", charger);
    EXPECT_EQ(simulator.View().pieces[3].place, Place::Charger);
    StepFor(1);
    EXPECT_EQ(Find("level").Get<engine::Text>()->GetText(), "80%");
    Drag("die2", charger);
    EXPECT_EQ(simulator.View().pieces[3].place, Place::Away);
    EXPECT_EQ(simulator.View().dice[1].place, Place::Charger);
    StepFor(1);
    EXPECT_EQ(Told(Notification::CHARGER_EVENT).back().charger_status().dev_type(), DICE);

    // A click throws both dice, but none that still charges.
    Click("die1");
    EXPECT_EQ(simulator.View().dice[1].place, Place::Charger);
    Do("battery die2 90");
    StepFor(3);
    Click("die1");
    EXPECT_NE(simulator.View().dice[1].place, Place::Charger);
}

TEST_F(TableWindowTest, DiceFallAtRandomOrOnChosenFaces) {
    auto rest = [&] {
        int resolved = 0;
        for (auto& n : Told(Notification::DICE_REPORT))
            resolved += n.dice_report().status() == DiceStatus::RESOLVED;
        return resolved == 2;
    };
    Click("die1");
    ASSERT_TRUE(StepUntil(4, rest));
    notes->notifications.clear();
    StepFor(0.5);
    Click("face4");
    StepFor(1);
    EXPECT_TRUE(Told(Notification::DICE_REPORT).empty());
    const auto& mark = Find("marks").Children()[3]->GetTransform();
    EXPECT_TRUE(mark.Object().IsActiveInHierarchy());
    const Vector2 marked(mark.ToWorld(engine::Vector3(mark.LocalRect().Center(), 0)));
    EXPECT_LT(glm::distance(marked, MiddleOf("face4")), 1) << "the chosen face is the marked one";
    Click("face2");
    ASSERT_TRUE(StepUntil(4, rest));
    EXPECT_EQ(simulator.View().dice[0].face, 4);
    EXPECT_EQ(simulator.View().dice[1].face, 2);
}

TEST_F(TableWindowTest, ButtonsArePressedAloneAndTogether) {
    auto states = [&] {
        std::vector<int> states;
        for (auto& n : Told(Notification::BUTTON_EVENT)) states.push_back(n.button_event().state());
        notes->notifications.clear();
        return states;
    };
    Press(MiddleOf("button2"));
    StepFor(0.3);
    EXPECT_EQ(states(), std::vector{2});
    Release();
    StepFor(0.3);
    EXPECT_EQ(states(), std::vector{0});
    Click("both");
    StepFor(0.3);
    EXPECT_EQ(states(), (std::vector{5, 0}));
    Input().PressKey(engine::KeyCode::Digit1);
    Input().PressKey(engine::KeyCode::Digit2);
    StepFor(0.3);
    EXPECT_EQ(states(), std::vector{3});
    Input().ReleaseKey(engine::KeyCode::Digit1);
    Input().ReleaseKey(engine::KeyCode::Digit2);
    StepFor(0.3);
    states();
    Input().PressKey(engine::KeyCode::Digit3);  // a tap within one frame
    Input().ReleaseKey(engine::KeyCode::Digit3);
    StepFor(0.3);
    EXPECT_EQ(states(), (std::vector{4, 0}));
    for (int tap = 0; tap < 2; ++tap) {  // quick ones
        Input().PressKey(engine::KeyCode::Digit2);
        StepFor(0.1);
        Input().ReleaseKey(engine::KeyCode::Digit2);
        StepFor(0.1);
    }
    EXPECT_EQ(states(), (std::vector{2, 0, 2, 0}));
}

TEST_F(TableWindowTest, EveryCardCanBeSwiped) {
    auto swiped = [&] {
        StepFor(0.8);
        auto told = Told(Notification::CARD_EVENT);
        notes->notifications.clear();
        return told.size() == 1 ? static_cast<int>(told[0].card_event().cardid()) : -1;
    };
    const auto& roles = Find("roles").Children();
    ASSERT_EQ(roles.size(), 4u);
    for (int role = 0; role < 4; ++role) {
        EXPECT_TRUE(engine::Pointer::Click(*roles[static_cast<std::size_t>(role)]));
        EXPECT_EQ(swiped(), role + 1);
    }

    // The others are drawn past with the wheel, to the very last.
    Input().Move(MiddleOf("deck"));
    engine::SceneObject& last = *Find("content").Children().back();
    for (int turns = 0; turns < 200 && MiddleOf(last.Name()).x > MiddleOf("deck").x + 150; ++turns) {
        Input().Turn(-1);
        Step();
    }
    EXPECT_TRUE(engine::Pointer::Click(last));
    EXPECT_EQ("card" + std::to_string(swiped() - 15), last.Name())
        << "the reader's first numbers are the roles'";
    EXPECT_EQ(Find("content").Children().size(), 55u);
}

TEST_F(TableWindowTest, LampsShineInTheColoursTheAppSet) {
    const auto alpha = [&](engine::SceneObject* light) { return light->Get<engine::Image>()->Color().a; };
    Request request;
    request.set_cmd(LED_CTRL);
    request.mutable_led_ctrl()->add_leds(3u << 24 | 0xFF0000);
    request.mutable_led_ctrl()->add_leds((64u + 3 * 5 + 4) << 24 | 0x120000);  // a level lamp, sent darker
    request.mutable_led_ctrl()->set_refresh(true);
    board->queueRequestMessage(request.SerializeAsString());
    StepFor(0.5);
    engine::SceneObject& square = Find("square4");
    EXPECT_EQ(square.Find("rim")->Get<engine::Image>()->Color(), (engine::Color{1, 0, 0, 1}));
    const auto& lights = square.Find("lights")->Children();
    EXPECT_GT(alpha(lights[4]), 0.95f);
    EXPECT_EQ(alpha(lights[3]), 0);
    EXPECT_EQ(alpha(Find("square5").Find("rim")), 0);
}

TEST_F(TableWindowTest, SquaresHaveTheirNamesInBothLanguages) {
    auto name = [&] { return Find("square28").FindBelow("caption")->Get<engine::Text>()->GetText(); };
    EXPECT_EQ(name(), "监狱");
    window.SetEnglish(true);
    EXPECT_EQ(name(), "Prison");
}

}  // namespace
