// A panel at the simulated table: the people have only the board.
#include "board_link/TableTest.h"
#include "devices/SpecialDiceMgr.h"
#include "game/model/PlayerFinanceService.h"

namespace Zantor {
namespace {

class PanelsAtTheTable : public TableTest {
protected:
    PanelsAtTheTable() { ThinPanel::StandInForAll(false); }

    // He plays it with the middle button: it is his only card.
    void Use(CardType card, int people = 2) {
        Connect();
        Begin(people);
        player = control.CurPlayerData();
        player->cards.clear();
        player->FinanceService().UpdateCard(static_cast<int>(card), 1, true);
        StepFor(1);
        Do("button 2");
    }
    bool StepUntilOpen(const std::string& panel) {
        const bool isOpen = StepUntil(20, [&] { return GameUIMgr::Instance()->IsActive(panel); });
        StepFor(1.5);
        return isOpen;
    }

    std::shared_ptr<PlayerData> player;
};

TEST_F(PanelsAtTheTable, AButtonOfTheBoardBuysTheSquare) {
    Connect();
    Begin(2);
    const auto buyer = control.CurPlayerData();
    const int cash = buyer->cash;
    Do("throw 2 3");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    MoveCurrentPiece();
    ASSERT_TRUE(StepUntil(10, [] { return GameUIMgr::Instance()->IsActive("UIBuyPlot"); }));
    StepFor(1);
    Do("button 1");
    EXPECT_TRUE(StepUntil(20, [&] { return control.CurPlayerData() != buyer; }));
    const auto plot = control.PlotMgr().GetPlotData(5);
    EXPECT_EQ(plot->owner, buyer->roleId);
    EXPECT_EQ(buyer->cash, cash - plot->Config()->buyPrice);
}

TEST_F(PanelsAtTheTable, ABombFliesToTheChosenOne) {
    Use(CardType::TouZhiZhaDan, 3);
    ASSERT_TRUE(StepUntilOpen("UISelectRole"));
    Do("button 3");
    StepFor(0.5);
    Do("button 2");
    const auto& players = control.PlayerMgr().PlayerDatas();
    EXPECT_TRUE(StepUntil(20, [&] { return players[2]->restRoundByZhaDan > 0; }));
    EXPECT_EQ(players[1]->restRoundByZhaDan, 0);
    EXPECT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
}

// The card is done with the choice: the hand is back at once.
TEST_F(PanelsAtTheTable, WhoPressesTwiceUsesNoSecondCard) {
    Use(CardType::QiangJie);
    player->FinanceService().UpdateCard(static_cast<int>(CardType::BaoHuZhao), 1, true);
    ASSERT_TRUE(StepUntilOpen("UISelectRole"));
    Do("button 2");
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    StepFor(0.2);
    Do("button 2");
    StepFor(1);
    EXPECT_EQ(player->FinanceService().GetNormalCardCount(), 1);
    Do("button 2");
    EXPECT_TRUE(StepUntil(1, [&] { return player->FinanceService().GetNormalCardCount() == 0; }));
}

// There the dice are thrown for the wheels, and a card would send the turn on below them.
TEST_F(PanelsAtTheTable, NobodyUsesACardInPrison) {
    Connect();
    Begin(2);
    player = control.CurPlayerData();
    player->cards.clear();
    player->FinanceService().UpdateCard(static_cast<int>(CardType::BaoHuZhao), 1, true);
    StepFor(1);
    control.ChangeGameState(State::EnterPrisonPlot);
    StepFor(1);
    Do("throw 3 5");
    ASSERT_TRUE(StepUntilState(State::PickUpDices));
    for (const char* deed : {"button 2", "swipe 16"}) {
        Do(deed);
        StepFor(0.2);
        EXPECT_EQ(Now(), State::PickUpDices) << deed;
    }
    EXPECT_EQ(ButtonLamps(), "---");
    EXPECT_TRUE(StepUntil(20, [&] { return control.CurPlayerData() != player; }));
    EXPECT_EQ(player->FinanceService().GetNormalCardCount(), 1);
}

TEST_F(PanelsAtTheTable, ATaxiGoesToTheChosenSquare) {
    Use(CardType::DaChe);
    ASSERT_TRUE(StepUntilOpen("UISelectPlot"));
    Do("button 3");
    StepFor(1);
    Do("button 2");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    EXPECT_EQ(player->nextPos, 2);
    StepFor(1);  // a piece that is lifted sooner was only shaken by the button
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(20, [&] { return player->curPos == 2; }));
}

// That counts once he has chosen.
TEST_F(PanelsAtTheTable, HisPieceMayGoBeforeHeHasSaidWhere) {
    Use(CardType::DaChe);
    ASSERT_TRUE(StepUntilOpen("UISelectPlot"));
    Do("move " + CurrentPiece() + " 1");
    StepFor(3);
    Do("button 2");
    EXPECT_TRUE(StepUntil(20, [&] { return player->curPos == 1; }));
}

TEST_F(PanelsAtTheTable, AWishComesIntoTheHand) {
    Use(CardType::Wish);
    ASSERT_TRUE(StepUntilOpen("UISelectCard"));
    Do("button 2");
    EXPECT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    EXPECT_EQ(player->FinanceService().GetNormalCardCount(), 1);
    EXPECT_FALSE(player->FinanceService().HasCard(static_cast<int>(CardType::Wish)));
}

// The game only reminds of it, and goes on.
TEST_F(PanelsAtTheTable, AnEmptySmartDieHidesNotWhoseTurnItIs) {
    const auto shows = [](const char* panel) { return GameUIMgr::Instance()->IsActive(panel); };
    Connect();
    Begin(2);
    SpecialDiceMgr::SetEnabled(true);
    Do("battery die1 8");
    ASSERT_TRUE(StepUntil(60, [&] { return Board().TryGetLowBatteryDice().has_value(); }));
    control.MarkSeatPlayed();
    control.NextPlayer();
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice, 0.5));
    EXPECT_TRUE(shows("UIBadTips"));
    EXPECT_FALSE(shows("UIEnterRoundTips"));
    ASSERT_TRUE(StepUntil(3, [&] { return !shows("UIBadTips"); }));
    EXPECT_TRUE(shows("UIEnterRoundTips"));
}

TEST_F(PanelsAtTheTable, OneLeavesTheShopAndTheTurnEnds) {
    Connect();
    Begin(2);
    player = control.CurPlayerData();
    player->cards.clear();
    player->curPos = 13;  // five before it
    Do("throw 2 3");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    MoveCurrentPiece();
    ASSERT_TRUE(StepUntilOpen("UICardShop"));
    Do("button 2");
    StepFor(1);
    Do("button 1");
    StepFor(1);
    EXPECT_EQ(player->FinanceService().GetNormalCardCount(), 1);
    EXPECT_NE(table.View().lamps[251], simulator::Rgb()) << "he may leave, or buy another one";
    Do("button 2");
    EXPECT_TRUE(StepUntil(10, [&] { return control.CurPlayerData() != player; }));
}

}  // namespace
}  // namespace Zantor
