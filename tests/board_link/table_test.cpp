#include "board_link/TableTest.h"

namespace Zantor {
namespace {

class TurnAtTheTable : public TableTest {
protected:
    TurnAtTheTable() { Connect(), Begin(2); }
};

TEST_F(TurnAtTheTable, AThrowAndAMoveEndOnTheRightSquare) {
    Do("throw 3 5");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    EXPECT_EQ(Current().dice1, 3);
    EXPECT_EQ(Current().dice2, 5);
    EXPECT_EQ(Current().nextPos, 8);
    const auto player = control.CurPlayerData();
    MoveCurrentPiece();
    ASSERT_TRUE(StepUntilState(State::PickUpPiece));
    ASSERT_TRUE(StepUntil(5, [&] { return player->curPos == 8; }));
    ASSERT_TRUE(StepUntil(30, [&] { return control.CurPlayerData() != player; }));
}

}  // namespace
}  // namespace Zantor
