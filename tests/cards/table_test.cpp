// Cards at the simulated table, where pieces are moved by hand and batteries run down.
#include "board_link/TableTest.h"
#include "cards/PlayerCardService.h"
#include "game/model/PlotData.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/main_screen/CardUseRules.h"

namespace Zantor {
namespace {

class CardsAtTheTable : public TableTest {
protected:
    void Use(CardType card) {
        const int id = static_cast<int>(card);
        Current().cards = {{id, 1}};
        ASSERT_TRUE(CardUseRules::TakeFromHand(id));
        CardUseRules::TakeEffect(id, [this] { ++callbacks_; });
    }
    int callbacks_ = 0;
};

TEST_F(CardsAtTheTable, APieceGoesWhereItsCardSays) {
    Connect();
    Begin(2);
    Current().curPos = 0;
    Use(CardType::Slingshot);
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    EXPECT_EQ(callbacks_, 1);
    EXPECT_EQ(Current().nextPos, 18);
    auto& player = Current();
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(5, [&] { return player.curPos == 18; }));
}

// The level changes while they run: the new star comes once, and a lost one doesn't come back.
TEST_F(CardsAtTheTable, OnlyTheCardsOwnLightsShowANewLevel) {
    Connect();
    Begin(2);
    const auto square = control.PlotMgr().GetPlotData(5);
    control.PlotMgr().MovePlayer(Current(), 5);
    square->owner = Current().roleId;
    const auto star = [&] {
        return table.View().lamps[static_cast<std::size_t>(LedAddressing::PropertyLevelLed(5, 2))];
    };
    for (const auto& [card, before] : std::map<CardType, int>{{CardType::PlotUp, 1},
                                                              {CardType::PlotDown, 2},
                                                              {CardType::StreetUp, 1},
                                                              {CardType::StreetDown, 2}}) {
        SCOPED_TRACE(engine::EnumName(card));
        square->level = before;
        LedSequenceRunner::RefreshPlotAndPropertyState(square);
        StepFor(0.3);
        const auto old = star();
        Use(card);
        ASSERT_TRUE(StepUntil(10, [&] { return square->level != before; }));
        StepFor(0.2);
        EXPECT_EQ(star(), old);
        StepFor(6);
        EXPECT_NE(star(), old);
    }
}

TEST_F(CardsAtTheTable, AStreetShowsThatItIsWholeWhenTheSquareHasChangedHands) {
    ThinPanel::StandInForAll(false);
    Connect();
    Begin(2);
    control.PlotMgr().MovePlayer(Current(), 5);
    Current().cash = 1000;
    const auto& seller = control.PlayerMgr().PlayerDatas()[1];
    control.PlotMgr().BuyPlot(seller->roleId, 5, false, false);
    seller->plots = {5};
    for (int square : {6, 8}) control.PlotMgr().BuyPlot(Current().roleId, square, false, false);
    StepFor(0.3);
    const auto star = [&] {
        return table.View().lamps[static_cast<std::size_t>(LedAddressing::PropertyLevelLed(6, 1))];
    };
    Use(CardType::QiangMai);
    StepFor(3);
    EXPECT_EQ(star(), simulator::Rgb());
    EXPECT_TRUE(StepUntil(10, [&] { return callbacks_ > 0; }));
    StepFor(1);
    EXPECT_NE(star(), simulator::Rgb());
}

// The move waits for the battery, and the use has ended by then: nobody may take the destination back.
TEST_F(CardsAtTheTable, AnEmptyPieceKeepsItsDestination) {
    Connect();
    Begin(2);
    Do("battery frog 5");
    StepFor(2.5);
    for (CardType card : {CardType::Slingshot, CardType::Banana}) {
        SCOPED_TRACE(engine::EnumName(card));
        Use(card);
        ASSERT_TRUE(StepUntil(10, [&] { return control.IsWaitingForMovePieceCharge(0); }));
        EXPECT_EQ(Now(), State::UseCardDone);
        const int target = Current().nextPos;
        EXPECT_NE(target, Current().curPos);
        ASSERT_TRUE(StepUntilState(State::WaitMovePiece)) << "the prompt has closed";
        EXPECT_EQ(Current().nextPos, target);
        Current().UsedMoveCardThisRound = Current().ForceMoveCardBlockedThisRound = false;
        control.ChangeGameState(State::WaitUsePropOrThrowDice);
    }
    EXPECT_EQ(callbacks_, 2);
}

}  // namespace
}  // namespace Zantor
