#include "board_link/TableTest.h"
#include "cards/PlayerCardService.h"

namespace Zantor {
namespace {

using Protocol::Notification;

// People touch everything while the app is still starting: there is no game, no player and no screen.
TEST_F(TableTest, NothingHappensBeforeThereIsAGame) {
    GameSaveMgr::Instance()->gameSave = nullptr;
    Connect();
    table.Play(R"(0 charge die1 50
        2 charge frog 50
        4 charge none
        4 throw 1 2
        5 move duck 3
        5 button 1 3
        6 button 2
        6 swipe 16
        6 swipe 1)");
    StepFor(10);
    GameUIMgr::Instance()->ShowPanel("UIMenu");
    StepFor(0.1);
    EXPECT_EQ(Now(), State::None);
}

class TurnAtTheTable : public TableTest {
protected:
    TurnAtTheTable() { Connect(), Begin(2); }

    void ThrowToMove(const std::string& faces = "3 5") {
        Do("throw " + faces);
        ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    }
    // The menu opens, and closes by itself.
    void OpenMenu() {
        GameUIMgr::Instance()->ShowPanel("UIMenu");
        StepFor(0.1);
        ASSERT_FALSE(GameUIMgr::Instance()->IsActive("UIMenu"));
    }
    void Buttons(int state) {
        Notification notification;
        notification.set_cmd(Notification::BUTTON_EVENT);
        notification.mutable_button_event()->set_state(static_cast<Protocol::ButtonMask>(state));
        Board().ParseNotificationMessage(notification.SerializeAsString());
    }
};

TEST_F(TurnAtTheTable, AThrowAndAMoveEndOnTheRightSquare) {
    ThrowToMove("3 5");
    EXPECT_EQ(Current().dice1, 3);
    EXPECT_EQ(Current().dice2, 5);
    EXPECT_EQ(Current().nextPos, 8);
    const auto player = control.CurPlayerData();
    MoveCurrentPiece();
    ASSERT_TRUE(StepUntilState(State::PickUpPiece));
    ASSERT_TRUE(StepUntil(5, [&] { return player->curPos == 8; }));
    ASSERT_TRUE(StepUntil(30, [&] { return control.CurPlayerData() != player; }));
}

// --- Throws that go wrong.

TEST_F(TurnAtTheTable, ASilentDieIsThrownAgain) {
    ExpectLog("骰子1无有效上报");
    ExpectLog("[Dice][Diagnostics] incident=");
    Do("throw 1 2");
    ASSERT_TRUE(StepUntilState(State::PickUpDices));
    Do("silence die2");
    ASSERT_TRUE(StepUntil(6, [&] { return HasLogged("本轮投骰结果无效"); }));
    Do("silence none");
    StepFor(3);
    EXPECT_EQ(Played("/pleaseThrowAgain"), 1);
    EXPECT_EQ(Now(), State::PickUpDices);
    ThrowToMove("4 6");
    EXPECT_EQ(Current().nextPos, 10);
}

TEST_F(TurnAtTheTable, AForgottenDieIsAskedFor) {
    ExpectLog("尚未确认两颗骰子都进入Rolling");
    ExpectLog("[Dice][Diagnostics] incident=");
    Do("charge die1 80");
    Do("throw die2 4");
    ASSERT_TRUE(StepUntil(6, [&] { return Played("/pleaseThrowAgain") == 1; }));
    ThrowToMove("4 6");
    EXPECT_EQ(Current().nextPos, 10);
    const auto& heard = engine::Loudspeaker::Played();
    const auto request = std::ranges::find_if(
        heard, [](auto& sound) { return sound.address.ends_with("pleaseThrowAgain.mp3"); });
    EXPECT_TRUE(request->cut) << "whoever throws needs no more telling";
}

// Time in which nobody can throw doesn't count.
TEST_F(TurnAtTheTable, APauseHoldsUpTheWatchdog) {
    ExpectLog("骰子1无有效上报");
    ExpectLog("[Dice][Diagnostics] incident=");
    Do("throw 1 2");
    ASSERT_TRUE(StepUntilState(State::PickUpDices));
    Do("silence die2");
    engine::Clock::SetScale(0);
    StepFor(10);
    engine::Clock::SetScale(1);
    Do("board off");
    Do("cut link");
    StepFor(10);
    Do("board on");
    ASSERT_TRUE(StepUntil(10, [] { return BleConnectMgr::Instance()->IsConnected(); }));
    EXPECT_FALSE(HasLogged("本轮投骰结果无效"));
    EXPECT_TRUE(StepUntil(4, [&] { return HasLogged("本轮投骰结果无效"); }));
}

TEST_F(TurnAtTheTable, TheMenuEndsAThrow) {
    Do("throw 1 2");
    ASSERT_TRUE(StepUntilState(State::PickUpDices));
    OpenMenu();
    StepFor(5);
    EXPECT_EQ(Now(), State::PickUpDices) << "what came of the old throw doesn't count";
    ThrowToMove("2 3");
    EXPECT_EQ(Current().nextPos, 5);
}

TEST_F(TurnAtTheTable, ACardTakesThePlaceOfAThrow) {
    Do("throw 1 2");
    ASSERT_TRUE(StepUntilState(State::PickUpDices));
    Do("swipe 16");
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice, 1));
    StepFor(5);
    EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice);
    ThrowToMove("2 4");
    EXPECT_EQ(Current().nextPos, 6);
}

