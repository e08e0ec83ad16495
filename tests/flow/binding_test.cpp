#include "flow/Match.h"

namespace Zantor {
namespace {

class BindingTest : public FlowTest {
protected:
    MessageCenterMgr& center = *MessageCenterMgr::Instance();

    void BindPieces(int robotCount) {
        control.NewGame();
        Data().robotCount = robotCount;
        control.SwitchMainProcedure(GameMainProcedure::BindPiece);
        StepFor(1.5);
    }
    int RoleOf(int seat) const { return control.PlayerMgr().GetPlayerData(seat)->roleId; }
};

TEST_F(BindingTest, TwoDiceAreChargedOneAfterTheOther) {
    Heard<DicePlaceChargeEvent> placed;
    Heard<DiceChargeCanceledEvent> cancelled;
    Heard<DuplicateDiceChargeEvent> duplicate;
    Heard<DiceChargeDoneEvent> done;
    control.NewGame();
    ASSERT_EQ(control.BindDiceProcedure(), BindDiceProcedure::WaitDiceCharge);
    center.OnDicePlacedCharge(0, 70, 40);
    center.OnDicePlacedCharge(0, 70, 50);
    center.OnDicePlacedCharge(1, 71, 90);  // takes its place
    EXPECT_EQ(placed.Count(), 2u);
    EXPECT_EQ(cancelled.Count(), 1u);
    center.OnDiceChargeDone(0, 71);
    EXPECT_EQ(done.Count(), 0u);
    center.OnDiceChargeDone(1, 71);
    EXPECT_EQ(done.Count(), 1u);

    control.SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
    center.OnDicePlacedCharge(1, 71, 90);  // it just stayed there
    EXPECT_EQ(duplicate.Count(), 0u);
    center.OnDiceRemovedCharge(71);
    center.OnDicePlacedCharge(1, 71, 90);
    center.OnDicePlacedCharge(1, 71, 90);
    EXPECT_EQ(duplicate.Count(), 1u);
}

TEST_F(BindingTest, APieceGivesItsPlayerARole) {
    Heard<BindRoleEvent> bound;
    Heard<PieceChargeCanceledEvent> cancelled;
    BindPieces(0);
    center.OnPiecePlacedCharge(0, 2, 50);
    EXPECT_EQ(RoleOf(0), 3);
    center.OnPiecePlacedCharge(0, 1, 50);  // another one takes its place
    EXPECT_EQ(RoleOf(0), 2);
    EXPECT_EQ(cancelled.Count(), 1u);
    EXPECT_THAT(control.PlotMgr().GetPlotData(0)->playerRoles, testing::ElementsAre(2));
    center.OnPieceChargeDone(1);
    ASSERT_EQ(Data().curPlayerIndex, 1);

    center.OnPiecePlacedCharge(0, 1, 50);  // taken already
    EXPECT_EQ(RoleOf(1), 0);
    EXPECT_EQ(control.BindPieceProcedure(), BindPieceProcedure::WaitPiecePlacedCharge);
    center.OnPiecePlacedCharge(0, 3, 50);
    center.OnPieceRemovedCharge(3);
    EXPECT_EQ(RoleOf(1), 0);
    EXPECT_EQ(bound.Count(), 3u);
}

TEST_F(BindingTest, ARoleNeedsNoPiece) {
    Heard<BindRoleEvent> bound;
    BindPieces(0);
    EXPECT_TRUE(center.BindRoleToPiece(3, 80));
    EXPECT_FALSE(center.BindRoleToPiece(2, 80)) << "he has one";
    EXPECT_EQ(RoleOf(0), 3);
    EXPECT_THAT(control.PlotMgr().GetPlotData(0)->playerRoles, testing::ElementsAre(3));
    EXPECT_EQ(bound.Count(), 1u);
}

// The id is any number that came over the radio.
TEST_F(BindingTest, OnlyTheFourPiecesHaveRoles) {
    BindPieces(0);
    for (int id : {4, -1, 0x7fffffff}) {
        center.OnPiecePlacedCharge(0, id, 50);
        center.OnPiecePlacedStart(id);
    }
    EXPECT_EQ(RoleOf(0), 0);
    EXPECT_EQ(control.PlacedStartCount, 0);
}

TEST_F(BindingTest, BotsTakeSeatsAndAGameNeedsTwoPlayers) {
    Heard<AllRoleChargeDoneEvent> all;
    BindPieces(2);
    control.SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
    EXPECT_EQ(control.BindPieceProcedure(), BindPieceProcedure::WaitPiecePlacedCharge) << "nobody is bound";
    for (int piece : {0, 1}) {
        center.OnPiecePlacedCharge(0, piece, 50);
        center.OnPieceChargeDone(piece);
    }
    EXPECT_EQ(all.Count(), 1u);
    control.SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
    EXPECT_EQ(control.PlayerMgr().PlayerCount(), 4);
    Heard<PiecePlacedStartEvent> placed;
    center.OnPiecePlacedStart(0);
    center.OnPiecePlacedStart(3);  // a bot's
    EXPECT_EQ(control.PlacedStartCount, 1);
    EXPECT_EQ(placed.Count(), 1u);
}

TEST_F(BindingTest, AButtonReachesExactlyOne) {
    Heard<ClickBoardBtn> clicks;
    Begin(2);
    center.OnClickBtn1();
    EXPECT_EQ(clicks.Count(), 0u) << "the turn has just passed on";
    StepFor(1);
    center.OnClickBtn3();
    ASSERT_EQ(clicks.Count(), 1u);
    EXPECT_EQ(clicks.events[0].btnId, 4);

    const std::function<void()> holds[] = {
        [] { GameUIMgr::Instance()->ShowPanel("UIMenu"); },
        [] { GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips"); },
        [] { GameUIMgr::Instance()->ShowPanel("UIPlayAgain"); },
        [&] { Data().curGuideId = 1; },
        [&] { control.CurPlayerData()->isBot = true; },
    };
    for (auto& hold : holds) {
        hold();
        center.OnClickBtn2();
        EXPECT_EQ(clicks.Count(), 1u);
        for (const char* panel : {"UIMenu", "UIPieceChargeTips", "UIPlayAgain"})
            GameUIMgr::Instance()->ClosePanel(panel);
        Data().curGuideId = 0;
    }
}

}  // namespace
}  // namespace Zantor
