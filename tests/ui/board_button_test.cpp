// The board's buttons and their twins on the screen.
#include "bots/BotTurnRunner.h"
#include "engine/animation/Tween.h"
#include "engine/assets/Catalogue.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/Template.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedStateStore.h"
#include "support/ModelTest.h"
#include "ui/widgets/BoardTwin.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {
namespace {

class PressPanel : public UIPanelBase {
public:
    int acted = 0;
    std::function<void()> also;

    void Bind(engine::Binder& bind) override {
        bind.Method("OnClickBtn1", [this] {
            ++acted;
            if (also) also();
        });
        bind.Method("Select", [](const std::string&) {});
    }
};
ZANTOR_CLASS(PressPanel, "PressPanel");

class BoardButtonTest : public ModelTest {
protected:
    static PressPanel& Open(const std::string& content, int order = 0) {
        const std::string address = "Assets/Prefabs/Test.prefab";
        engine::Catalogue::Add(
            address,
            engine::Template::Parse("<PressPanel.Canvas>" + content + "</PressPanel.Canvas>", address));
        auto& panel = *engine::Catalogue::Instantiate(address)->Get<PressPanel>();
        panel.Object().Get<engine::Canvas>()->SetSortingOrder(order);
        panel.OnShow(nullptr);
        return panel;
    }
    static engine::Button& ButtonOf(PressPanel& panel) {
        return *panel.Object().GetInChildren<engine::Button>(true);
    }
    static float ScaleOf(PressPanel& panel) { return ButtonOf(panel).GetTransform().LocalScale().x; }
    static void Press(PressPanel& panel) {
        UIBoardButtonFeedback::Click(&panel, &ButtonOf(panel), [&panel] { ++panel.acted; });
    }
    void PressOnBoard(int button) {
        ClickBoardBtn event;
        event.btnId = button;
        GameEventMgr::BroadcastNow(event);
        StepFor(0.3);
    }

    // Left, middle and right.
    static std::vector<RGBColor> Lamps() {
        const auto& lights = LedStateStore::Instance();
        return {lights.GetColor(250), lights.GetColor(251), lights.GetColor(252)};
    }
    static constexpr RGBColor Off{}, Green{0, 255, 0}, Red{255, 0, 0};

