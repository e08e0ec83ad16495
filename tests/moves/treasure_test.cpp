#include "game/model/TreasureCardService.h"
#include "MoveTest.h"
#include "ui/panels/property/UIReardParam.h"

namespace Zantor {
namespace {

using Treasure = TreasureCardService;

class TreasureTest : public MoveTest {
protected:
    std::vector<Player> all = Seat({Octopus, Duck});
    Player player = all[0], other = all[1];

    TreasureTest() {
        player->cash = 0;
        player->cards.clear();
    }
    std::vector<RewardData> Claim(int square) {
        Place(player, square);
        int done = 0;
        EXPECT_TRUE(Treasure::TryClaim(player, square, [&] { ++done; }));
        auto shown = Shown<UIReardParam>("UIReward");
        const auto lines = shown ? shown->rewardDatas : std::vector<RewardData>();
        EXPECT_TRUE(StepUntil(1, [&] { return done == 1; }));
        return lines;
    }
};

TEST_F(TreasureTest, AnOwnOneIsFoundByItsOwnerAlone) {
    Place(player, 3);
    EXPECT_EQ(Treasure::GetBurialCandidates(player).size(), 35u);
    int done = 0;
    CoroutineCaller::Instance()->Call(Treasure::BuryAndReveal(player, [&] { ++done; }));
    EXPECT_TRUE(StepUntil(1, [&] { return done == 1; }));
    ASSERT_EQ(player->treasureSquares.size(), 1u);
    const int square = player->treasureSquares[0];
    EXPECT_NE(square, 3);
    EXPECT_EQ(Treasure::GetHintOffset(player, square), 0);
    EXPECT_EQ(Treasure::GetHintOffset(other, square), -1);
    EXPECT_EQ(Treasure::GetHintOffset(player, (square + 1) % 36), -1);

    Place(other, square);
    EXPECT_FALSE(Treasure::CanClaim(other, square));
    EXPECT_FALSE(Treasure::CanClaim(player, square));  // not there yet
    const auto lines = Claim(square);
    EXPECT_EQ(lines.size(), 3u);
    EXPECT_EQ(player->cash, 1000);
    EXPECT_EQ(player->FinanceService().GetCardCount(), 2);
    EXPECT_TRUE(player->treasureSquares.empty());
}

TEST_F(TreasureTest, APublicOneComesFirst) {
    state.curRound = 7;
    state.publicTreasureSquares = {5};
    player->treasureSquares = {5};
    const auto lines = Claim(5);
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_EQ(player->cash, 700);
    EXPECT_EQ(lines[1].rewardId, lines[2].rewardId);
    EXPECT_EQ(player->FinanceService().GetCardCount(lines[1].rewardId), 2);
    EXPECT_TRUE(state.publicTreasureSquares.empty());
    EXPECT_TRUE(Treasure::CanClaim(player, 5));

    player->cards = {{2, 50}};
    state.publicTreasureSquares = {6};
    for (auto& line : Claim(6)) EXPECT_EQ(line.cardFull, line.rewardId != 0);
    EXPECT_EQ(player->FinanceService().GetCardCount(), 50);
}

TEST_F(TreasureTest, EachStopDigsUpOne) {
    state.curRound = 7;
    state.publicTreasureSquares = player->treasureSquares = {18};
    for (const int cash : {700, 1700}) {
        Place(player, 9);
        Move(player, 4, 5);
        EXPECT_EQ(player->cash, cash);
    }
}

TEST_F(TreasureTest, TwoArePlacedOrNone) {
    Place(player, 0);
    Place(other, 1);
    for (auto& plot : plots.PlotDatas()) plot->isHasLuZhang = plot->id >= 3;
    EXPECT_TRUE(Treasure::PlacePublicTreasures().empty());
    Plot(7)->isHasLuZhang = false;
    EXPECT_EQ(Treasure::PlacePublicTreasures().size(), 2u);
    EXPECT_THAT(state.publicTreasureSquares, testing::UnorderedElementsAre(2, 7));
}

}  // namespace
}  // namespace Zantor
