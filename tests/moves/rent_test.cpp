#include "MoveTest.h"
#include "ui/panels/property/UIBuyPlotParam.h"
#include "ui/panels/property/UIReardParam.h"
#include "ui/panels/property/UISpecialExpenseParam.h"
#include "ui/panels/property/UITipsParam.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class RentTest : public MoveTest {
protected:
    RentTest() {
        for (auto& one : all) one->cash = 5000;
    }
    int Rent(int square) { return plots.GetCityPlotPassExpense(square, true); }
    // Goes there without anything on the way.
    void Arrive(int square) {
        Place(player, square);
        BeginTurn(player);
        player->ForceCurrentPlotSettlement = true;
        player->MovementService().SetNextPos(0, 0, false, false, true, true, false);
        player->MovementService().PutdownPiece();
    }
    void Finish() {
        EXPECT_TRUE(StepUntil(3, [&] { return control.IsOver(); }));
    }

    std::vector<Player> all = Seat({Octopus, Duck, Rabbit});
    Player player = all[0], owner = all[1], third = all[2];
};

TEST_F(RentTest, WhoeverStopsPaysForTheOwnersWholeStreet) {
    Give(owner, {1, 3}, 1);
    Arrive(3);
    auto toll = Shown<PassExpenseData>("UIPassExpense");
    ASSERT_TRUE(toll);
    EXPECT_THAT(toll->Count, ElementsAre(Rent(1), Rent(3)));
    EXPECT_EQ(control.states.back(), PlayGameProcedure::PayTheToll);
    Finish();
    EXPECT_EQ(player->cash, 5000 - Rent(1) - Rent(3));
    EXPECT_EQ(owner->cash, 5000 + Rent(1) + Rent(3));

    Arrive(2);  // nobody's: he buys it
    Finish();
    EXPECT_EQ(Plot(2)->owner, player->roleId);
    EXPECT_FALSE(control.Has(PlayGameProcedure::PayTheToll));
}

TEST_F(RentTest, MoreThanThreeRentsAreShownAsThree) {
    const PlayerMovementService::Plots five{Plot(1), Plot(2), Plot(3), Plot(5), Plot(6)};
    EXPECT_THAT(PlayerMovementService::BuildPassExpenseCounts(five, false),
                ElementsAre(Rent(1), Rent(2), Rent(3) + Rent(5) + Rent(6)));
    EXPECT_THAT(PlayerMovementService::BuildPassExpenseCounts(five, true),
                ElementsAre(Rent(1) + Rent(2) + Rent(3) + Rent(5) + Rent(6)));
}

// The owner's card first, then the payer's misfortune; each rounds up.
TEST_F(RentTest, AddOnsInTheirOrder) {
    const struct {
        int rent, increase, misfortune;  // misfortune: -1 for none, 0 counts as 30
        int paid;
    } cases[] = {
        {100, 0, -1, 100}, {100, 50, 30, 195}, {300, 50, -1, 450},
        {10, 33, -1, 14},  {101, 0, 0, 132},   {0, 50, 30, 0},
    };
    state.priceIndex = 100;
    Give(owner, {1});
    for (auto& c : cases) {
        SCOPED_TRACE(c.paid);
        Row(&ConfigMgr::mPlotItemList, 1).passExpens = c.rent;
        player->cash = owner->cash = 5000;
        owner->nextRentIncreasePercent = c.increase;
        owner->roleSkillNextRentAllPlayers = true;
        player->misfortuneRemainRound = c.misfortune >= 0;
        player->misfortuneTollIncreasePercent = std::max(0, c.misfortune);
        Arrive(1);
        Finish();
        EXPECT_EQ(player->cash, 5000 - c.paid);
        EXPECT_EQ(owner->cash, 5000 + c.paid);
        EXPECT_EQ(third->cash, 5000);
        EXPECT_EQ(owner->nextRentIncreasePercent, 0);
        EXPECT_FALSE(owner->roleSkillNextRentAllPlayers);
    }
}

TEST_F(RentTest, WhatSparesThePayer) {
    const struct {
        const char* name;
        std::function<void()> arrange;
        const char* panel;
    } cases[] = {
        {"free pass", [&] { player->FreePassRound = 1; }, "UIUseCardAnim2"},
        {"in prison", [&] { owner->needStayPrisonRound = 1; }, "UIGoodTips"},
        {"resting", [&] { owner->restRoundByEvent = 1; }, "UIGoodTips"},
        {"sealed", [&] { owner->chaFengRound = 1; }, "UIUseCardAnim2"},
        {"rent stopped", [&] { owner->ownPlotStopRentRound = 1; }, "UIUseCardAnim2"},
        {"closed", [&] { Plot(3)->xieYeRound = 1; }, "UIUseCardAnim2"},
        {"closed, its owner not in the game", [&] { Plot(3)->xieYeRound = 1, Plot(3)->owner = Frog; },
         "UIUseCardAnim2"},
    };
    Give(owner, {3});
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Place(player, 3);
        BeginTurn(player);
        owner->needStayPrisonRound = owner->restRoundByEvent = owner->chaFengRound = 0;
        owner->ownPlotStopRentRound = Plot(3)->xieYeRound = 0;
        owner->nextRentIncreasePercent = 50;
        c.arrange();
        player->MovementService().ReachDestination(Plot(3));
        EXPECT_TRUE(GameUIMgr::Instance()->IsActive(c.panel));
        Finish();
        EXPECT_EQ(control.ended, 1);
        EXPECT_FALSE(control.Has(PlayGameProcedure::PayTheToll));
        EXPECT_EQ(player->cash, 5000);
        EXPECT_EQ(owner->nextRentIncreasePercent, 50);
        StepFor(0.1);
    }
}

