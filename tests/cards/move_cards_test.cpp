// Cards that move the piece, or change how it moves.
#include "cards/CardTest.h"

namespace Zantor {
namespace {

class MoveCardsTest : public CardTest {
protected:
    void PutDown() {
        ASSERT_EQ(Now(), State::WaitMovePiece);
        control.ChangeGameState(State::PickUpPiece);
        player->MovementService().PutdownPiece();
    }
    void Throw(int dice1, int dice2) {
        ASSERT_EQ(Now(), State::WaitUsePropOrThrowDice);
        control.MainProcedureDiceResult(dice1, dice2);
        ASSERT_TRUE(StepUntil(20, [&] { return Now() == State::WaitMovePiece; }, Frame));
    }
    void NewGame(int square) {
        if (player) control.ReturnToGameSelection();
        ASSERT_NO_FATAL_FAILURE(BeginGame());
        Stand(player, square);
        Stand(players[1], 10);
        Stand(players[2], 10);
    }
};

TEST_F(MoveCardsTest, TheyLeadToTheirSquare) {
    const struct {
        CardType card;
        int from;
        bool reversed;
        std::vector<int> to;  // chance may decide
        int steps;            // 0: whatever it takes
    } cases[] = {
        {CardType::DaChe, 6, false, {7}, 1},
        {CardType::DaChe, 6, true, {5}, 1},
        {CardType::WuGui, 35, false, {0}, 1},
        {CardType::WuGui, 0, true, {35}, 1},
        {CardType::ReturnWall, 6, false, {4}, 2},
        {CardType::ReturnWall, 6, true, {8}, 2},
        {CardType::Banana, 6, false, {9}, 3},
        {CardType::TingLiu, 6, false, {6}, 0},
        {CardType::Follow, 6, false, {10}, 4},
        {CardType::Slingshot, 4, false, {23}, 17},
        {CardType::Slingshot, 9, false, {27}, 18},
        {CardType::FateCoin, 9, false, {9, 27}, 0},
        {CardType::FateCoin, 27, false, {9, 27}, 0},
        {CardType::Adventure, 6, false, {1, 2, 3, 5, 8, 10, 11, 12, 14, 15, 17, 19, 20, 21, 23, 24, 26}, 0},
    };
    for (auto& [card, from, reversed, to, steps] : cases) {
        SCOPED_TRACE(engine::Format("{0} from {1}", card, from));
        ASSERT_NO_FATAL_FAILURE(NewGame(from));
        player->FanZhuanRound = reversed ? 1 : 0;
        ASSERT_TRUE(Use(card));
        EXPECT_EQ(Now(), State::WaitMovePiece);
        EXPECT_THAT(to, testing::Contains(player->nextPos));
        if (steps > 0) EXPECT_EQ(player->curMoveStep, steps);
        for (CardType next : {CardType::Sprint, CardType::TingLiu, CardType::DaChe})
            EXPECT_FALSE(player->CardService().CheckCardCanUse(static_cast<int>(next))) << "one a turn";
        const int target = player->nextPos;
        PutDown();
        EXPECT_EQ(player->curPos, target);
        EXPECT_TRUE(PlayTurnOn()) << "hangs in " << engine::EnumName(Now());
        EXPECT_EQ(callbacks, 1);
    }
}

TEST_F(MoveCardsTest, ATortoiseCrawlsForThreeTurns) {
    ASSERT_NO_FATAL_FAILURE(NewGame(18));
    ASSERT_TRUE(Use(CardType::WuGui));
    for (int square : {19, 20, 21}) {
        EXPECT_EQ(player->nextPos, square);
        EXPECT_EQ(player->WuGuiRound, 21 - square);
        PutDown();
        ASSERT_EQ(player->curPos, square);
        for (auto& seat : players) seat->cards.clear();
        ASSERT_TRUE(PlayUntil(300, [&] {
            for (auto& seat : players) seat->cards.clear();  // what could be used would be used first
            return control.CurPlayerData() == player &&
                   (Now() == State::WaitMovePiece || Now() == State::WaitUsePropOrThrowDice) &&
                   player->curPos == player->nextPos + (Now() == State::WaitMovePiece ? -1 : 0);
        }));
    }
    EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice) << "the fourth turn is free";
}

// Also when the menu was open as his turn began.
TEST_F(MoveCardsTest, WhoCanUseACardCrawlsLater) {
    for (bool menu : {false, true}) {
        ASSERT_NO_FATAL_FAILURE(NewGame(18));
        player->WuGuiRound = 1;
        player->cards = {{7, 1}};
        if (menu) GameUIMgr::Instance()->ShowPanel("UIMenu");
        control.ChangeGameState(State::EnterRound);
        ASSERT_TRUE(StepUntil(20, [&] { return Now() != State::EnterRound; }, Frame));
        StepFor(1);  // the menu closes
        ASSERT_NO_FATAL_FAILURE(Throw(5, 6));
        EXPECT_EQ(player->nextPos, 19);
    }
}

TEST_F(MoveCardsTest, TheyChangeTheNextThrow) {
    const struct {
        CardType card;
        int dice1, dice2, to;
    } cases[] = {
        {CardType::Sprint, 1, 2, 16}, {CardType::StepDouble, 1, 2, 12}, {CardType::GuanXing, 1, 2, 9},
        {CardType::SuiXin, 1, 2, 7},  {CardType::Collision, 3, 2, 11},
    };
    for (auto& [card, dice1, dice2, to] : cases) {
        SCOPED_TRACE(engine::EnumName(card));
        ASSERT_NO_FATAL_FAILURE(NewGame(6));
        ASSERT_TRUE(Use(card));
        EXPECT_EQ(player->UsedMoveCardThisRound, card != CardType::Collision);
        ASSERT_NO_FATAL_FAILURE(Throw(dice1, dice2));
        EXPECT_EQ(player->nextPos, to);
        PutDown();
        EXPECT_EQ(players[1]->restRoundByEvent, card == CardType::Collision ? 1 : 0);
        EXPECT_TRUE(PlayTurnOn());
    }
}

TEST_F(MoveCardsTest, DirectionsTurn) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    ASSERT_TRUE(Use(CardType::FanZhuan));
    EXPECT_EQ(player->FanZhuanRound, 1) << "the first choice is oneself";
    ASSERT_TRUE(Use(CardType::FanZhuan));
    EXPECT_EQ(player->FanZhuanRound, 0) << "and back";