TEST_F(TurnAtTheTable, OnlyTheCurrentPlayersCardIsHeard) {
    Heard<SwipeRoleCardEvent> swiped;
    for (int card : {0, 2, 1}) Do("swipe " + std::to_string(card));
    StepFor(0.5);
    ASSERT_EQ(swiped.Count(), 1u);
    EXPECT_EQ(swiped.events[0].roleId, 1);
}

// Two smart dice in place of the board's. The last report of one gets lost: the die is asked for its result.
TEST_F(TurnAtTheTable, ALostResultOfASmartDieIsAskedFor) {
    SpecialDiceMgr::SetEnabled(true);
    ASSERT_TRUE(StepUntil(10, [] { return SpecialDiceMgr::IsMotionPrepared(); }));
    Do("throw 3 5");
    ASSERT_TRUE(StepUntilState(State::PickUpDices));
    auto& die = *table.With([](simulator::Table& hands) { return &hands.smartDice[1]; });
    const auto send = std::exchange(die.sendNotification, nullptr);
    ASSERT_TRUE(
        StepUntil(5, [&] { return !table.View().dice[1].rolling && HasLogged("Rolling -> Stopped"); }));
    die.sendNotification = send;
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece, 3));
    EXPECT_EQ(Current().nextPos, 8);
    EXPECT_TRUE(HasLogged("主动查询缺失骰子结果"));
}

// Nobody has bound the board's dice when a game that was begun with smart dice goes on without them.
TEST_F(TurnAtTheTable, DiceThatNobodyBoundAreChargedFirst) {
    ThinPanel::StandInForAllBut({"UIDiceChargeTips"});
    SpecialDiceMgr::SetEnabled(true);
    Data().diceIds.clear();
    SpecialDiceMgr::SetEnabled(false);
    Do("throw 1 2");
    const auto isAsked = [] { return GameUIMgr::Instance()->IsActive("UIDiceChargeTips"); };
    ASSERT_TRUE(StepUntil(5, isAsked));
    for (const char* die : {"die1", "die2"}) {
        Do(std::string("charge ") + die + " 95");
        StepFor(4);
    }
    Do("charge none");
    ASSERT_TRUE(StepUntil(5, [&] { return !isAsked(); }));
    ThrowToMove("3 5");
    EXPECT_EQ(Current().nextPos, 8);
}

