#include "engine/core/Files.h"
#include "flow/Match.h"
#include "game/model/GuideUtil.h"
#include "led/LightsProbe.h"

namespace Zantor {
namespace {

using enum PlayGameProcedure;

struct OpensMenu {
    void OnBuff(const PlayerBuffChangedEvent&) { GameUIMgr::Instance()->ShowPanel("UIMenu"); }
};

class TurnTest : public FlowTest {
protected:
    TurnTest() { GuideUtil::SetGuideEnabled(false); }
    std::shared_ptr<PlayerData> Player(int seat) const { return control.PlayerMgr().GetPlayerData(seat); }
    bool Reaches(PlayGameProcedure state, double limit = 30) {
        return StepUntil(limit, [&] { return control.GetCurrentState() == state; }, Frame);
    }
    void EndTurn() {
        const int seat = Data().curPlayerIndex;
        PlayUntil(60, [&] { return Data().curPlayerIndex != seat; });
    }
};

TEST_F(TurnTest, AGameBeginsWithTheFirstSeatOfRoundOne) {
    Heard<UpdateRoundEvent> rounds;
    Begin(2);
    EXPECT_EQ(Data().curRound, 1);
    EXPECT_EQ(Data().curPlayerIndex, 0);
    EXPECT_EQ(Data().startPlayerCount, 2);
    EXPECT_EQ(rounds.Count(), 1u);
    EXPECT_EQ(Player(0)->cash, ConfigMgr::Instance()->GetStartCash(2));
    EXPECT_TRUE(Reaches(WaitUsePropOrThrowDice));
    EXPECT_TRUE(control.IsTurnSwitchButtonBlocked());
    StepFor(0.6);
    EXPECT_FALSE(control.IsTurnSwitchButtonBlocked());
}

TEST_F(TurnTest, TheGateDropsWhatMustNotHappenNow) {
    Begin(2);
    const int version = control.BotStateVersion();
    GameUIMgr::Instance()->ShowPanel("UIMenu");
    control.ChangeGameState(DiceResult);
    control.MainProcedureDiceResult(1, 2);
    EXPECT_EQ(control.GetCurrentState(), WaitUsePropOrThrowDice);
    EXPECT_EQ(control.BotStateVersion(), version);
    GameUIMgr::Instance()->ClosePanel("UIMenu");

    GameUIMgr::Instance()->ShowPanel("UIDiceChargeTips");
    control.ChangeGameState(PickUpPiece);
    control.NextPlayer();
    EXPECT_EQ(control.BotStateVersion(), version);
    control.ChangeGameState(EnterBank);  // squares go on
    EXPECT_EQ(control.BotStateVersion(), version + 1);
}

TEST_F(TurnTest, AThrowMovesThePiece) {
    Begin(2);
    const auto player = Player(0);
    control.ChangeGameState(PickUpDices);
    control.MainProcedureDiceResult(1, 2);
    EXPECT_EQ(control.GetCurrentState(), DiceResult);
    EXPECT_EQ(player->nextPos, 3);
    EXPECT_TRUE(Reaches(WaitMovePiece, 1));
}

// He lifts it again, and the board takes that back, while the square is still being dealt with.
TEST_F(TurnTest, APieceThatArrivedIsNotWaitedFor) {
    Begin(2);
    Player(0)->treasureSquares = {3};
    control.MainProcedureDiceResult(1, 2);
    ASSERT_TRUE(Reaches(WaitMovePiece, 1));
    control.ChangeGameState(PickUpPiece);
    control.ChangeGameState(WaitMovePiece);
    EXPECT_EQ(control.GetCurrentState(), WaitMovePiece);
    control.ChangeGameState(PickUpPiece);
    control.CurMovementService()->PutdownPiece();
    control.ChangeGameState(WaitMovePiece);
    EXPECT_EQ(control.GetCurrentState(), PickUpPiece);
    EXPECT_TRUE(StepUntil(30, [&] { return Data().curPlayerIndex == 1; }, Frame));
}

// The menu opens at the very moment in which the dice come to rest. The next throw takes the place of that
// one, with all that it had used up.
TEST_F(TurnTest, OnlyTheLastThrowCounts) {
    OpensMenu opensMenu;
    Begin(2);
    const auto player = Player(0);
    player->BananaRound = player->WuGuiRound = 1;
    control.ChangeGameState(PickUpDices);
    GameEventMgr::AddListener(&opensMenu, &OpensMenu::OnBuff);
    control.MainProcedureDiceResult(6, 6);
    GameEventMgr::RemoveListener(&opensMenu, &OpensMenu::OnBuff);
    ASSERT_EQ(control.GetCurrentState(), PickUpDices);
    GameUIMgr::Instance()->ClosePanel("UIMenu");
    control.MainProcedureDiceResult(5, 6);
    EXPECT_EQ(control.GetCurrentState(), DiceResult);
    EXPECT_EQ(player->nextPos, 3) << "the banana moves three squares, whatever was thrown";
    EXPECT_EQ(player->BananaRound, 0);
    EXPECT_EQ(player->WuGuiRound, 1);
    EXPECT_EQ(player->totalMoveStep, 3);
}

// Whoever closes the menu after that waits for a throw again.
TEST_F(TurnTest, AThrowThatIsGivenUpCostsNothing) {
    OpensMenu opensMenu;
    Begin(2);
    const auto player = Player(0);
    player->nextDiceAddStep = 4;
    control.ChangeGameState(PickUpDices);
    GameEventMgr::AddListener(&opensMenu, &OpensMenu::OnBuff);
    control.MainProcedureDiceResult(6, 6);
    GameEventMgr::RemoveListener(&opensMenu, &OpensMenu::OnBuff);
    GameUIMgr::Instance()->ClosePanel("UIMenu");
    control.ChangeGameState(WaitUsePropOrThrowDice);
    EXPECT_EQ(player->nextDiceAddStep, 4);
    EXPECT_EQ(player->totalMoveStep, 0);
    EXPECT_EQ(Data().seatTurnStage, SeatTurnStage::Begun) << "a resumed game passes him over";
}

TEST_F(TurnTest, ForcedMovesComeInTheirOrderOneForEachThrow) {
    const struct {
        int PlayerData::* counter;
        int nextPos;
    } cases[] = {{&PlayerData::BananaRound, 13},
                 {&PlayerData::ReturnWallRound, 8},
                 {&PlayerData::StayRound, 10},
                 {&PlayerData::WuGuiRound, 11}};
    Begin(2);
    const auto player = Player(0);
    for (auto& test : cases) (*player).*test.counter = 1;
    for (auto& test : cases) {
        player->curPos = 10;
        control.ChangeGameState(InPrison);
        control.MainProcedureDiceResult(6, 5);
        EXPECT_EQ(player->nextPos, test.nextPos);
        EXPECT_EQ((*player).*test.counter, 0);
        EXPECT_EQ(player->dice1, 6);
    }
}

// The next move is often one that a card makes without the dice.
TEST_F(TurnTest, ACrashWaitsForTheNextMoveWhateverMakesIt) {
    const struct {
        const char* name;
        int PlayerData::* counter;  // none: the throw itself, and jumps after it
        int square, rests;
    } cases[] = {{"banana skin", &PlayerData::BananaRound, 12, 1},
                 {"bounce back", &PlayerData::ReturnWallRound, 9, 1},
                 {"tortoise", &PlayerData::WuGuiRound, 11, 1},
                 {"no step", &PlayerData::StayRound, 10, 0},
                 {"super jump", &PlayerData::SuperSkipRemainRound, 15, 1}};
    for (auto& test : cases) {
        SCOPED_TRACE(test.name);
        Begin(2);
        ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
        const std::pair<std::shared_ptr<PlayerData>, int> places[] = {{Player(0), 10},
                                                                      {Player(1), test.square}};
        for (auto& [player, square] : places) {
            control.PlotMgr().MovePlayer(*player, square);
            player->nextPos = square;
        }
        Player(0)->nextMoveCollisionRestRound = 1;
        Player(0)->SuperSkipStep = 6;
        (*Player(0)).*test.counter = 1;
        if (test.counter == &PlayerData::SuperSkipRemainRound)
            control.ChangeGameState(SuperSkip);
        else
            control.MainProcedureDiceResult(6, 5);
        const auto other = Player(1);
        PlayUntil(5, [&] { return other->restRoundByEvent > 0; });
        EXPECT_EQ(other->restRoundByEvent, test.rests);
        control.ReturnToGameSelection();
    }
}

TEST_F(TurnTest, ARestingPlayerLosesHisTurnAndNoMore) {
    Begin(2);
    Player(1)->restRoundByFreeze = 1;
    EndTurn();
    EXPECT_EQ(control.GetCurrentState(), RestRound);
    EXPECT_TRUE(StepUntil(60, [&] { return Data().curPlayerIndex == 0; }, Frame));
    EXPECT_EQ(Player(1)->restRoundByFreeze, 0);
    EXPECT_EQ(Data().curRound, 2);
}

TEST_F(TurnTest, DoublesFreeFromPrison) {
    Begin(2);
    const auto player = Player(0);
    player->needStayPrisonRound = 2;
    control.ChangeGameState(EnterRound);
    ASSERT_EQ(control.GetCurrentState(), InPrison);
    control.MainProcedureDiceResult(2, 5);
    EXPECT_TRUE(StepUntil(60, [&] { return Data().curPlayerIndex == 1; }, Frame));
    EXPECT_EQ(player->needStayPrisonRound, 1);
    EndTurn();
    ASSERT_EQ(control.GetCurrentState(), InPrison);
    control.MainProcedureDiceResult(4, 4);
    EXPECT_EQ(player->needStayPrisonRound, 0);
    EXPECT_TRUE(Reaches(WaitMovePiece));
    EXPECT_EQ(player->nextPos, 8);
}

TEST_F(TurnTest, PricesRiseInTheRoundsOfTheSetting) {
    const struct {
        const char* setting;
        int round, percent;
    } cases[] = {{"3,10；6，25", 3, 10}, {"3,10；6，25", 6, 25}, {"3,10", 4, 0}, {"3,0;3,15", 3, 15},
                 {"3,15;3,30", 3, 15},   {"abc;3", 3, 0},        {"", 3, 0},     {"0,5", 0, 0}};
    for (auto& test : cases) {
        Set("roundPriceIndexUp", test.setting);
        int percent = -1;
        EXPECT_EQ(control.TryGetRoundPriceIndexUpPercent(test.round, percent), test.percent > 0)
            << test.setting;
        EXPECT_EQ(percent, test.percent) << test.setting;
    }
    Set("roundPriceIndexUp", "1,1;2,10");
    Begin(2);
    EXPECT_EQ(Data().priceIndex, 101);
    const int version = control.BotStateVersion();
    StepFor(5);  // the notice closes, and the first turn is not begun twice
    EXPECT_EQ(control.BotStateVersion(), version);
    EndTurn();
    EndTurn();
    EXPECT_EQ(Data().priceIndex, 112);
    EXPECT_TRUE(Reaches(WaitUsePropOrThrowDice));
}

TEST_F(TurnTest, WhoCannotPayLeavesAndTheOthersGoOn) {
    const struct {
        int people, broke, current, nextSeat;
        bool sameTurn;
    } cases[] = {
        {3, 0, 0, 0, false},  // the follower moves up into the seat
        {3, 2, 2, 0, false},  // the last seat: a new round
        {3, 1, 0, 0, true},   // another one: the turn goes on where it was
        {3, 0, 2, 1, true},   // the seats above him move down
        {4, 1, 0, 0, true},   // of four: every house rises
    };
    for (auto& test : cases) {
        SCOPED_TRACE(engine::Format("seat {0} goes broke in the turn of seat {1}", test.broke, test.current));
        Begin(test.people);
        while (Data().curPlayerIndex != test.current) EndTurn();
        ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
        const auto current = control.CurPlayerData();
        const int round = Data().curRound;
        control.PlotMgr().BuyPlot(Player(test.broke)->roleId, 5, false);
        const auto house = control.PlotMgr().GetPlotData(33), mined = control.PlotMgr().GetPlotData(34);
        const int whoStays = test.broke == 0 ? 1 : 0;
        control.PlotMgr().BuyPlot(Player(whoStays)->roleId, house->id, false);
        mined->bombDuckDileiOwnerRoleId = Player(test.broke)->roleId;
        control.PlotMgr().RecoverPlotLed();
        control.BeginBankruptcy(Player(test.broke));
        StepFor(2, Frame);
        EXPECT_EQ(control.PlayerMgr().PlayerCount(), test.people - 1);
        EXPECT_EQ(control.PlotMgr().GetPlotOwner(5), 0);
        EXPECT_FALSE(mined->IsHasBombDuckDiLei());
        EXPECT_EQ(house->level, test.people == 4 ? 1 : 0);
        EXPECT_EQ(LightsProbe::DifferenceFromRest(), "");
        EXPECT_EQ(Data().curPlayerIndex, test.nextSeat);
        EXPECT_EQ(Data().curRound, round + (test.broke == 2));
        EXPECT_EQ(control.CurPlayerData() == current, test.sameTurn);
        EXPECT_EQ(control.GetCurrentState(), WaitUsePropOrThrowDice);
        control.ReturnToGameSelection();
    }
}

TEST_F(TurnTest, ALateMoveDuringTheNoticeTakesNobodysTurn) {
    Begin(4);
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    const auto follower = Player(1);
    control.BeginBankruptcy(Player(0));
    control.MarkSeatPlayed();
    StepFor(2, Frame);
    EXPECT_EQ(control.CurPlayerData(), follower);
    EXPECT_EQ(Data().curRound, 1);
}

TEST_F(TurnTest, TheLastOneWinsAndTheSavedGameIsGone) {
    Begin(2);
    EXPECT_TRUE(GameSaveMgr::Instance()->LoadGameData());
    control.BeginBankruptcy(Player(1));
    EXPECT_TRUE(HasEnded());
    EXPECT_EQ(control.GetCurrentState(), None);
    control.ChangeGameState(EnterRound);
    control.NextPlayer();
    EXPECT_EQ(control.GetCurrentState(), None);
    EXPECT_FALSE(engine::Files::Exists(GameSaveMgr::GetPath()));
}

TEST_F(TurnTest, APanelOfTheLastGameLeavesTheNextOneAlone) {
    Begin(2);
    control.BeginBankruptcy(Player(1));
    control.StartNextGame();
    control.ChangeGameState(WaitMovePiece);
    control.SwitchMainProcedure(GameMainProcedure::BindPiece);
    ASSERT_TRUE(StepUntil(2, [&] { return Player(0) != nullptr; }, Frame));
    control.NextPlayer();
    EXPECT_EQ(control.GetCurrentState(), None);
    EXPECT_EQ(Data().curRound, 0);
}

TEST_F(TurnTest, AGameOfBotsAloneEndsUnlessItWasMeantSo) {
    Begin(2);
    for (auto& player : control.PlayerMgr().PlayerDatas()) player->isBot = true;
    Step();
    EXPECT_TRUE(HasEnded());
    control.NewAllBotGame();
    EXPECT_TRUE(StepUntil(5, [&] { return control.MainProcedure() == GameMainProcedure::PlayGame; }, Frame));
    StepFor(1);
    EXPECT_FALSE(HasEnded());
    EXPECT_EQ(Data().startPlayerCount, 4);
}

TEST_F(TurnTest, ReturningToTheSelectionStopsEverything) {
    Begin(2);
    GameUIMgr::Instance()->ShowPanel("UIReward");
    GameUIMgr::Instance()->ShowPanel("UIErrorTips");
    control.MainProcedureDiceResult(1, 2);
    control.ReturnToGameSelection();
    EXPECT_EQ(control.MainProcedure(), GameMainProcedure::CheckGameSave);
    EXPECT_FALSE(GameUIMgr::Instance()->IsActive("UIReward"));
    EXPECT_TRUE(GameUIMgr::Instance()->IsActive("UIErrorTips"));
    EXPECT_TRUE(GameUIMgr::Instance()->IsActive("UISelectGame"));
    const int version = control.BotStateVersion();
    StepFor(3);
    EXPECT_EQ(control.BotStateVersion(), version);
    Begin(3);
    EXPECT_EQ(control.PlayerMgr().PlayerDatas().size(), 3u);
}

// A full disk must not hold the turn.
TEST_F(TurnTest, AFailedSaveDoesNotStopTheGame) {
    Begin(2);
    engine::Files::SetMemoryFull(true);
    ExpectLog("[GameSave]");
    EndTurn();
    EXPECT_EQ(Data().curPlayerIndex, 1);
    engine::Files::SetMemoryFull(false);
}

// --- Going on with a saved game.

class ResumeTest : public TurnTest {
protected:
    // The app is started again. No board is known, so everything would be charged first: the thin panels say
    // it is.
    void Restart() {
        control.SetMainProcedure(GameMainProcedure::CheckGameSave);
        control.ReturnToGameSelection();
        ASSERT_TRUE(GameSaveMgr::Instance()->LoadGameData());
        control.LoadOldGame();
        control.LoadOldGame();
        EXPECT_TRUE(control.IsPreparingResume());
        ASSERT_TRUE(
            StepUntil(10, [&] { return control.MainProcedure() == GameMainProcedure::PlayGame; }, Frame));
        EXPECT_FALSE(control.IsPreparingResume());
    }
};

TEST_F(ResumeTest, TheTurnPassesOnBehindWhoPlayedLast) {
    Begin(2);
    EndTurn();
    Restart();
    EXPECT_EQ(Data().curPlayerIndex, 1);
    EndTurn();
    Restart();
    EXPECT_EQ(Data().curPlayerIndex, 0);
    EXPECT_EQ(Data().curRound, 2);
}

TEST_F(ResumeTest, WhoHasNotPlayedYetIsNotPassedOver) {
    Begin(3);
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    const auto player = control.CurPlayerData();
    player->BaoHuZhaoRound = 3;
    GameSaveMgr::Instance()->SaveGameData();  // as a card would
    Restart();
    EXPECT_EQ(Data().curPlayerIndex, 0);
    EXPECT_EQ(control.CurPlayerData()->BaoHuZhaoRound, 3) << "the turn's countdowns had run";

    control.BeginBankruptcy(control.CurPlayerData());
    StepFor(2, Frame);
    Restart();
    EXPECT_EQ(Data().curPlayerIndex, 0);
    EXPECT_EQ(Data().goBrokePlayers.size(), 1u);
}

// He laid it in this turn, for others.
TEST_F(ResumeTest, NobodyIsHitByHisOwnMineBecauseTheAppWasClosed) {
    Begin(2);
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    control.PlotMgr().GetPlotData(0)->isHasDilei = true;
    GameSaveMgr::Instance()->SaveGameData();  // as the card would
    for (int start = 0; start < 2; ++start) {
        Restart();
        ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
        EXPECT_EQ(Data().curPlayerIndex, 0);
        EXPECT_TRUE(control.PlotMgr().GetPlotData(0)->isHasDilei);
        ASSERT_TRUE(GameSaveMgr::TrySaveGameData());
    }
}

// The duck's mine takes his last money when his turn begins.
TEST_F(ResumeTest, NobodyIsSavedFromRuinBecauseTheAppWasClosed) {
    Begin(3);
    EndTurn();
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    Player(2)->cash = 1;
    control.PlotMgr().GetPlotData(0)->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
    EndTurn();
    EXPECT_EQ(control.PlotMgr().GetPlotData(0)->bombDuckDileiOwnerRoleId, 0) << "it has gone off";
    Restart();
    EXPECT_TRUE(StepUntil(10, [this] { return control.PlayerMgr().PlayerCount() == 2; }));
}

// A toll, a bought square, a sprint that was used up: the file knows of none until the turn has ended.
TEST_F(ResumeTest, AHalfTurnIsNeverSaved) {
    Begin(3);
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    Player(0)->nextDiceAddStep = 4;
    ASSERT_TRUE(GameSaveMgr::TrySaveGameData());
    const int cash = Player(0)->cash;
    for (int moment = 0; moment < 40; ++moment) {
        control.MainProcedureDiceResult(1, 2);
        for (int frame = 0; frame < moment && Data().curPlayerIndex == 0; ++frame) {
            Step(Frame);
            if (control.GetCurrentState() != WaitUsePropOrThrowDice) Act();
            GameSaveMgr::TrySaveGameData();  // as whatever happens in a turn does
        }
        if (Data().curPlayerIndex != 0) break;
        Restart();
        ASSERT_EQ(Data().curPlayerIndex, 0) << "after " << moment << " frames";
        ASSERT_EQ(Player(0)->nextDiceAddStep, 4) << "after " << moment << " frames";
        ASSERT_EQ(Player(0)->cash, cash) << "after " << moment << " frames";
        ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    }
    EXPECT_EQ(Data().curPlayerIndex, 1) << "the turn has an end";
    Restart();
    EXPECT_EQ(Data().curPlayerIndex, 1);
    EXPECT_EQ(Player(0)->nextDiceAddStep, 0);
    EXPECT_EQ(Player(0)->curPos, 7);

    control.MainProcedureDiceResult(1, 2);
    control.BeginBankruptcy(control.CurPlayerData());
    StepFor(2, Frame);
    Restart();
    EXPECT_EQ(Data().goBrokePlayers.size(), 1u) << "his turn has ended with him";
}

TEST_F(ResumeTest, WhatTheRoundsEndCountedDownStays) {
    Begin(2);
    EndTurn();
    control.PlotMgr().GetPlotData(5)->xieYeRound = 3;
    EndTurn();
    Restart();
    EXPECT_EQ(Data().curRound, 2);
    EXPECT_EQ(control.PlotMgr().GetPlotData(5)->xieYeRound, 2);
}

// Whatever was in the file between two saves, prices fit the round.
TEST_F(ResumeTest, NoRiseOfPricesIsLostBetweenTwoSaves) {
    Set("roundPriceIndexUp", "2,10");
    Begin(2);
    EndTurn();
    EndTurn();
    const std::string path = GameSaveMgr::GetPath();
    engine::Files::Write(path, engine::Files::Read(path + ".bak"));
    Restart();
    EXPECT_EQ(Data().priceIndex, Data().curRound == 2 ? 110 : 100);
}

// The last seat goes broke, and the app is killed while the notice stands.
TEST_F(ResumeTest, ABankruptcyLosesNoRoundsEnd) {
    Begin(4);
    while (Data().curPlayerIndex != 3) EndTurn();
    control.PlotMgr().GetPlotData(5)->xieYeRound = 3;
    ASSERT_TRUE(GameSaveMgr::TrySaveGameData());
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    control.BeginBankruptcy(Player(3));
    const auto hasLeft = [this] { return control.PlayerMgr().PlayerCount() == 3; };
    ASSERT_TRUE(StepUntil(2, hasLeft));
    Restart();
    EXPECT_EQ(Data().curPlayerIndex, 3) << "he has his turn again";

    control.BeginBankruptcy(Player(3));
    ASSERT_TRUE(StepUntil(5, [this] { return Data().curRound == 2; }));
    Restart();
    EXPECT_TRUE(hasLeft());
    EXPECT_EQ(Data().curRound, 2);
    EXPECT_EQ(control.PlotMgr().GetPlotData(5)->xieYeRound, 2);
}

TEST_F(ResumeTest, APendingTutorialStepDoesNotBlockTheDice) {
    Begin(2);
    Data().curGuideId = 1;
    GameSaveMgr::Instance()->SaveGameData();
    Restart();
    EXPECT_EQ(Data().curGuideId, 0);
    ASSERT_TRUE(Reaches(WaitUsePropOrThrowDice));
    control.MainProcedureDiceResult(1, 2);
    EXPECT_EQ(control.GetCurrentState(), DiceResult);
}

}  // namespace
}  // namespace Zantor
