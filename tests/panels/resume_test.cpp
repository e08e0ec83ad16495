// A saved game goes on: what has been lying in its box is charged first.
#include "board_link/TableTest.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UIDiceChargeTips.h"
#include "ui/panels/setup/UIPieceChargeTips.h"

namespace Zantor {
namespace {

class ChargeTips : public TableTest {
protected:
    ChargeTips() {
        Connect();
        Begin(2);
        ThinPanel::StandInForAll(false);
    }

    static bool Shows(const char* panel) { return GameUIMgr::Instance()->IsActive(panel); }
    // Reads the slider's value. The panel must exist, so ask while it is shown or just after.
    static float Bar(const char* panel, const char* name) {
        return GameUIMgr::Instance()
            ->GetPanel(panel)
            ->Object()
            .FindBelow(name)
            ->Get<engine::Slider>()
            ->Value();
    }
    // Expects the three buttons to be lit. The pauses give each press time to take effect before
    // the next one.
    void ChooseToContinue() {
        StepFor(1);
        EXPECT_EQ(ButtonLamps(), "ooo");
        for (const char* button : {"button 3", "button 3", "button 2"}) {
            Do(button);
            StepFor(0.7);
        }
    }
    // Leaves the thing on the charger for 2.5 seconds and then takes it off, so that the next one
    // finds the place empty. The prompts take 95 as full.
    void ChargeFully(const std::string& thing) {
        Do("charge " + thing + " 95");
        StepFor(2.5);
        Do("charge none");
        StepFor(0.5);
    }
};

TEST_F(ChargeTips, ASavedGameGoesOnWithTheDiceOfAnotherBoard) {
    control.ReturnToGameSelection();
    Board().Object().Destroy();  // the app was closed
    BleConnectMgr::Instance()->Object().Destroy();
    StepFor(0.1);
    // The other board brings other dice than the saved game knows, so the prompt has to learn them
    // as they are charged.
    Do("exchange board");
    Connect();

    ChooseToContinue();
    ASSERT_TRUE(StepUntil(5, [] { return Shows("UIDiceChargeTips"); }));
    EXPECT_EQ(ButtonLamps(), "---") << "no button does anything now";
    ChargeFully("die2");
    ChargeFully("die2");  // the same one again is no second die
    EXPECT_TRUE(Shows("UIDiceChargeTips"));
    ChargeFully("die1");
    for (const char* piece : {"frog", "duck"}) {
        ASSERT_TRUE(StepUntil(2, [] { return Shows("UIPieceChargeTips"); })) << piece;
        Do("charge rabbit 95");  // isn't waited for
        StepFor(2);
        ChargeFully(piece);
    }
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice, 30));

    control.ReturnToGameSelection();  // before anything else was saved
    // No prompt is served this time, so the state can only be reached if the charging was
    // remembered.
    ChooseToContinue();
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice, 30)) << "all is charged";
    StepFor(2.5);
    Do("throw 3 5");
    EXPECT_TRUE(StepUntilState(State::WaitMovePiece)) << "the new dice belong to the game";
}

TEST_F(ChargeTips, WhoeverIsTakenOffTooEarlyWaitsAgain) {
    int completed = 0;
    auto dice = std::make_shared<UIDiceChargeTipsParam>();
    dice->onFullyCharged = [&] { ++completed; };
    GameUIMgr::Instance()->ShowPanel("UIDiceChargeTips", dice);
    StepFor(0.5);
    Do("charge die2 50");
    StepFor(3);
    EXPECT_GT(Bar("UIDiceChargeTips", "power2"), 0.5f);
    // Taken off at 50, the die loses its progress: the bar falls from above a half back to 0.
    Do("charge none");
    StepFor(1);
    EXPECT_EQ(Bar("UIDiceChargeTips", "power2"), 0);
    ChargeFully("die1");
    Do("charge die2 95");
    // Much shorter than in ChargeFully. At 95 this is enough, and the prompt completes although
    // the die has gone.
    StepFor(0.7);
    Do("charge none");  // it was full: the show goes on
    EXPECT_TRUE(StepUntil(2, [&] { return completed == 1; }));
    EXPECT_FALSE(Shows("UIDiceChargeTips"));

    auto piece = std::make_shared<UIPieceChargeTipsParam>();
    piece->roleId = 2;
    piece->onFullyCharged = [&] { ++completed; };
    GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips", piece);
    auto* tips = GameUIMgr::Instance()->GetPanel<UIPieceChargeTips>();
    // The panel is waiting for the piece of role 2, so it turns down another prompt for 2 but lets
    // one for 1 through.
    EXPECT_TRUE(tips->AcceptsChargePrompt(1));
    EXPECT_FALSE(tips->AcceptsChargePrompt(2));
    Do("charge duck 50");
    StepFor(3);
    EXPECT_GT(Bar("UIPieceChargeTips", "powerSlider"), 0.5f);
    Do("charge none");
    StepFor(1);
    EXPECT_EQ(Bar("UIPieceChargeTips", "powerSlider"), 0);
    ChargeFully("duck");
    EXPECT_EQ(completed, 2);
}

TEST_F(ChargeTips, NobodyWaitsForAPieceThatDoesNotExist) {
    bool completed = false;
    // roleId keeps its default here. The prompt must report completion by itself, as nothing is
    // put on the charger.
    auto piece = std::make_shared<UIPieceChargeTipsParam>();
    piece->onFullyCharged = [&] { completed = true; };
    GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips", piece);
    EXPECT_TRUE(StepUntil(1, [&] { return completed; }));
}

// Closed from outside, a prompt must not lead on into a game that was left.
TEST_F(ChargeTips, AClosedPromptLeadsNowhere) {
    bool completed = false;
    auto dice = std::make_shared<UIDiceChargeTipsParam>();
    dice->onFullyCharged = [&] { completed = true; };
    GameUIMgr::Instance()->ShowPanel("UIDiceChargeTips", dice);
    GameUIMgr::Instance()->ClosePanel("UIDiceChargeTips");
    // Gives a late callback time to show itself; without the wait the check would prove little.
    StepFor(1);
    EXPECT_FALSE(completed);
}

}  // namespace
}  // namespace Zantor
