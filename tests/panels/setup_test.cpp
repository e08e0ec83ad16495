// The first minutes, as people meet them: at the simulated table, from the menu to the first turn.
#include <map>

#include "board_link/TableTest.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UIRoleSkill.h"

namespace Zantor {
namespace {

class SetUp : public TableTest {
protected:
    SetUp() {
        ThinPanel::StandInForAll(false);
        Connect();
    }

    static bool Shows(const char* panel) { return GameUIMgr::Instance()->IsActive(panel); }
    bool Await(const char* panel, double limit = 20) {
        return StepUntil(limit, [panel] { return Shows(panel); });
    }
    static std::string Words(const char* panel, const char* name) {
        return GameUIMgr::Instance()
            ->GetPanel(panel)
            ->Object()
            .FindBelow(name)
            ->GetInChildren<engine::Text>()
            ->GetText();
    }

    void ChargeFully(const std::string& thing, double seconds = 5) {
        Do("charge " + thing + " 95");
        StepFor(seconds);
        Do("charge none");
        StepFor(1);
    }
    void BindDice() {
        ASSERT_TRUE(Await("UIBindDice"));
        ChargeFully("die1");
        ChargeFully("die2");
        ASSERT_EQ(control.BindDiceProcedure(), BindDiceProcedure::StartTestDice);
        Do("throw 3 5");
        ASSERT_TRUE(Await("UIBindRole"));
        EXPECT_EQ(Data().bindOrderDiceTotal, 8);
        StepFor(2);
    }
};

TEST_F(SetUp, LeadsTwoPeopleToTheirFirstTurn) {
    control.NewGame();
    BindDice();
    ChargeFully("octopus", 8);
    ASSERT_TRUE(Await("UIBindPiece"));
    StepFor(2);
    Do("charge frog 40");
    StepFor(3);
    EXPECT_EQ(Words("UIBindPiece", "playerCount"), "1") << "the frog isn't full yet";
    ChargeFully("frog", 8);
    EXPECT_EQ(Words("UIBindPiece", "playerCount"), "2");
    StepFor(8);
    Do("button 2");  // nobody else plays
    ASSERT_TRUE(Await("UIPlaceStart"));
    Do("move octopus 0");
    StepFor(1);
    Do("move frog 0");
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice, 60));
    EXPECT_EQ(Data().startPlayerCount, 2);
    EXPECT_EQ(Current().roleId, 3);
}

// The first card comes along from the panel before, and the others make room for each new one: none jumps,
// and at last they stand side by side in the middle.
TEST_F(SetUp, CardsSlideToTheirPlaces) {
    const auto cards = [] {
        std::map<std::string, float> places;
        for (const auto* card :
             GameUIMgr::Instance()->GetPanel("UIBindPiece")->Object().Find("row")->Children())
            if (card->IsActiveSelf()) places[card->Name()] = card->GetTransform().Position().x;
        return places;
    };
    control.NewGame();
    BindDice();
    Do("charge octopus 95");
    const auto& first =
        *GameUIMgr::Instance()->GetPanel("UIBindRole")->Object().FindBelow("roleSelectCardItem");
    std::map<std::string, float> last{{"card1", first.GetTransform().Position().x}};
    ASSERT_TRUE(Await("UIBindPiece"));
    Do("charge frog 95");
    const float width = engine::Screen::App().Size().x;
    ASSERT_TRUE(StepUntil(20, [&] {
        auto now = cards();
        for (auto& [card, x] : last) EXPECT_NEAR(now[card], x, width / 20) << card;
        last = std::move(now);
        return last.size() == 3;
    }));
    StepFor(0.5);
    last = cards();
    EXPECT_NEAR(last["card2"], width / 2, 1);
    EXPECT_NEAR(last["card1"] + last["card3"], width, 1);
    EXPECT_GT(last["card3"], last["card2"]);
}