// What moved while the menu was open may report its rest long after it.
TEST_F(TurnAtTheTable, AnOldThrowIsNotJudged) {
    using Status = Protocol::DiceStatus;
    const auto tell = [&](unsigned die, Status::State state) {
        Notification notification;
        notification.set_cmd(Notification::DICE_REPORT);
        notification.mutable_dice_report()->set_id(die);
        notification.mutable_dice_report()->set_status(state);
        Board().ParseNotificationMessage(notification.SerializeAsString());
    };
    const auto moveUnseen = [&] {
        GameUIMgr::Instance()->ShowPanel("UIMenu");
        for (unsigned die : simulator::DieHardwareIds) tell(die, Status::KINETIC);
        StepFor(0.1);
    };
    const auto [first, second] = simulator::DieHardwareIds;
    moveUnseen();
    for (unsigned die : {first, second, first}) tell(die, Status::KINETIC);
    tell(first, Status::STABILIZED);
    tell(first, Status::PRE_CAST);
    StepFor(0.1);
    EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice);
    tell(second, Status::STABILIZED);
    for (unsigned die : {first, second}) tell(die, Status::PRE_CAST);
    StepFor(0.1);
    EXPECT_EQ(Now(), State::PickUpDices);

    // Nobody waits longer than five seconds for it.
    Board().ResetDice();
    control.ChangeGameState(State::WaitUsePropOrThrowDice);
    moveUnseen();
    StepFor(5.1);
    for (unsigned die : {first, second}) tell(die, Status::PRE_CAST);
    StepFor(0.1);
    EXPECT_EQ(Now(), State::PickUpDices);
}

// The game may turn away between the last report of a throw and its result.
TEST_F(TurnAtTheTable, AResultThatNobodyTakesFreesTheDice) {
    Do("throw 1 2");
    ASSERT_TRUE(StepUntil(6, [&] { return HasLogged("Rolling -> Stopped"); }));
    const auto last = BleConnectMgr::Instance()->onNotificationReceived.Add([&](auto&) {
        if (Board().HasDiceResult()) control.SetMainProcedure(GameMainProcedure::BindPiece);
    });
    ASSERT_TRUE(StepUntil(3, [&] { return HasLogged("丢弃过期投骰结果"); }));
    BleConnectMgr::Instance()->onNotificationReceived.Remove(last);
    control.SetMainProcedure(GameMainProcedure::PlayGame);
    ThrowToMove("3 5");
    EXPECT_EQ(Current().nextPos, 8);
}

// --- Pieces.

