// What others ask of a player's cards.
#include "cards/PlayerCardService.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class CardRulesTest : public ModelTest {
protected:
    std::vector<Player> all = Seat({RoleId::JumpFrog, RoleId::BombDuck});
    Player player = all[0], other = all[1];
    PlayerCardService& cards = player->CardService();
};

TEST_F(CardRulesTest, TheBoardsSides) {
    const std::pair<int, int> mirrored[] = {{0, 18}, {9, 27}, {27, 9}, {3, 24}, {20, 7}, {10, 35}, {30, 15}};
    for (auto [from, to] : mirrored) {
        EXPECT_EQ(PlayerCardService::GetSlingshotDestination(from), to);
        EXPECT_EQ(PlayerCardService::GetSlingshotDestination(to), from);
    }
    const std::pair<int, int> firstOfSide[] = {{1, 1}, {9, 1}, {10, 10}, {27, 19}, {28, 28}, {0, 28}};
    for (auto [square, first] : firstOfSide) {
        const auto line = PlayerCardService::GetBombDuckLineSquares(square);
        EXPECT_EQ(line.front(), first) << square;
        EXPECT_EQ(line.back(), first + 7) << square;
    }
}

TEST_F(CardRulesTest, ASquareIsTakenForHalfAsMuchAgain) {
    EXPECT_EQ(PlayerCardService::CalculateQiangMaiPrice(-5), 0);
    EXPECT_EQ(PlayerCardService::CalculateQiangMaiPrice(101), 152);
    EXPECT_EQ(PlayerCardService::CalculateQiangMaiPrice(2000000000), 500);

    int price = 0;
    player->curPos = 3;
    EXPECT_FALSE(cards.TryGetCurrentQiangMaiPrice(price)) << "nobody's";
    plots.BuyPlot(other->roleId, 3, false);
    other->FinanceService().BuyPlot(3);
    EXPECT_TRUE(cards.TryGetCurrentQiangMaiPrice(price));
    EXPECT_EQ(price, PlayerCardService::CalculateQiangMaiPrice(plots.GetPlotTotalExpense(3)));
    player->curPos = 4;
    EXPECT_FALSE(cards.TryGetCurrentQiangMaiPrice(price)) << "an event";
}

TEST_F(CardRulesTest, NeitherDevilsNorCopiesNorUltimatesAreCopied) {
    player->cards = {{39, 1}, {54, 1}, {1001, 1}, {5, 2}, {8, 1}, {9, 0}};
    std::vector<int> ids;
    for (auto* card : cards.GetCopyCardCandidates()) ids.push_back(card->id);
    EXPECT_THAT(ids, ElementsAre(5, 8));
}

TEST_F(CardRulesTest, AUseEndsOnce) {
    int ended = 0;
    cards.UseCardFromMainUI(nullptr, [&] { ++ended; });
    cards.NotifyUseCardDoneCallback();
    EXPECT_EQ(ended, 1);
}

}  // namespace
}  // namespace Zantor
