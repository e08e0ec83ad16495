// A panel at the simulated table: the people have only the board.
#include "board_link/TableTest.h"

namespace Zantor {
namespace {

class PanelsAtTheTable : public TableTest {
protected:
    PanelsAtTheTable() { ThinPanel::StandInForAll(false); }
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

}  // namespace
}  // namespace Zantor