TEST_F(TurnAtTheTable, TheFirstLiftAfterTheMenuCounts) {
    ThrowToMove();
    OpenMenu();
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

TEST_F(TurnAtTheTable, ALiftDuringTheMenuDoesNot) {
    ThrowToMove();
    Do("lift frog");
    ASSERT_TRUE(StepUntilState(State::PickUpPiece));
    OpenMenu();
    Do("put frog 8");
    StepFor(1);
    EXPECT_FALSE(HasLogged("[PieceMove] "));
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

// Neither a die nor a piece says so itself when it is put on the charger.
TEST_F(TurnAtTheTable, WhatWasOnTheChargerIsInNobodysHand) {
    table.With([](simulator::Table& hands) { hands.PickUp(0); });
    StepFor(0.5);
    Do("charge die1");
    StepFor(1);
    Do("swipe 16");
    StepFor(0.5);
    ThrowToMove();

    for (const bool isThereStill : {true, false}) {
        SCOPED_TRACE(isThereStill);
        Do("lift frog");
        StepFor(0.5);
        Do("charge frog");
        StepFor(1);
        if (!isThereStill) Do("charge none");
        OpenMenu();
    }
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

TEST_F(TurnAtTheTable, ANeighbourMayBeJolted) {
    ThrowToMove();
    Do("jolt duck");
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
    EXPECT_TRUE(HasLogged("event=accept_distinct_motion"));
}

TEST_F(TurnAtTheTable, TwoPiecesLiftedTogetherAreNoMove) {
    ThrowToMove();
    Do("lift frog");
    Do("lift duck");
    StepFor(0.5);
    Do("put frog 8");
    Do("put duck 0");
    ASSERT_TRUE(StepUntil(2, [&] { return HasLogged("event=reject_sync"); }));
    EXPECT_EQ(Now(), State::WaitMovePiece);
    EXPECT_FALSE(HasLogged("[PieceMove] "));
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

// Nobody saw the duck being lifted, so it can't be told from a shake when both come down together.
TEST_F(TurnAtTheTable, AMoveThatIsRefusedLateIsMadeAgain) {
    ThrowToMove();
    Board().LoadDeviceIdsFromSaveData();
    Do("lift duck");
    StepFor(2.5);
    Do("lift frog");
    ASSERT_TRUE(StepUntilState(State::PickUpPiece));
    StepFor(0.5);
    Do("put frog 8");
    Do("put duck 0");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece, 2));
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

// --- Moves that begin while the destination is being chosen.

TEST_F(TurnAtTheTable, AMoveMayComeBeforeTheGameWaitsForIt) {
    struct Case {
        const char* name;
        int chosen;
        bool presses, moves;
    };
    const int square = 7;
    for (auto& c : {Case{"moved to the chosen square", square, false, true},
                    Case{"the game goes elsewhere", square + 1, false, false},
                    Case{"shaken by a button", square, true, false}}) {
        const auto player = control.CurPlayerData();
        const int version = Board().BeginDestinationSelection();
        ASSERT_NE(version, 0);
        if (c.presses) Do("button 2");
        Do("lift " + CurrentPiece());
        StepFor(0.3);
        Do("put " + CurrentPiece() + " 7");
        StepFor(1);
        Board().ConfirmDestinationSelection(version - 1, 30);  // an older one's panel
        Board().ConfirmDestinationSelection(version, c.chosen);
        Board().CloseDestinationSelection(version);
        player->nextPos = square;
        EXPECT_EQ(Board().HasCompletedDestinationSelectionMove(), c.moves) << c.name;
        player->activeBanDao = true;  // a trap lies there
        player->CardService().ActivePathTrap();
        StepFor(0.2);
        EXPECT_EQ(Now() != State::WaitMovePiece, c.moves) << c.name;
        EXPECT_FALSE(player->CardService().ConsumePendingPathTrapGotoVoice()) << "it is no news later";
        player->curPos = player->nextPos = 0;
        control.NextPlayer();
        ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice)) << c.name;
        StepFor(2);
    }
    EXPECT_TRUE(HasLogged("event=selection_reject_button_shake"));
}

// A card that moves the player tells its destination only when the game waits for the move.
TEST_F(TurnAtTheTable, ACardMayChooseTheDestination) {
    Board().BeginCardDestinationPresentation();
    MoveCurrentPiece();
    StepFor(2);
    Current().nextPos = 4;
    control.ChangeGameState(State::WaitMovePiece);
    EXPECT_TRUE(StepUntil(1, [&] { return HasLogged("event=selection_move_accept"); }));
    EXPECT_TRUE(HasLogged("[PieceMove] "));
}

// With an empty battery the piece has to be charged before its move, and may go from the charger straight to
// its square.
TEST_F(TurnAtTheTable, APieceComesBackFromTheCharger) {
    Do("battery frog 5");
    StepFor(2.5);
    Do("throw 3 5");
    const auto tips = [&](double seconds, const std::function<bool()>& until) {
        return StepUntil(seconds, [&] {
            GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips");  // it would close by itself
            return until();
        });
    };
    ASSERT_TRUE(StepUntil(10, [&] { return control.IsWaitingForMovePieceCharge(0); }));
    ASSERT_TRUE(tips(1, [&] { return GameUIMgr::Instance()->IsActive("UIPieceChargeTips"); }));
    MoveCurrentPiece();
    tips(2, [] { return false; });
    EXPECT_FALSE(HasLogged("[PieceMove] ")) << "it was not charged";
    Do("charge frog 86");
    ASSERT_TRUE(
        tips(5, [&] { return Board().TryGetLowBatteryPiece(control.CurPlayerData()) == std::nullopt; }));
    tips(4, [] { return false; });
    MoveCurrentPiece();
    tips(2, [] { return false; });
    EXPECT_TRUE(control.IsWaitingForMovePieceCharge(0));
    EXPECT_TRUE(StepUntil(1, [&] { return HasLogged("[PieceMove] "); })) << "the move was kept";
}

// The app was closed. Before the game goes on, somebody charges a die.
TEST_F(TurnAtTheTable, ASavedGameKeepsItsDice) {
    Board().Object().Destroy();
    control.ReturnToGameSelection();
    StepFor(0.1);
    Do("charge die2 50");
    StepFor(3);
    Do("charge none");
    control.LoadOldGame();
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    StepFor(2.5);
    ThrowToMove("3 5");
    EXPECT_EQ(Current().nextPos, 8);
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

TEST_F(TurnAtTheTable, ASavedGameGoesOnWithAPieceFromTheBox) {
    control.ReturnToGameSelection();
    Do("away " + CurrentPiece());
    control.LoadOldGame();
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    ThrowToMove();
    MoveCurrentPiece();
    EXPECT_TRUE(StepUntil(3, [&] { return HasLogged("[PieceMove] "); }));
}

// --- Buttons.

TEST_F(TurnAtTheTable, ButtonsClickWhenTheyGoDown) {
    struct Case {
        std::vector<int> states;
        std::vector<int> clicks;
    };
    StepFor(1);
    for (auto& c : std::vector<Case>{{{1, 0}, {1}},
                                     {{1, 1, 1, 0, 1, 0}, {1, 1}},
                                     {{1, 5, 0}, {1, 4}},
                                     {{7, 0}, {1, 2, 4}},
                                     {{2, 7, 0}, {2, 1, 4}}}) {
        Heard<ClickBoardBtn> heard;
        for (int state : c.states) Buttons(state);
        std::vector<int> clicks;
        for (auto& event : heard.events) clicks.push_back(event.btnId);
        EXPECT_EQ(clicks, c.clicks) << testing::PrintToString(c.states);
    }
}

TEST_F(TurnAtTheTable, TheOuterButtonsOpenTheMenu) {
    Heard<ClickBoardBtn> heard;
    StepFor(1);
    Buttons(5);
    EXPECT_TRUE(GameUIMgr::Instance()->IsLoadingOrActive("UIMenu"));
    StepFor(0.1);
    for (int state : {7, 5, 1, 3}) Buttons(state);
    EXPECT_EQ(heard.Count(), 0u) << "nothing counts until both are up";
    for (int state : {0, 1}) Buttons(state);
    EXPECT_EQ(heard.Count(), 1u);
    Buttons(0);

    Data().curGuideId = 5;  // no menu during the tutorial
    Buttons(5);
    EXPECT_FALSE(GameUIMgr::Instance()->IsLoadingOrActive("UIMenu"));
    EXPECT_EQ(heard.Count(), 3u);
}

// --- Batteries and the charger during play.

TEST_F(TurnAtTheTable, TellsWhatIsEmpty) {
    EXPECT_FALSE(Board().TryGetLowBatteryDice());
    EXPECT_FALSE(Board().TryGetLowBatteryPiece(control.CurPlayerData()));
    Do("battery die2 10");
    Do("battery frog 11");
    Do("battery duck 255");
    ThrowToMove();
    StepFor(2.5);
    EXPECT_EQ(Board().TryGetLowBatteryDice(), (DiceBattery{1, 10}));
    EXPECT_FALSE(Board().TryGetLowBatteryPiece(control.CurPlayerData()));
    Do("battery frog 10");
    StepFor(2.5);
    EXPECT_EQ(Board().TryGetLowBatteryPiece(control.CurPlayerData()), 10u);
    EXPECT_EQ(Board().GetLatestDeviceBatterySummary(),
              "棋子1（硬件ID=0）：10%\n棋子2（硬件ID=1）：80%\n棋子3（硬件ID=2）：未上报\n棋子4（硬件ID="
              "3）：未上报\n"
              "骰子1（硬件ID=21）：80%\n骰子2（硬件ID=34）：10%");
}

TEST_F(TurnAtTheTable, AFullPieceIsToldOnceForEachPlacement) {
    Heard<BatteryLevelChanged> levels;
    Heard<DeviceRemovedChargeEvent> removed;
    Do("charge duck 95");
    StepFor(5);
    ASSERT_GT(levels.Count(), 3u);
    EXPECT_EQ(levels.events[0].param, 2);
    EXPECT_EQ(levels.events[0].power, 95);
    EXPECT_EQ(Played("/chargeDone"), 1);
    Do("charge none");
    StepFor(0.1);
    ASSERT_EQ(removed.Count(), 1u);
    EXPECT_EQ(removed.events[0].param, 2);
    Do("charge duck 95");
    StepFor(5);
    EXPECT_EQ(Played("/chargeDone"), 2);
}

}  // namespace
}  // namespace Zantor