    players[2]->FanZhuanRound = 1;
    ASSERT_TRUE(Use(CardType::Tornado));
    EXPECT_EQ(player->FanZhuanRound, 1);
    EXPECT_EQ(players[1]->FanZhuanRound, 2) << "it outlasts the start of his turn";
    EXPECT_EQ(players[2]->FanZhuanRound, 0);
    ASSERT_NO_FATAL_FAILURE(Throw(1, 2));
    EXPECT_EQ(player->nextPos, 3);
}

// Who always lands on the same square wants to know why.
TEST_F(MoveCardsTest, AnAdventureIsExplainedInTheLog) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    for (auto& plot : control.PlotMgr().PlotDatas()) plot->owner = 2;
    for (int square : {6, 7, 12, 26, 30}) Plot(square)->owner = 0;
    ASSERT_TRUE(Use(CardType::Adventure));
    const std::string applied =
        engine::Format("selected={0}; actualTarget={0}; targetOwnerNow=0; moveSteps={1}", player->nextPos,
                       player->nextPos == 26 ? 16 : 6);
    for (const std::string part :
         {"playerUse=1; ", "candidateCount=2; randomIndex=", "boardCount=36; eligibleCount=4; ",
          "normalCount=3; specialFallback=False; earlyRestriction=True; outside27to35Count=2; ",
          "reason=current_position | slot=7,id=7,", "reason=normal_city_priority | slot=8,id=8,",
          "reason=early_round_area", "berlinEntries=1; berlinProbability=1/2; result=selected",
          applied.c_str()})
        EXPECT_TRUE(HasLogged(part)) << part;
}

// --- A use that can't be.

