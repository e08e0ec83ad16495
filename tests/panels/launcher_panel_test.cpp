// What the first screens say and ask, and the bar that waits.
#include "engine/animation/SkeletonGraphic.h"
#include "engine/platform/Device.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "PanelTest.h"
#include "ui/panels/setup/LoadingProgress.h"
#include "ui/panels/setup/UIGameLauncher.h"
#include "ui/panels/setup/UILoadingParams.h"

namespace Zantor {
namespace {

// Drives the launcher, firmware and loading screens through the panel manager and checks their
// texts, buttons and callbacks after simulated time has passed. A panel needn't be active as soon
// as it is asked for, so the tests step until it is; this fixture does so in its constructor and
// keeps the pointer its helpers read. LoadingProgress is also run by itself, without a panel, to
// pin down how fast the bar moves.
class LauncherPanel : public PanelTest {
protected:
    LauncherPanel() {
        Panels().ShowPanel("UIGameLauncher");
        StepUntil(5, [] { return Panels().IsActive("UIGameLauncher"); });
        panel = Panels().GetPanel<UIGameLauncher>();
    }
    std::string Text(const std::string& name) const {
        return panel->Object().FindBelow(name)->Get<engine::Text>()->GetText();
    }
    bool Shows(const std::string& name) const {
        return panel->Object().FindBelow(name)->IsActiveInHierarchy();
    }
    UIGameLauncher* panel = nullptr;
};

TEST_F(LauncherPanel, ADecisionIsAnsweredOnceByItsOwnButton) {
    GameControlMgr::Instance()->SwitchMainProcedure(GameMainProcedure::LoadConfig);
    std::string answers;
    auto ask = [&](bool first, bool second) {
        // An empty Action stands for a choice that isn't offered: without any action neither
        // button is shown.
        panel->ShowReleaseDecision("title", "message", "yes", first ? [&] { answers += "yes "; } : Action(),
                                   "later", second ? [&] { answers += "later "; } : Action());
    };
    ask(true, true);
    EXPECT_TRUE(Shows("btn_upFireware") && Shows("btn_nextUp"));
    // While a decision is open, neither an error nor a refresh may write over its title and
    // message.
    panel->UpdateError("nobody reads this");
    panel->Refresh();
    EXPECT_EQ(Text("titleText") + Text("descText"), "titlemessage");
    // Four presses give a single answer: once the decision has been taken, further presses add
    // nothing.
    Press(Left);
    Press(Right);
    Press(Right);
    Press(Middle);
    EXPECT_EQ(answers, "later ");

    ask(true, false);
    Press(Right);
    Press(Middle);
    EXPECT_EQ(answers, "later yes ");

    ask(false, false);
    EXPECT_FALSE(Shows("btn_upFireware") || Shows("btn_nextUp"));
    // This gives the texts free again, so the next UpdateError reaches descText, unlike the one
    // during the first decision.
    panel->FinishReleaseCheck();
    EXPECT_NE(Text("titleText"), "title");
    panel->UpdateError("now it counts");
    EXPECT_EQ(Text("descText"), "now it counts");
}

TEST_F(LauncherPanel, NobodyLeavesWhileTheBoardIsUpdated) {
    panel->ShowFirmwareCompatibilityError("too old");
    panel->SetReleaseUpgradeActive(true);
    panel->ExitApp();
    EXPECT_FALSE(engine::Device::IsQuitting());
    panel->SetReleaseUpgradeActive(false);
    panel->ExitApp();
    EXPECT_TRUE(engine::Device::IsQuitting());
}

class FirewarePanel : public PanelTest {};

TEST_F(FirewarePanel, ListsEachVersionOnceHoweverOftenItIsShown) {
    // The panel isn't closed between the passes. The second ShowPanel meets a list that is already
    // filled and that the click has hidden, and entries added once more would double the string.
    for (int showing = 0; showing < 2; ++showing) {
        Panels().ShowPanel("UIFirewareUpdate");
        ASSERT_TRUE(StepUntil(5, [] { return Panels().IsActive("UIFirewareUpdate"); }));
        StepFor(0.1);
        const auto& panel = Panels().GetPanel("UIFirewareUpdate")->Object();
        const auto* list = panel.FindBelow("parent");
        std::string versions;
        for (auto* text : list->GetAllInChildren<engine::Text>()) versions += text->GetText() + " ";
        EXPECT_EQ(versions, "0.9.0.1 0.9.0.2 0.9.0.3 ");
        list->GetInChildren<engine::Button>()->Click();
        EXPECT_FALSE(list->IsActiveSelf());
        EXPECT_EQ(panel.FindBelow("updateProgressText")->Get<engine::Text>()->GetText(), "已完成 0%");
    }
}

TEST(LoadingProgress, CreepsUpAndNeverBack) {
    LoadingProgress bar;
    float last = 0;
    for (int frame = 0; frame < 60 * 3; ++frame) {
        bar.Advance(1 / 60.0f, false);
        EXPECT_GE(bar.Value(), std::exchange(last, bar.Value()));
    }
    EXPECT_NEAR(bar.Value(), 0.521, 0.002);

    LoadingProgress done;
    int frames = 0;
    while (done.Value() < 1) done.Advance(1 / 60.0f, true), ++frames;
    // 3.57 s are about 214 frames; the tolerance admits 212 to 217.
    EXPECT_NEAR(frames / 60.0, 3.57, 0.05);
}

class LoadingPanel : public PanelTest {};

TEST_F(LoadingPanel, AnswersWhenItIsFullAndNotWhenItIsClosed) {
    int answers = 0, asked = 0;
    auto open = [&](float minimum) {
        auto param = std::make_shared<UILoadingParams>();
        // The load counts as finished from the fourth call on. The final count of 4 shows that the
        // panel stops asking once it has heard 1.
        param->loadAction = [&] { return ++asked > 3 ? 1.0f : 0.0f; };
        param->minShowTime = minimum;
        param->onComplete = [&] { ++answers; };
        Panels().ShowPanel("UILoading", param);
    };
    open(6);
    StepFor(6);
    EXPECT_EQ(answers, 0);
    ASSERT_TRUE(StepUntil(5, [] { return !Panels().IsActive("UILoading"); }));
    EXPECT_EQ(std::tuple(answers, asked), std::tuple(1, 4));

    // asked stands at 4 already, so this load is finished at its first call, and what keeps the
    // answer away is the early closing.
    open(0);
    StepFor(1);
    Panels().ClosePanel("UILoading");
    StepFor(8);
    EXPECT_EQ(answers, 1);
}

}  // namespace
}  // namespace Zantor
