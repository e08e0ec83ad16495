// For tests of panels: templates that are written in the test, and a panel class that notes what happens to
// it.
#pragma once
#include <string>
#include <vector>

#include "engine/assets/Catalogue.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Template.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/panels/UIPanelMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameEvents.h"
#include "support/GameTest.h"

namespace Zantor {

// Sets up panel tests and notes what happens to a panel in them. The fixture registers three
// panels by class, two at the same depth and one at another, and gives each an empty canvas as its
// template, so that tests can open them by name. Each keeps a list of its calls, which a test
// reads through Panel().
class TestPanel : public UIPanelBase {
public:
    std::vector<std::string> calls;

    void OnShow(std::shared_ptr<PanelParam> uiParams) override {
        UIPanelBase::OnShow(uiParams);
        calls.push_back("show");
    }
    void OnClose() override {
        // Fetched before the base class closes, so that the answer doesn't rest on what the base
        // keeps afterwards.
        const auto param = BotParameters();
        UIPanelBase::OnClose();
        calls.push_back("close");
        // Comes last, so a callback that looks at calls already finds "close" there.
        if (param) param->Complete();
    }
};
class FirstPanel : public TestPanel {};
class SecondPanel : public TestPanel {};
class HighPanel : public TestPanel {};

class PanelTest : public GameTest {
protected:
    PanelTest() {
        ThinPanel::StandInForAll(false);
        UIPanelMgr::Instance()->RegisterPanel<FirstPanel>(PanelDepth::Depth_1);
        UIPanelMgr::Instance()->RegisterPanel<SecondPanel>(PanelDepth::Depth_1);
        UIPanelMgr::Instance()->RegisterPanel<HighPanel>(PanelDepth::Depth_6);
        for (const char* name : {"FirstPanel", "SecondPanel", "HighPanel"}) AddTemplate(name, "<Canvas/>");
    }

    static void AddTemplate(const std::string& panel, const std::string& xml) {
        const std::string address = GameUIMgr::TemplateAddress(panel);
        engine::Catalogue::Add(address, engine::Template::Parse(xml, address));
    }

    // The board's buttons. What a press does happens while it is shown.
    static constexpr int Left = 1, Middle = 2, Right = 4;
    void Press(int button, double after = 0.3) {
        ClickBoardBtn event;
        event.btnId = button;
        GameEventMgr::BroadcastNow(event);
        StepFor(after);
    }

    // Hears the tutorial out and presses the button that ends it. False when it doesn't speak.
    bool HearTutorial() {
        // Waits up to 5 seconds for the guide; after that the condition itself presses Middle at
        // each check, for up to 120 seconds.
        if (!StepUntil(5, [] { return Panels().IsActive("UIGuide"); })) return false;
        return StepUntil(120, [] {
            MessageCenterMgr::Instance()->OnClickButton(Middle);
            return !Panels().IsActive("UIGuide");
        });
    }

    static GameUIMgr& Panels() { return *GameUIMgr::Instance(); }
    static TestPanel& Panel(const std::string& name) {
        // The reference cast throws for a panel that isn't a TestPanel.
        return dynamic_cast<TestPanel&>(*Panels().GetPanel(name));
    }
    static int Order(const std::string& name) {
        return Panels().GetPanel(name)->Object().Get<engine::Canvas>()->SortingOrder();
    }
    static std::shared_ptr<ClosingParam> Counting(int& count) {
        auto param = std::make_shared<ClosingParam>();
        // Holds count by reference, so count must outlive the parameter.
        param->onClose = [&count] { ++count; };
        return param;
    }
};

}  // namespace Zantor
