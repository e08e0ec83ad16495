// Dice and pieces are bound by putting them on the charger. The test plays the part of the screens that lead
// from one step to the next.
#include "board_link/TableTest.h"

namespace Zantor {
namespace {

using Protocol::ChargerStatus;

class ChargerTest : public TableTest {
protected:
    ChargerTest() {
        Connect();
        control.NewGame();
    }
    void StartBindingPieces() {
        control.SwitchMainProcedure(GameMainProcedure::BindPiece);
        ASSERT_TRUE(StepUntil(
            2, [&] { return control.BindPieceProcedure() == BindPieceProcedure::WaitPiecePlacedCharge; }));
    }
    // Screens hear the level of whatever is put there.
    void Charge(const std::string& device, int level) {
        Heard<BatteryLevelChanged> levels;
        Do(engine::Format("charge {0} {1}", device, level));
        ASSERT_TRUE(StepUntil(2, [&] { return levels.Count() > 0; })) << device;
        EXPECT_EQ(levels.events[0].power, level) << device;
    }
    int RoleOf(int seat) const {
        const auto player = control.PlayerMgr().GetPlayerData(seat);
        return player ? player->roleId : -1;
    }
    // A report as the board sends it when it does not know everything yet.
    void Report(ChargerStatus::State state, std::optional<Protocol::DeviceType> type = {},
                std::optional<unsigned> id = {}, std::optional<unsigned> level = {}) {
        Protocol::Notification notification;
        notification.set_cmd(Protocol::Notification::CHARGER_EVENT);
        auto& status = *notification.mutable_charger_status();
        status.set_state(state);
        if (type) status.set_dev_type(*type);
        if (id) status.set_dev_id(*id);
        if (level) status.set_battery_level(*level);
        Board().ParseNotificationMessage(notification.SerializeAsString());
    }
};

TEST_F(ChargerTest, TwoDiceAreBound) {
    EXPECT_TRUE(StepUntil(1, [&] { return table.View().lamps[0] != simulator::Rgb(); }))
        << "the board is dark";
    Heard<DicePlaceChargeEvent> placed;
    Heard<DiceChargeDoneEvent> done;
    Charge("die2", 40);
    ASSERT_TRUE(StepUntil(2, [&] { return control.BindDiceProcedure() == BindDiceProcedure::DiceCharging; }));
    EXPECT_EQ(Data().diceIds, (std::vector{34u}));
    Do("charge none");
    StepFor(0.2);
    EXPECT_EQ(control.BindDiceProcedure(), BindDiceProcedure::WaitDiceCharge);
    EXPECT_EQ(Data().diceIds, std::vector<unsigned>()) << "it was not full: another one may come";

    for (const char* die : {"die1", "die2"}) {
        Charge(die, 80);
        ASSERT_TRUE(
            StepUntil(6, [&] { return control.BindDiceProcedure() == BindDiceProcedure::DiceChargeDone; }));
        control.SwitchBindDiceProcedure(BindDiceProcedure::WaitDiceCharge);
        StepFor(1.2);
        EXPECT_EQ(control.BindDiceProcedure(), BindDiceProcedure::WaitDiceCharge) << "it just lies there";
    }
    Do("charge none");
    StepFor(0.2);
    EXPECT_EQ(Data().diceIds, (std::vector{21u, 34u}));
    ASSERT_EQ(placed.Count(), 3u);
    EXPECT_EQ(placed.events[2].index, 1);
    EXPECT_EQ(done.Count(), 2u);
    for (const char* sound : {"/diceChargeDone", "/chargeDone"}) EXPECT_EQ(Played(sound), 2) << sound;

    Report(ChargerStatus::CONNECTED, Protocol::DICE, 77, 95);
    StepFor(0.2);
    EXPECT_EQ(Data().diceIds, (std::vector{21u, 34u})) << "a third die is none of the game's";
    EXPECT_EQ(done.Count(), 2u);

    // And then they are tried.
    Report(ChargerStatus::NONE);
    control.SwitchBindDiceProcedure(BindDiceProcedure::StartTestDice);
    Do("throw 3 5");
    ASSERT_TRUE(StepUntil(2, [&] { return control.BindDiceProcedure() == BindDiceProcedure::PickUpDices; }));
    EXPECT_TRUE(
        StepUntil(5, [&] { return control.BindDiceProcedure() == BindDiceProcedure::TestDiceResult; }));
}

TEST_F(ChargerTest, EachPieceGivesASeatItsRole) {
    StartBindingPieces();
    Charge("duck", 50);
    ASSERT_TRUE(StepUntil(2, [&] { return RoleOf(0) == 2; }));
    Charge("octopus", 82);  // rather this one
    ASSERT_TRUE(StepUntil(2, [&] { return RoleOf(0) == 3; }));
    ASSERT_TRUE(StepUntil(5, [&] { return Data().curPlayerIndex == 1; }));
    StepFor(3);
    EXPECT_EQ(Played("/chargeSamePiece"), 0) << "it just lies there";
    Do("charge none");
    StepFor(0.2);
    Charge("octopus", 90);
    StepFor(4);
    EXPECT_EQ(Played("/chargeSamePiece"), 1);
    EXPECT_EQ(RoleOf(1), 0);
    Charge("frog", 95);
    EXPECT_TRUE(StepUntil(2, [&] { return RoleOf(1) == 1 && Data().curPlayerIndex == 2; }));
    EXPECT_EQ(Played("/chargeDone"), 2) << "two pieces are full";

    // Then each of them is put on the first square.
    control.SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
    for (const char* piece : {"frog", "octopus", "frog"}) Do(std::string("move ") + piece + " 0");
    StepFor(3);
    Do("move frog 0");
    StepFor(3);
    EXPECT_EQ(control.PlacedStartCount, 2);
}

// The dice of the match before are tested again. One lies on the charger, not full, and is taken off for it.
TEST_F(ChargerTest, ADieThatIsTestedKeepsItsPlace) {
    Do("charge die1 60");
    StepFor(1);
    Data().diceIds = {21, 34};
    control.NewGame(true);
    ASSERT_EQ(control.BindDiceProcedure(), BindDiceProcedure::StartTestDice);
    StepFor(1);
    Do("charge none");
    StepFor(1);
    EXPECT_EQ(Data().diceIds, (std::vector{21u, 34u}));
}

// Nobody tells the app of it while the link is down.
TEST_F(ChargerTest, WhatLayThereBeforeTheLinkWasLostIsAskedForAnew) {
    Do("charge frog 50");
    Do("charge frog 50");
    ASSERT_TRUE(StepUntil(2, [&] { return Board().IsDeviceOnCharge(Protocol::PIECE, 0); }));
    Do("board off");
    StepFor(2);
    Do("charge none");
    Do("board on");
    ASSERT_TRUE(StepUntil(20, [] { return BleConnectMgr::Instance()->IsConnected(); }));
    StepFor(1);
    EXPECT_FALSE(Board().IsDeviceOnCharge(Protocol::PIECE, 0));

    Do("charge frog 50");
    StepFor(1);
    Do("cut link");
    ASSERT_TRUE(StepUntil(20, [] { return BleConnectMgr::Instance()->IsConnected(); }));
    EXPECT_TRUE(StepUntil(3, [&] { return Board().IsDeviceOnCharge(Protocol::PIECE, 0); }));
}

TEST_F(ChargerTest, APieceThatIsNoneIsIgnored) {
    StartBindingPieces();
    ExpectLog("未知的棋子硬件ID");
    for (const unsigned id : {4u, 2147483647u, 4294967295u})
        Report(ChargerStatus::CONNECTED, Protocol::PIECE, id, 95);
    StepFor(0.2);
    EXPECT_EQ(RoleOf(0), 0);
}

// Without a type and an id nothing is known of it: it must not be taken for the first piece.
TEST_F(ChargerTest, AnUnnamedDeviceChangesNothing) {
    StartBindingPieces();
    Report(ChargerStatus::CONNECTED, Protocol::PIECE, {}, 95);
    Report(ChargerStatus::CONNECTED, {}, 0, 95);
    StepFor(0.2);
    EXPECT_EQ(RoleOf(0), 0);
    Report(ChargerStatus::CONNECTED, Protocol::PIECE, 1);
    Report(ChargerStatus::CONNECTED);
    StepFor(0.2);
    EXPECT_EQ(RoleOf(0), 2) << "what is placed already is bound all the same";
    EXPECT_EQ(Data().curPlayerIndex, 0) << "without a level it is not full";
}

TEST_F(ChargerTest, TellsWhatLeaves) {
    Heard<DeviceRemovedChargeEvent> removed;
    Heard<DevicePlaceChargeEvent> detected;
    Report(ChargerStatus::DETECTED);
    Report(ChargerStatus::NONE);
    Report(ChargerStatus::State(5));  // of a newer board
    Report(ChargerStatus::CONNECTED, Protocol::DICE, 21, 50);
    Report(ChargerStatus::CONNECTED, Protocol::PIECE, 3, 50);
    Report(ChargerStatus::SHORT_CIRCUIT);
    Report(ChargerStatus::CONNECTED, Protocol::MAIN, 0x7fffffff, 50);
    Report(ChargerStatus::NONE);
    StepFor(0.1);
    std::vector<std::pair<int, int>> told;
    for (auto& event : removed.events) told.emplace_back(event.type, event.param);
    EXPECT_EQ(told, (std::vector<std::pair<int, int>>{{-1, -1}, {1, 0}, {0, 4}, {0, INT_MIN}}));
    EXPECT_EQ(detected.Count(), 1u);
}

// The prompt is for the panel that waits, and only as long as it does.
TEST_F(ChargerTest, AsksToHoldTheDeviceForAPanelThatWaits) {
    const auto ui = GameUIMgr::Instance();
    Report(ChargerStatus::DETECTED);
    StepFor(2);
    EXPECT_EQ(Played("/pleaseHoldPressed"), 0);
    Report(ChargerStatus::NONE);
    ui->ShowPanel("UIBindDice");
    Report(ChargerStatus::DETECTED);
    ui->ClosePanel("UIBindDice");
    StepFor(2);
    EXPECT_EQ(Played("/pleaseHoldPressed"), 0);
    StepFor(5);
    Report(ChargerStatus::NONE);
    ui->ShowPanel("UIBindDice");
    Report(ChargerStatus::DETECTED);
    StepFor(2);
    EXPECT_EQ(Played("/pleaseHoldPressed"), 1);
}

}  // namespace
}  // namespace Zantor