TEST_F(MoveCardsTest, ARefusedCardComesBack) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    const struct {
        int card;
        const char* reason;
        std::function<void()> make, undo;
    } cases[] = {
        {45, "a move is under way", [&] { player->UsedMoveCardThisRound = true; },
         [&] { player->UsedMoveCardThisRound = false; }},
        {44, "a forced move", [&] { player->ForceMoveCardBlockedThisRound = true; },
         [&] { player->ForceMoveCardBlockedThisRound = false; }},
        {21, "the devil", [&] { player->cards.push_back({39, 1}); },
         [&] { std::erase_if(player->cards, [](auto& held) { return held.id == 39; }); }},
    };
    for (auto& [card, reason, make, undo] : cases) {
        SCOPED_TRACE(reason);
        player->acquiredCardIds = {card};  // some come only once
        player->cards.push_back({card, 1});
        GameSaveMgr::Instance()->BeginHalfTurn();
        ASSERT_TRUE(player->FinanceService().ConsumeCardForUse(card, 1));
        control.ChangeGameState(State::UseCardDone);
        make();
        callbacks = 0;
        CardUseRules::TakeEffect(card, [&] { ++callbacks; });
        EXPECT_EQ(callbacks, 1);
        EXPECT_EQ(Count(card), 1);
        EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice);
        EXPECT_FALSE(GameSaveMgr::Instance()->IsHalfTurn());
        undo();
    }
}

// The prompt is a panel that stays open; thin ones close at once.
TEST_F(MoveCardsTest, AChargePromptHoldsTheTurn) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    for (int card : {7, 1001}) {
        SCOPED_TRACE(card);
        player->cards = {{card, 1}};
        ASSERT_TRUE(CardUseRules::TakeFromHand(card));
        GameUIMgr::Instance()->ShowPanel("UIPieceChargeTips");
        ASSERT_TRUE(control.IsChargingInputBlocked());
        callbacks = 0;
        CardUseRules::TakeEffect(card, [&] { ++callbacks; });
        EXPECT_EQ(callbacks, 1);
        EXPECT_EQ(Count(card), 1);
        EXPECT_EQ(Now(), State::UseCardDone);
        EXPECT_TRUE(StepUntil(2, [&] { return Now() == State::WaitUsePropOrThrowDice; }, Frame));
    }
}

TEST_F(MoveCardsTest, WhoLosesHisTurnInTheMenuKeepsHisCard) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    player->cards = {{7, 1}};
    ASSERT_TRUE(CardUseRules::TakeFromHand(7));
    GameUIMgr::Instance()->ShowPanel("UIMenu");
    callbacks = 0;
    CardUseRules::TakeEffect(7, [&] { ++callbacks; });
    Data().curPlayerIndex = 1;
    StepFor(1);
    EXPECT_EQ(callbacks, 1);
    EXPECT_EQ(Count(7), 1);
    EXPECT_FALSE(player->CardService().HasPendingUseCardDoneCallback());
}

// The app is gone while the piece is on its way: the player has his turn and his card again.
TEST_F(MoveCardsTest, ARestartTakesTheWholeTurnBack) {
    for (CardType card : {CardType::DaChe, CardType::WuGui, CardType::TingLiu, CardType::Slingshot}) {
        SCOPED_TRACE(engine::EnumName(card));
        ASSERT_NO_FATAL_FAILURE(NewGame(6));
        player->cards = {{static_cast<int>(card), 1}};
        GameSaveMgr::Instance()->SaveGameData();
        ASSERT_TRUE(Use(card));
        control.ReturnToGameSelection();
        control.LoadOldGame();
        ASSERT_TRUE(StepUntil(20, [&] { return Now() == State::WaitUsePropOrThrowDice; }, Frame));
        player = control.CurPlayerData();
        EXPECT_EQ(player->index, 0);
        EXPECT_EQ(player->curPos, 6);
        EXPECT_EQ(Count(static_cast<int>(card)), 1);
        EXPECT_FALSE(player->IsMoveCardBlocked());
    }
}

}  // namespace
}  // namespace Zantor