TEST_F(SetUp, FillsTheTableWithBots) {
    control.NewRobotGame(3);
    BindDice();
    ChargeFully("rabbit", 8);
    ASSERT_TRUE(Await("UIPlaceStart", 30));  // by itself: four are there
    Do("move rabbit 0");
    ASSERT_TRUE(StepUntil(60, [&] { return control.MainProcedure() == GameMainProcedure::PlayGame; }));
    EXPECT_EQ(Data().startPlayerCount, 4);
}

// Most people take their piece back while its role is introduced.
TEST_F(SetUp, APieceMayLeaveDuringItsIntroduction) {
    GuideUtil::SetGuideEnabled(true);
    control.NewRobotGame(3);
    BindDice();
    Do("charge rabbit 95");
    ASSERT_TRUE(StepUntil(20, [] { return UIRoleSkill::IsShowing(); }));
    StepFor(1);
    Do("charge none");
    ASSERT_TRUE(StepUntil(20, [this] {
        Do("button 2");
        StepFor(0.5);
        return !UIRoleSkill::IsShowing();
    }));
    ASSERT_TRUE(Await("UIPlaceStart"));
    Do("move rabbit 0");
    EXPECT_TRUE(StepUntil(30, [&] { return control.MainProcedure() == GameMainProcedure::PlayGame; }));
}

// Whoever is too quick loses nothing.
TEST_F(SetUp, ADieThatLeavesTooEarlyIsAskedForAgain) {
    control.NewGame();
    ASSERT_TRUE(Await("UIBindDice"));
    const std::string first = Words("UIBindDice", "tips");
    Do("charge die1 40");
    StepFor(3);
    EXPECT_NE(Words("UIBindDice", "tips"), first);
    Do("charge none");
    StepFor(2);
    EXPECT_EQ(Words("UIBindDice", "tips"), first);

    ChargeFully("die2");
    const std::string second = Words("UIBindDice", "tips");
    EXPECT_NE(second, first);
    Do("charge die2 95");  // the same one again
    StepFor(4);
    EXPECT_EQ(Words("UIBindDice", "tips"), second);
    Do("charge none");
    StepFor(1);
    ChargeFully("die1");
    EXPECT_EQ(control.BindDiceProcedure(), BindDiceProcedure::StartTestDice);
}

// What belongs to another step, or to somebody else, is no reason to say that something charges.
TEST_F(SetUp, TheWrongThingOnTheChargerChangesNothing) {
    control.NewGame();
    ASSERT_TRUE(Await("UIBindDice"));
    const std::string die = Words("UIBindDice", "tips");
    Do("charge frog 60");
    StepFor(4);
    EXPECT_EQ(Words("UIBindDice", "tips"), die);
    Do("charge none");
    BindDice();

    const std::string piece = Words("UIBindRole", "sign");
    for (const char* thing : {"die1 60", "none", "frog 40", "none"}) {
        Do(std::string("charge ") + thing);
        StepFor(4);
        const bool charges = std::string(thing) == "frog 40";
        EXPECT_EQ(Words("UIBindRole", "sign") == piece, !charges) << thing;
    }
    ChargeFully("frog", 8);
    ASSERT_TRUE(Await("UIBindPiece"));
    StepFor(4);
    const auto waits = [] {
        return GameUIMgr::Instance()
            ->GetPanel("UIBindPiece")
            ->Object()
            .Find("row/card2/state1")
            ->IsActiveSelf();
    };
    for (const char* thing : {"die1 60", "none", "frog 95", "none"}) {
        Do(std::string("charge ") + thing);
        StepFor(4);
        EXPECT_TRUE(waits()) << thing;
    }
}

TEST_F(SetUp, AnotherPieceTakesThePlaceOfTheFirst) {
    control.NewGame();
    BindDice();
    Do("charge duck 30");
    StepFor(3);
    EXPECT_EQ(control.PlayerMgr().GetPlayerData(0)->roleId, 2);
    Do("charge none");
    StepFor(2);
    EXPECT_EQ(control.PlayerMgr().GetPlayerData(0)->roleId, 0);
    ChargeFully("frog", 8);
    EXPECT_EQ(control.PlayerMgr().GetPlayerData(0)->roleId, 1);
}

}  // namespace
}  // namespace Zantor
