#include <numeric>

#include "bots/BoardTest.h"
#include "engine/core/Lists.h"

namespace Zantor {
namespace {

using testing::FloatEq;
using testing::FloatNear;

class BotModelTest : public BoardTest {
protected:
    BotModelTest() {
        Begin({2, 1, 4});
        other = save->playerDatas[1];
    }

    static float At(const BotModel::PerSquare& squares, int square) {
        return squares[static_cast<std::size_t>(square)];
    }

    Player other;
};

TEST_F(BotModelTest, WaysLeadRoundTheBoardInBothDirections) {
    EXPECT_EQ(BotModel::ForwardDistance(5, 5, true), 0);
    EXPECT_EQ(BotModel::ForwardDistance(30, 2, true), 8);
    EXPECT_EQ(BotModel::ForwardDistance(30, 2, false), 28);
    EXPECT_EQ(BotModel::StepFrom(1, 3, false), 34);
    // Saved games may hold any position.
    EXPECT_EQ(BotModel::StepFrom(std::numeric_limits<int>::max(), std::numeric_limits<int>::max(), true), 2);
    EXPECT_EQ(BotModel::Norm(std::numeric_limits<int>::min()), 16);

    EXPECT_TRUE(BotModel::PassesStart(30, 6, true));
    EXPECT_TRUE(BotModel::PassesStart(-6, 6, true));
    EXPECT_FALSE(BotModel::PassesStart(30, 5, true));
    EXPECT_FALSE(BotModel::PassesStart(3, 6, false));
}

TEST_F(BotModelTest, ABarrierEndsEveryLongerWalk) {
    bot->curPos = 34;
    for (bool PlotData::* barrier :
         {&PlotData::isHasLuZhang, &PlotData::isHasBanDao, &PlotData::isHasZhaYaoBao}) {
        Plot(1).*barrier = true;
        const BotModel::Way way = BotModel::WayFrom(bot, 34, true);
        EXPECT_EQ(way.Walk(2), 2);
        EXPECT_FALSE(way.Stops(2));
        EXPECT_EQ(way.Walk(5), 3);
        EXPECT_TRUE(way.Stops(3));
        EXPECT_EQ(BotModel::WayFrom(bot, 34, true, 1).Walk(5), 5) << "as if it were swept";
        Plot(1).*barrier = false;
    }
    other->hasPetBarrier = true;
    other->petBarrierPos = 1;
    EXPECT_EQ(BotModel::WayFrom(bot, 34, true).Walk(5), 3);
    EXPECT_EQ(BotModel::WayFrom(other, 34, true).Walk(5), 5) << "one's own pet lets one pass";
    EXPECT_EQ(BotModel::WayFrom(bot, 34, true).Walk(100), 3);
    EXPECT_EQ(BotModel::WayFrom(other, 34, true).Walk(100), 100);
}

TEST_F(BotModelTest, TheDiceStopAtARoadblock) {
    const auto& free = BotModel::LandingDistribution(bot);
    EXPECT_THAT(At(free, 7), FloatNear(6 / 36.0f, 1e-5f));
    EXPECT_THAT(At(free, 12), FloatNear(1 / 36.0f, 1e-5f));
    Plot(4).isHasLuZhang = true;
    EXPECT_THAT(At(BotModel::LandingDistribution(bot), 7), FloatNear(6 / 36.0f, 1e-5f))
        << "known for this frame";
    BotModel::Invalidate();
    EXPECT_THAT(At(BotModel::LandingDistribution(bot), 4), FloatNear(33 / 36.0f, 1e-5f));
    EXPECT_EQ(At(BotModel::LandingDistribution(bot), 7), 0);
}

TEST_F(BotModelTest, OnlyTheLastFreeSquareCompletesAStreet) {
    const auto completes = [&](int square) {
        return BotModel::CompletesStreet(BotModel::Current(), square, bot->roleId);
    };
    Own(bot, {1, 2, 7, 16, 25});
    EXPECT_TRUE(completes(3));
    EXPECT_FALSE(completes(5));
    EXPECT_FALSE(completes(34)) << "the special street is never complete";
    Own(other, {2});
    EXPECT_FALSE(completes(3));

    Own(bot, {2}, 4);
    BotModel::Board board = BotModel::Current();
    BotModel::Take(board, 3, bot->roleId);
    EXPECT_EQ((std::vector(board.level.begin() + 1, board.level.begin() + 4)), (std::vector{1, 4, 1}));
}

// --- Money

TEST_F(BotModelTest, RentIsPaidForTheOwnersWholeStreet) {
    const auto toPay = [&](int square, int receiver = 0) {
        return BotModel::RentToPay(bot, BotModel::Current(), square, receiver);
    };
    const auto rent = [&](int square) { return plots.GetCityPlotPassExpense(square); };
    const Player rabbit = save->playerDatas[2];
    Own(other, {1, 3, 7}, 2);
    Own(rabbit, {2, 16, 25}, 1);
    EXPECT_EQ(toPay(1), rent(1) + rent(3));
    EXPECT_EQ(toPay(1, rabbit->roleId), 0);
    EXPECT_EQ(toPay(4), 0) << "the event is no square of its street";
    // The special one pays everybody, whoever owns the square.
    EXPECT_EQ(toPay(34), rent(7) + rent(16) + rent(25));
    EXPECT_EQ(toPay(34, rabbit->roleId), rent(16) + rent(25));
    Plot(16).xieYeRound = 1;
    EXPECT_EQ(toPay(34, rabbit->roleId), rent(25));

    const int full = toPay(1);
    bot->misfortuneRemainRound = 1;
    EXPECT_EQ(toPay(1), full * 130 / 100);
    bot->misfortuneTollIncreasePercent = 50;
    EXPECT_EQ(toPay(1), full * 150 / 100);
    for (int PlayerData::* counter : {&PlayerData::chaFengRound, &PlayerData::ownPlotStopRentRound,
                                      &PlayerData::needStayPrisonRound, &PlayerData::restRoundByFreeze}) {
        (*other).*counter = 1;
        EXPECT_EQ(toPay(1), 0);
        (*other).*counter = 0;
    }
    bot->FreePassRound = 1;
    EXPECT_EQ(toPay(1), 0);
}

TEST_F(BotModelTest, MoneyCountsMoreWhereItIsNeeded) {
    Row(&ConfigMgr::mPlotItemList, 1).passExpens = 500;
    bot->cash = 0;
    Own(other, {1});
    ASSERT_EQ(BotModel::SafetyLine(bot), 500);
    EXPECT_THAT(BotModel::GainValue(bot, 300, 300.0f), FloatEq(280));
    EXPECT_THAT(BotModel::GainValue(bot, 300, 2000.0f), FloatEq(161.25f));
    EXPECT_THAT(BotModel::LossValue(bot, 300, 600.0f), FloatEq(400));
    EXPECT_EQ(BotModel::GainValue(bot, -5), 0);

    EXPECT_TRUE(BotModel::CanAfford(bot, 300, 1, 800.0f));
    EXPECT_FALSE(BotModel::CanAfford(bot, 301, 1, 800.0f));
    EXPECT_TRUE(BotModel::CanAfford(bot, 301, 0.5f, 800.0f));
    EXPECT_FALSE(BotModel::CanAfford(bot, -1, 1, 800.0f));
}

TEST_F(BotModelTest, TheSafetyLineCoversMostRentsAndPartOfTheCash) {
    bot->cash = 1000;
    EXPECT_EQ(BotModel::SafetyLine(bot), 150);
    EXPECT_EQ(BotModel::SafetyLine(other), 300);
    other->cash = 50000;
    for (const auto& [square, rent] : {std::pair{1, 200}, {5, 50}, {10, 600}, {14, 80}})
        Row(&ConfigMgr::mPlotItemList, square).passExpens = rent;
    Own(other, {1, 5, 10, 14});
    EXPECT_EQ(BotModel::SafetyLine(bot), 200 + 150) << "the third of the four";
    EXPECT_EQ(BotModel::SafetyLine(other), 400);
}

// --- Landing

TEST_F(BotModelTest, MoveCardsThatAreKeptReachTheNextSquare) {
    const auto chance = [&](int target) { return BotModel::NextTurnHitChance(bot, 10, target, true); };
    EXPECT_THAT(chance(12), FloatEq(1 / 36.0f));
    EXPECT_EQ(chance(11), 0);
    struct {
        CardType card;
        int target;
        float chance, without;  // in 36ths
    } cases[] = {
        {CardType::DaChe, 13, 36, 2},      {CardType::WuGui, 11, 36, 0},
        {CardType::Banana, 13, 36, 2},     {CardType::GuanXing, 14, 1 + 2 + 3, 3},  // by 2, 3 or 4
        {CardType::SuiXin, 12, 11 + 1, 1},  // a 2 on one of the dice, or two 1
        {CardType::StepDouble, 28, 4, 0},  {CardType::Sprint, 24, 6, 0},
    };
    for (const auto& c : cases) {
        Hold(bot, {c.card});
        EXPECT_THAT(chance(c.target), FloatEq(c.chance / 36)) << static_cast<int>(c.card);
        const BotModel::Planning spent(static_cast<int>(c.card));
        EXPECT_THAT(chance(c.target), FloatEq(c.without / 36)) << static_cast<int>(c.card);
    }
}

TEST_F(BotModelTest, WhatCannotBePaidIsShunned) {
    Own(other, {28, 29, 30}, 4);
    bot->curPos = 20;
    const int rent = BotModel::RentToPay(bot, BotModel::Current(), 29);
    bot->cash = rent - 501;
    const float poor = BotModel::Immediate(bot, BotModel::Land(20, 9, true));
    EXPECT_LT(poor, -15000);
    state.publicTreasureSquares = {29};
    EXPECT_LT(BotModel::Immediate(bot, BotModel::Land(20, 9, true)), -15000) << "500 more don't help";
    bot->cash = rent - 500;
    BotModel::Invalidate();
    EXPECT_GT(BotModel::Immediate(bot, BotModel::Land(20, 9, true)), -5000) << "but now they do";
}

TEST_F(BotModelTest, TheFrogsPassiveImprovesEveryThrowOfItsOwn) {
    other->curPos = 0;
    Own(other, {1, 2});  // the third one is worth a lot
    other->nextPassiveMustTrigger = true;
    const float shifting = BotModel::DiceExpectation(other, {});
    other->nextPassiveMustTrigger = false;
    other->rolePassiveFailTimes = 0;
    EXPECT_GT(shifting, BotModel::DiceExpectation(other, {}) + 50);
}

// More ways to choose from never make a throw worse.
TEST_F(BotModelTest, ChoosingIsWorthSomething) {
    Own(bot, {5, 6});
    Own(other, {10, 11, 12}, 2);
    const auto dice = [&](BotModel::DiceMode mode) {
        return BotModel::DiceExpectation(bot, {.route = true, .mode = mode});
    };
    const float plain = dice(BotModel::DiceMode::Normal);
    EXPECT_GT(dice(BotModel::DiceMode::Inertia), plain);
    EXPECT_GT(dice(BotModel::DiceMode::Choose), plain);
    bot->ChooseDistinationRound = bot->DoubleStepRound = 1;
    EXPECT_EQ(BotModel::DiceExpectation(bot, {.route = true}), dice(BotModel::DiceMode::Choose));
    bot->GuanXingRound = 1;
    EXPECT_EQ(BotModel::DiceExpectation(bot, {.route = true}), dice(BotModel::DiceMode::Inertia));
}

// --- Streets

TEST_F(BotModelTest, AStreetIsWorthWhatItsVisitorsPay) {
    other->curPos = 0;
    save->playerDatas[2]->curPos = 30;
    save->playerDatas[2]->restRoundByFreeze = 2;
    const auto& traffic = BotModel::Traffic(bot);
    EXPECT_THAT(std::accumulate(traffic.begin(), traffic.end(), 0.0f), FloatNear(1 + 6, 1e-4f))
        << "one who moves, and three squares more for each of the two";
    EXPECT_THAT(At(traffic, 20), FloatEq(6 / 36.0f));

    Own(bot, {5, 6, 8});
    const auto gain = [&](int square) { return BotModel::UpgradeGain(bot, BotModel::Current(), square); };
    EXPECT_GT(gain(8), 0);
    Own(other, {10, 11, 12});
    EXPECT_LT(gain(11), 0) << "the rent of others";
    EXPECT_EQ(gain(14), 0) << "nobody's";
    Own(other, {10, 11, 12}, 4);
    EXPECT_EQ(gain(11), 0);
    EXPECT_GT(BotModel::DowngradeGain(bot, BotModel::Current(), 11), 0);
    EXPECT_EQ(BotModel::DowngradeGain(bot, BotModel::Current(), 5), 0) << "as low as can be";
}

TEST_F(BotModelTest, TwoLevelsEndAtTheHighest) {
    Own(bot, {8}, 3);
    const PlotItem& row = Row(&ConfigMgr::mPlotItemList, 8);
    const float rise = 0.3f * static_cast<float>(row.passExpens4 - row.passExpens3);
    EXPECT_THAT(BotModel::BaseUpgradeGain(BotModel::Current(), 8, 2), FloatEq(145 + rise + 65));
}

TEST_F(BotModelTest, AForcedPurchaseNeedsAVictimAndMoney) {
    const auto score = [&](int square) { return BotModel::ForceBuyScore(bot, BotModel::Current(), square); };
    Own(bot, {1, 3, 5});
    Own(other, {2, 10});
    for (const int impossible : {5, 6, 4})
        EXPECT_EQ(score(impossible), -std::numeric_limits<float>::infinity());
    EXPECT_GT(score(2), score(10)) << "it completes the street";
    bot->cash = 300;
    BotModel::Invalidate();
    EXPECT_EQ(score(2), -std::numeric_limits<float>::infinity());
}

}  // namespace
}  // namespace Zantor