    const std::string one = "<Image.Button scale=\"2\" click=\"OnClickBtn1\"/>";
};

TEST_F(BoardButtonTest, PersonActsAtTheBottomOfThePress) {
    PressPanel& panel = Open(one);
    const auto breath = engine::Tween::Turn(ButtonOf(panel).GetTransform(), 90, 10);
    Press(panel);
    Press(panel);
    Step(0.03);
    EXPECT_EQ(panel.acted, 0);
    EXPECT_FLOAT_EQ(ScaleOf(panel), 2 * 0.925f);
    EXPECT_FALSE(breath.IsPlaying());
    EXPECT_TRUE(UIBoardButtonFeedback::IsBusy(&panel));
    Step(0.04);
    EXPECT_EQ(panel.acted, 1);
    EXPECT_FLOAT_EQ(ScaleOf(panel), 2 * 0.9f);
    EXPECT_FALSE(UIBoardButtonFeedback::IsBusy(&panel));

    Press(panel);  // while it springs back
    EXPECT_FLOAT_EQ(ScaleOf(panel), 2);
    StepFor(0.3);
    EXPECT_EQ(panel.acted, 2);
    EXPECT_FLOAT_EQ(ScaleOf(panel), 2);
    EXPECT_TRUE(breath.IsPlaying());
}

TEST_F(BoardButtonTest, PressEndsWithWhatItWasFor) {
    const std::pair<const char*, std::function<void(PressPanel&)>> cases[] = {
        {"closed",
         [](auto& panel) {
             panel.Object().SetActive(false);
             panel.OnClose();
         }},
        {"shown again", [](auto& panel) { panel.OnShow(nullptr); }},
        {"cancelled", [](auto& panel) { UIBoardButtonFeedback::Cancel(&panel); }},
        {"hidden", [](auto& panel) { ButtonOf(panel).Object().SetActive(false); }},
        {"locked", [](auto& panel) { ButtonOf(panel).SetInteractable(false); }},
        {"locked above",
         [](auto& panel) { panel.Object().template Add<engine::CanvasGroup>().SetInteractable(false); }},
        {"destroyed", [](auto& panel) { ButtonOf(panel).Object().Destroy(); }},
    };
    for (auto& [name, end] : cases) {
        SCOPED_TRACE(name);
        PressPanel& panel = Open(one);
        Press(panel);
        Step(0.03);
        end(panel);
        Step(0.1);
        EXPECT_EQ(panel.acted, 0);
        EXPECT_FALSE(UIBoardButtonFeedback::IsBusy(&panel));
        if (engine::Button* button = panel.Object().GetInChildren<engine::Button>(true)) {
            EXPECT_FLOAT_EQ(button->GetTransform().LocalScale().x, 2);
            if (!button->TakesClicks() || !button->IsActiveAndEnabled()) Press(panel);
            Step(0.1);
            EXPECT_EQ(panel.acted, 0) << "no press begins there either";
        }
        panel.Object().Destroy();
    }
}

TEST_F(BoardButtonTest, BotActsAfterThePressIfItIsStillHisTurn) {
    auto seats = Seat({1, 2});
    seats[0]->isBot = true;
    ASSERT_TRUE(BotTurnRunner::IsBotTurn());
    GameUIMgr::Instance();
    PressPanel& panel = Open(one);
    const auto press = [&] {
        UIBoardButtonFeedback::ClickBot(&panel, &ButtonOf(panel), [&panel] { ++panel.acted; });
    };

    press();
    Step(0.1);
    const float held = ScaleOf(panel);
    engine::Clock::SetScale(0);  // as the menu does
    StepFor(1);
    EXPECT_EQ(ScaleOf(panel), held);
    engine::Clock::SetScale(1);
    Step(0.1);
    EXPECT_EQ(panel.acted, 0);
    Step(0.1);
    EXPECT_EQ(panel.acted, 1);
    EXPECT_FLOAT_EQ(ScaleOf(panel), 2);

    press();
    Step(0.1);
    state.curPlayerIndex = 1;
    seats[1]->isBot = true;
    StepFor(0.3);
    EXPECT_EQ(panel.acted, 1);
    seats[1]->isBot = false;
    press();
    EXPECT_FALSE(UIBoardButtonFeedback::IsBusy(&panel));
}

TEST_F(BoardButtonTest, FindsTheButtonOfAMethod) {
    PressPanel& panel = Open(
        "<Node.Button name=\"a\" active=\"false\" click=\"OnClickBtn1\"/>"
        "<Node.Button name=\"b\" click=\"Select(0)\"/>"
        "<Node.Button name=\"c\" click=\"Select(1)\"/>");
    const auto find = [&](const char* method, const char* node) {
        const auto* button = UIBoardButtonFeedback::Find(&panel, method, node);
        return button ? button->Object().Name() : "";
    };
    EXPECT_EQ(find("OnClickBtn1", ""), "");
    EXPECT_EQ(find("Select", ""), "b");
    EXPECT_EQ(find("Select", "c"), "c");
}

TEST_F(BoardButtonTest, OnlyTheTopPanelAnswersTheBoard) {
    const std::string left = "<BoardButton side=\"Left\" click=\"OnClickBtn1\"/>";
    PressPanel& below = Open(left, 1);
    PressOnBoard(1);
    PressOnBoard(2);
    EXPECT_EQ(below.acted, 1);
    EXPECT_EQ(Lamps(), (std::vector{Green, Off, Off}));

    PressPanel& above = Open("<BoardButton side=\"Middle\" color=\"red\" click=\"OnClickBtn1\"/>", 2);
    PressOnBoard(1);
    PressOnBoard(2);
    EXPECT_EQ(below.acted, 1);
    EXPECT_EQ(above.acted, 1);
    EXPECT_EQ(Lamps(), (std::vector{Off, Red, Off}));

    // What lies below may put its own lamps out; the two above come back.
    PressPanel& top = Open(left + "<BoardButton side=\"Right\" color=\"red\" click=\"OnClickBtn1\"/>", 3);
    Step();
    for (int lamp = 0; lamp < 3; ++lamp) BoardButtonLedController::SetLight(lamp, {}, false, &below);
    Step();
    EXPECT_EQ(Lamps(), (std::vector{Green, Off, Red}));
    top.Object().SetActive(false);

    above.Object().SetActive(false);
    Step();
    EXPECT_EQ(Lamps(), (std::vector{Green, Off, Off}));
    below.Object().SetActive(false);
    EXPECT_EQ(Lamps(), (std::vector{Off, Off, Off}));
}

TEST_F(BoardButtonTest, DarkWhileItTakesNoClicks) {
    PressPanel& panel = Open("<BoardButton side=\"Left\" click=\"OnClickBtn1\"/>");
    auto* face = panel.Object().FindBelow("face")->Get<engine::Image>();
    const auto bright = face->GetSprite();
    ButtonOf(panel).SetInteractable(false);
    PressOnBoard(1);
    EXPECT_EQ(panel.acted, 0);
    EXPECT_EQ(Lamps()[0], Off);
    EXPECT_NE(face->GetSprite(), bright);
    ButtonOf(panel).SetInteractable(true);
    Step();
    EXPECT_EQ(face->GetSprite(), bright);
}

TEST_F(BoardButtonTest, LampsBelongToWhoLitThemLast) {
    PressPanel &first = Open(""), &second = Open("");
    BoardButtonLedController::SetLight(0, {0, 1, 0}, true, &first);
    BoardButtonLedController::SetLight(2, {1, 0, 0}, true, &second);
    BoardButtonLedController::SetLight(1, {1, 1, 1});
    BoardButtonLedController::TurnOffAll(&first);
    EXPECT_EQ(Lamps(), (std::vector<RGBColor>{Green, {255, 255, 255}, Red}));
    BoardButtonLedController::SetLight(1, {1, 1, 1, 0});
    BoardButtonLedController::SetLight(0, {0, 1, 0}, false);
    EXPECT_EQ(Lamps(), (std::vector{Off, Off, Red}));
    EXPECT_ANY_THROW(BoardButtonLedController::SetLight(3, {}, true, &first));
    EXPECT_EQ(BoardButtonLedController::CurrentOwner(), &first);
    BoardButtonLedController::TurnOffAll(&first);
    EXPECT_EQ(Lamps(), (std::vector{Off, Off, Off}));

    const std::pair<engine::Color, RGBColor> colors[] = {{{0, 1, 0, 0}, {0, 255, 0}},
                                                         {{0.5f, 0.5f, 0.5f}, {128, 128, 128}},
                                                         {{1.2f, -0.3f, 1}, {255, 0, 255}}};
    for (auto& [color, led] : colors) EXPECT_EQ(BoardButtonLedController::ToLedColor(color), led);
}

}  // namespace
}  // namespace Zantor