TEST_F(RentTest, WhoCantPayGoesBrokeAndEndsNoTurn) {
    Give(owner, {1});
    Row(&ConfigMgr::mPlotItemList, 1).passExpens = 400;
    const struct {
        int cash, invest, paid, investLeft;
    } cases[] = {{300, 200, 400, 100}, {100, 50, 150, 0}, {0, 0, 0, 0}};
    for (auto& c : cases) {
        player->cash = c.cash;
        player->invest = c.invest;
        owner->cash = 0;
        Arrive(1);
        Finish();
        StepFor(0.1);
        EXPECT_EQ(owner->cash, c.paid);
        EXPECT_EQ(player->cash, 0);
        EXPECT_EQ(player->invest, c.investLeft);
        EXPECT_EQ(control.ended, c.paid == 400);
        EXPECT_EQ(control.bankrupt.size(), c.paid < 400);
    }
}

TEST_F(RentTest, ATopLevelSquareGivesACard) {
    Give(player, {3}, 4);
    player->cards.clear();
    Arrive(3);
    Finish();
    EXPECT_EQ(player->FinanceService().GetCardCount(), 1);
    player->cards = {{1, 50}};
    Arrive(3);
    auto reward = Shown<UIReardParam>("UIReward");
    ASSERT_TRUE(reward);
    EXPECT_TRUE(reward->rewardDatas.front().cardFull);
    Finish();
    EXPECT_EQ(player->FinanceService().GetCardCount(), 50);
}

using SpecialStreetTest = RentTest;

// The square first, then every owner on the street who can collect; a resting one is shown, but gets nothing.
TEST_F(SpecialStreetTest, EveryOwnerIsPaid) {
    Give(owner, {25, 7});
    Give(third, {34});
    third->restRoundByEvent = 2;
    owner->nextRentIncreasePercent = 50;
    Arrive(16);
    EXPECT_TRUE(Shown<UIBuyPlotParam>("UIBuySpecialPlot"));
    EXPECT_TRUE(StepUntil(2, [&] { return GameUIMgr::Instance()->IsActive("UISpecialExpense"); }));
    auto toll = Shown<UISpecialExpenseParam>("UISpecialExpense");
    ASSERT_TRUE(toll);
    EXPECT_THAT(toll->SpecialPlots, ElementsAre(Plot(16), Plot(25), Plot(34), Plot(7)));
    ASSERT_EQ(toll->Receivers.size(), 1u);
    EXPECT_THAT(toll->Receivers[0].Plots, ElementsAre(Plot(25), Plot(7)));
    const int paid = (Rent(25) + Rent(7)) * 3 / 2;
    EXPECT_EQ(toll->Receivers[0].Count, paid);
    EXPECT_TRUE(toll->ArrivalInteractionCompleted);
    EXPECT_FALSE(toll->FreePassActive);
    Finish();
    EXPECT_EQ(owner->cash, 5000 + paid);
    EXPECT_EQ(third->cash, 5000);
    EXPECT_EQ(player->cash, 5000 - paid - plots.GetBuyPrice(16));
}

TEST_F(SpecialStreetTest, WhenItIsShown) {
    const struct {
        const char* name;
        std::function<void()> arrange;
        bool panel, freePassNotice;
    } cases[] = {
        {"owed", [] {}, true, false},
        {"owed, with a free pass", [&] { player->FreePassRound = 1; }, false, true},
        {"resting", [&] { owner->restRoundByEvent = 1; }, true, false},
        {"resting, with a free pass", [&] { owner->restRoundByEvent = player->FreePassRound = 1; }, true,
         false},
        {"in prison", [&] { owner->needStayPrisonRound = 1; }, false, false},
        {"sealed", [&] { owner->chaFengRound = 1; }, false, false},
        {"closed", [&] { Plot(7)->xieYeRound = 1; }, false, false},
    };
    Give(owner, {7});
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Place(player, 7);
        BeginTurn(player);
        owner->needStayPrisonRound = owner->restRoundByEvent = owner->chaFengRound = Plot(7)->xieYeRound = 0;
        c.arrange();
        player->MovementService().ReachDestination(Plot(7));
        const auto toll = Shown<UISpecialExpenseParam>("UISpecialExpense");
        EXPECT_EQ(toll != nullptr, c.panel);
        if (toll) EXPECT_FALSE(toll->FreePassActive || toll->ArrivalInteractionCompleted);
        EXPECT_EQ(GameUIMgr::Instance()->IsActive("UIUseCardAnim2"), c.freePassNotice);
        Finish();
        EXPECT_EQ(control.ended, 1);
        StepFor(0.1);
    }
}

TEST_F(RentTest, TheSameRentFromEverybody) {
    player->cash = 200;
    player->invest = 100;
    third->cash = 1000;
    owner->MovementService().CollectRoleSkillExtraRent(owner, 500);
    EXPECT_EQ(owner->cash, 5800);
    EXPECT_EQ(player->cash + player->invest, 0);
    EXPECT_EQ(third->cash, 500);
}

}  // namespace
}  // namespace Zantor
