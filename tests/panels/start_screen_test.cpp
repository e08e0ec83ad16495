// From the menu to a new game, with the board's buttons.
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "PanelTest.h"
#include "ui/panels/setup/UISelectGameParam.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {
namespace {

class StartScreen : public PanelTest {
protected:
    void Open(bool canContinue = false) {
        auto param = std::make_shared<UISelectGameParam>();
        param->canContinue = canContinue;
        Panels().ShowPanel("UISelectGame", param);
        StepFor(1);
    }
    // The card in the middle.
    static std::string Chosen() {
        for (engine::SceneObject* card :
             Panels().GetPanel("UISelectGame")->Object().FindBelow("cards")->Children())
            if (card->Find("frame")->IsActiveInHierarchy()) return card->Name();
        return "";
    }
    GameControlMgr& control = *GameControlMgr::Instance();
};

TEST_F(StartScreen, TheCardsGoRoundInARing) {
    Open(true);
    std::string way;
    for (int i = 0; i < 4; ++i) Press(Right, 0.5), way += Chosen() + " ";
    EXPECT_EQ(way, "robot continueGame setting newGame ");
    Press(Left, 0.5);
    EXPECT_EQ(Chosen(), "setting");

    Open(false);
    EXPECT_EQ(Chosen(), "newGame");
    Press(Left, 0.5);
    EXPECT_EQ(Chosen(), "setting");
    Press(Left, 0.5);
    EXPECT_EQ(Chosen(), "robot");

    // A second press while the cards still move is lost.
    Press(Right, 0.1);
    Press(Right, 0.5);
    EXPECT_EQ(Chosen(), "setting");
}

TEST_F(StartScreen, TheChosenCardStandsAboveTheButtonThatTakesIt) {
    for (const bool canContinue : {false, true}) {
        Open(canContinue);
        const engine::SceneObject& screen = Panels().GetPanel("UISelectGame")->Object();
        const auto middle = [&](const std::string& name) {
            return screen.FindBelow(name)->GetTransform().Position().x;
        };
        EXPECT_NEAR(middle(Chosen()), middle("btnMiddle"), 1);
    }
}

TEST_F(StartScreen, ANewGameBeginsWhenTheTutorialIsSettled) {
    for (const bool answer : {true, false}) {
        Open();
        Press(Middle);
        EXPECT_FALSE(Panels().IsActive("UISelectGame"));
        ASSERT_TRUE(Panels().IsActive("UIGuideSwitch"));
        Press(Middle);
        EXPECT_TRUE(Panels().IsActive("UIGuideSwitch"));
        Press(answer ? Left : Right);
        EXPECT_FALSE(Panels().IsActive("UIGuideSwitch"));
        EXPECT_EQ(GuideUtil::IsGuideEnabled(), answer);
        EXPECT_EQ(control.MainProcedure(), GameMainProcedure::BindDice);
        control.ReturnToGameSelection();
        StepFor(1);
    }
}

TEST_F(StartScreen, BotsAreCounted) {
    Open();
    Press(Right, 0.5);
    Press(Middle);
    ASSERT_TRUE(Panels().IsActive("UISelectRobot"));
    const auto shines = [](const char* card) {
        const auto& screen = Panels().GetPanel("UISelectRobot")->Object();
        return screen.FindBelow(card)->FindBelow("picture")->Get<UIImageSweepLight>()->IsSweepActive();
    };
    EXPECT_TRUE(shines("three"));
    EXPECT_FALSE(shines("one"));
    Press(Right);  // from three on to one
    Press(Right);
    Press(Middle);
    ASSERT_TRUE(Panels().IsActive("UIGuideSwitch"));
    Press(Right);
    EXPECT_EQ(control.GameControlData()->robotCount, 2);
}

TEST_F(StartScreen, BotsMayPlayAlone) {
    control.SwitchBindPieceProcedure(BindPieceProcedure::SelectRobot);
    StepFor(0.5);
    ASSERT_TRUE(engine::Pointer::Click(engine::Scene::App(), "UISelectRobot/allAI"));
    EXPECT_FALSE(Panels().IsActive("UISelectRobot"));
    EXPECT_FALSE(Panels().IsActive("UIGuideSwitch"));
    EXPECT_TRUE(control.GameControlData()->IsAllBotMatch());
}

}  // namespace
}  // namespace Zantor
