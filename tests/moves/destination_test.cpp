#include "MoveTest.h"

namespace Zantor {
namespace {

using Service = PlayerMovementService;

class DestinationTest : public MoveTest {
protected:
    Player player = Seat({Frog, Duck}).front();
    Player other = save->playerDatas.back();
    Service& moves = player->MovementService();
};

TEST_F(DestinationTest, SevenWaysToSetOne) {
    auto steps = [](int count) {
        return [count](Service& s) { s.SetNextPos(count, 0, false, false, true, true, false); };
    };
    auto ahead = [](int square) { return [square](Service& s) { s.SetNextPosByCurrentDirection(square); }; };
    auto signedStep = [](int step) {
        return [step](Service& s) { s.SetNextPosByCurrentDirectionStep(step); };
    };
    auto shortest = [](int square) { return [square](Service& s) { s.SetNextPosByShortestPath(square); }; };
    const struct {
        const char* name;
        int from;
        bool reversed;
        std::function<void(Service&)> set;
        int to, steps;
        bool counterClockwise, start, cardShop;
    } cases[] = {
        {"over the start", 30, false, steps(7), 1, 7, false, true, false},
        {"reversed", 30, true, steps(7), 23, 7, true, false, false},
        {"onto the start", 35, false, steps(1), 0, 1, false, true, false},
        {"reversed onto the start", 2, true, steps(2), 0, 2, true, true, false},
        {"reversed over the start", 2, true, steps(3), 35, 3, true, false, false},
        {"onto the card shop", 10, false, steps(8), 18, 8, false, false, false},
        {"past the card shop", 10, false, steps(9), 19, 9, false, false, true},
        {"from the card shop", 18, false, steps(12), 30, 12, false, false, false},
        {"a whole lap", 0, false, ahead(36), 0, 36, false, true, true},
        {"to the same square", 7, false, ahead(7), 7, 0, false, false, false},
        {"ahead while reversed", 5, true, ahead(3), 3, 2, true, false, false},
        {"two back", 10, false, signedStep(-2), 8, 2, true, false, false},
        {"two back while reversed", 10, true, signedStep(-2), 12, 2, false, false, false},
        {"the tie from the card shop", 18, false, shortest(0), 0, 18, false, true, false},
        {"the tie from the start", 0, false, shortest(18), 18, 18, false, false, false},
        {"back onto the start", 10, false, shortest(0), 0, 10, true, true, false},
        {"back over the start", 5, false, shortest(35), 35, 6, true, false, false},
        {"a card back over the start", 5, false, [](Service& s) { s.SetCardDestinationByShortestPath(35); },
         35, 6, true, false, false},
        {"an adventure back over the start", 5, false, [](Service& s) { s.SetAdventureDestination(35); }, 35,
         6, true, true, false},
        {"back by a number", 1, false, [](Service& s) { s.SetReturnPos(3); }, 34, 0, true, false, false},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Place(player, c.from);
        player->FanZhuanRound = c.reversed;
        player->IsPassedStart = player->IsPassedCardShop = false;
        player->curMoveStep = 0;
        c.set(moves);
        EXPECT_EQ(player->nextPos, c.to);
        EXPECT_EQ(player->curMoveStep, c.steps);
        EXPECT_EQ(moves.ledFanZhuan, c.counterClockwise);
        EXPECT_EQ(player->IsPassedStart, c.start);
        EXPECT_EQ(player->IsPassedCardShop, c.cardShop);
        EXPECT_EQ(player->curPos, c.from);
    }
}

// The setters differ in what else they touch.
TEST_F(DestinationTest, WhatEachTouches) {
    const struct {
        const char* name;
        std::function<void(Service&)> set;  // from 10 to 14
        bool undone, clearsTraps, stopsAtPets, misfortune, collision;
        int totalMoveStep;
    } cases[] = {
        {"SetNextPos", [](Service& s) { s.SetNextPos(1, 3, true, true, true, true, false); }, true, true,
         true, true, true, 2},
        {"SetNextPosByCurrentDirection", [](Service& s) { s.SetNextPosByCurrentDirection(14); }, false, false,
         true, false, false, 0},
        {"SetNextPosByCurrentDirectionStep", [](Service& s) { s.SetNextPosByCurrentDirectionStep(4); }, true,
         true, true, true, false, 0},
        {"SetNextPosByShortestPath", [](Service& s) { s.SetNextPosByShortestPath(14); }, true, true, false,
         true, false, 0},
        {"SetCardDestinationByShortestPath", [](Service& s) { s.SetCardDestinationByShortestPath(14); }, true,
         true, false, true, true, 0},
        {"SetAdventureDestination", [](Service& s) { s.SetAdventureDestination(14); }, true, true, false,
         true, true, 0},
        {"SetReturnPos", [](Service& s) { s.SetReturnPos(32); }, false, false, false, false, false, 0},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        PlayerServiceManager::Instance().Initialize(save->playerDatas);
        Service& fresh = player->MovementService();
        BeginTurn(player);
        Place(player, 10);
        Place(other, 12);
        other->hasPetBarrier = true;
        other->petBarrierPos = 12;
        other->restRoundByEvent = 0;
        other->misfortuneRemainRound = 0;
        player->activeLuZhang = false;
        player->activeBanDao = true;
        player->totalMoveStep = 0;
        player->misfortuneRemainRound = 3;
        player->nextMoveCollisionRestRound = 2;
        player->cash = 1000;
        const std::size_t lines = Logged().size();
        c.set(fresh);
        EXPECT_EQ(player->nextPos, c.stopsAtPets ? 12 : 14);
        EXPECT_EQ(player->activeLuZhang, c.stopsAtPets);
        EXPECT_EQ(player->activeBanDao, !c.clearsTraps);
        EXPECT_EQ(player->totalMoveStep, c.totalMoveStep);
        EXPECT_EQ(std::any_of(Logged().begin() + static_cast<std::ptrdiff_t>(lines), Logged().end(),
                              [](auto& line) { return line.text.starts_with("霉运附身准备转移"); }),
                  c.misfortune);

        PutDown(player);
        EXPECT_EQ(other->restRoundByEvent, c.collision ? 2 : 0);
        player->cash = 500;
        fresh.RevertNextPos();
        EXPECT_EQ(player->cash, c.undone ? 1000 : 500);
    }
}

// A trap on the way, the sprint that the dice spent and the marks of the move all come back, also when the
// trap cut the move short.
TEST_F(DestinationTest, AnUndoGivesEverythingBack) {
    Place(player, 10);
    player->cash = 700;
    player->nextDiceAddStep = 3;
    player->isExtraRound = true;
    player->totalMoveStep = 40;
    Plot(12)->isHasLuZhang = true;
    Roll(player, 4, 5);
    EXPECT_EQ(player->nextPos, 12);
    EXPECT_EQ(player->totalMoveStep, 42);
    EXPECT_EQ(player->nextDiceAddStep, 0);
    EXPECT_FALSE(player->isExtraRound || Plot(12)->isHasLuZhang);
    EXPECT_TRUE(player->activeLuZhang);

    player->cash = 100;
    Heard<UpdateCashEvent> cash;
    for (int undo = 0; undo < 2; ++undo) {
        moves.RevertNextPos();
        EXPECT_EQ(player->cash, 700);
        EXPECT_EQ(player->nextDiceAddStep, 3);
        EXPECT_EQ(player->totalMoveStep, 40);
        EXPECT_TRUE(player->isExtraRound);
        EXPECT_FALSE(player->activeLuZhang);
        EXPECT_EQ(Plot(12)->isHasLuZhang, undo == 0);  // put back only once
        Plot(12)->isHasLuZhang = false;
    }
    EXPECT_EQ(cash.Count(), 2u);
}

TEST_F(DestinationTest, NothingIsUndoneBeforeThereWasADestination) {
    player->cash = 700;
    moves.RevertNextPos();
    EXPECT_EQ(player->cash, 700);
}

TEST_F(DestinationTest, ASprintAddsItsStepsOnce) {
    player = save->playerDatas[1];
    player->nextDiceAddStep = 3;
    Roll(player, 6, 6);
    EXPECT_EQ(player->curMoveStep, 15);
    Roll(player, 6, 6);
    EXPECT_EQ(player->curMoveStep, 12);
}

}  // namespace
}  // namespace Zantor
