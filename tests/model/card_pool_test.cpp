#include "game/GameUtil_Cards.h"
#include "game/GameUtil_Wheels.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using namespace GameUtil;

class CardPoolTest : public ModelTest {
protected:
    CardPoolTest() {
        Set("cardWeightRound1", "5");
        Set("cardWeightRound2", "10");
    }

    // Cards 1, 2, 3, ... with these weights in every phase.
    CardItems Pool(std::vector<int> weights) {
        CardItems pool;
        items.reserve(100);
        for (int weight : weights) {
            CardItem& card = items.emplace_back();
            card.id = static_cast<int>(items.size());
            card.level = 1;
            card.weight = card.weight1 = card.weight2 = weight;
            pool.push_back(&card);
        }
        return pool;
    }

    Player player = Seat({1, 2, 3, 4})[0];
    std::vector<CardItem> items;
};

TEST_F(CardPoolTest, EverySourceHasItsCards) {
    for (auto source : {GetCardType::PropFactory, GetCardType::LuckyWheel, GetCardType::Default})
        EXPECT_TRUE(GetCardPool(source).empty());
    EXPECT_EQ(GetCardPool(GetCardType::AssetsSettment).size(), static_cast<std::size_t>(LastCard() - 1))
        << "all but the time bomb and skills";
    std::size_t byLevel = 0;
    for (int level = 1; level <= 10; ++level)
        for (auto* card : GetCardPool(GetCardType::Event, level)) {
            EXPECT_EQ(card->level, level);
            EXPECT_GT(card->eventPool, 0);
            ++byLevel;
        }
    EXPECT_EQ(GetCardPool(GetCardType::RandomEvent).size(), byLevel);
    EXPECT_GT(byLevel, 0u);
    std::vector<int> ids;
    for (auto* card : GetDefaultCardPool()) ids.push_back(card->id);
    EXPECT_THAT(ids, testing::ElementsAre(5, 3, 9, 8, 10, 11, 4));
}

TEST_F(CardPoolTest, ThePhaseFollowsTheRoundAndTheLosers) {
    struct {
        int round, phase;
    } cases[] = {{0, 0}, {5, 0}, {6, 1}, {10, 1}, {11, 2}};
    for (auto& [round, phase] : cases) {
        state.curRound = round;
        EXPECT_EQ(GetCardWeightPhase(), phase) << round;
    }
    state.curRound = 1;
    state.goBrokePlayers = {player, player};
    EXPECT_EQ(GetCardWeightPhase(), 2);
}

TEST_F(CardPoolTest, CardsComeAsOftenAsTheyWeigh) {
    auto pool = Pool({10, 0, 30, 60, 50});
    player->cards = {{5, 1}};  // held: no second copy
    constexpr int Draws = 10000;
    std::map<int, int> counts;
    for (int i = 0; i < Draws; ++i) ++counts[RandomGetOneCardForPlayerReward(pool, player)->id];
    EXPECT_EQ(counts.size(), 3u);
    // Five standard deviations.
    EXPECT_NEAR(counts[1], Draws * 0.1, 150);
    EXPECT_NEAR(counts[3], Draws * 0.3, 230);
    EXPECT_NEAR(counts[4], Draws * 0.6, 245);
    EXPECT_TRUE(HasLogged("phase=前期(weight), poolCount=5, totalWeight=100, random="));
}

TEST_F(CardPoolTest, NothingToDraw) {
    auto pool = Pool({10});
    player->cards = {{1, 1}};
    EXPECT_EQ(RandomGetOneCardForPlayerReward(pool, player), nullptr);
    EXPECT_TRUE(HasLogged("[RandomRewardCardWeight] total weight is 0. phase=前期(weight), poolCount=1"));
    EXPECT_EQ(RandomGetOneCardForPlayerReward({nullptr}, player), nullptr);
}

TEST_F(CardPoolTest, SeveralCardsAreDifferentOnes) {
    auto pool = Pool({10, 10, 10, 0});
    player->cards = {{2, 1}};
    auto drawn = RandomGetCardsWithoutRepeatForPlayer(pool, 3, player);
    EXPECT_THAT(drawn, testing::UnorderedElementsAre(pool[0], pool[2]));
    EXPECT_EQ(RandomGetCardsWithoutRepeatForPlayer(pool, 1, player).size(), 1u);
    EXPECT_TRUE(RandomGetCardsWithoutRepeatForPlayer(pool, 0, player).empty());
}

TEST_F(CardPoolTest, WhoMayReceiveWhat) {
    auto other = save->playerDatas[1];
    auto card = [](int id) { return ConfigMgr::Instance()->GetCardItem(id); };
    Row(&ConfigMgr::mCardList, 8).getlimit = 1;
    Row(&ConfigMgr::mCardList, 9).getlimit = 2;
    EXPECT_TRUE(CanAcquireCard(player, card(8)));
    EXPECT_FALSE(CanAcquireCard(player, card(8), {card(8)}));
    EXPECT_FALSE(CanAcquireCard(nullptr, card(9)));
    for (int id : {8, 9, 1002}) RecordAcquiredCard(other, id);
    EXPECT_FALSE(CanAcquireCard(player, card(8))) << "once a game";
    EXPECT_TRUE(CanAcquireCard(player, card(9))) << "once a player";
    EXPECT_FALSE(CanAcquireCard(other, card(9)));
    EXPECT_EQ(other->acquiredCardIds.size(), 2u) << "skill cards are not counted";
    EXPECT_FALSE(CanAcquireCard(player, card(24)));
    EXPECT_FALSE(CanPlayerReceiveRandomCard(player, card(1001)));

    Row(&ConfigMgr::mCardList, 39).getlimit = 0;
    EXPECT_TRUE(CanPlayerReceiveRandomCard(player, card(39)));
    EXPECT_FALSE(CanPlayerReceiveRandomCard(player, card(39), {card(39)}));
    other->cards = {{39, 1}};
    EXPECT_FALSE(CanPlayerReceiveRandomCard(player, card(39)));

    Row(&ConfigMgr::mCardList, 41).getlimit = 0;
    EXPECT_TRUE(CanPlayerReceiveRandomCard(player, card(41)));
    for (auto& plot : plots.PlotDatas()) plot->owner = 2;
    plots.GetPlotData(1)->owner = plots.GetPlotData(2)->owner = plots.GetPlotData(0)->owner = 0;
    EXPECT_FALSE(CanPlayerReceiveRandomCard(player, card(41))) << "the start is nobody's to buy";
    plots.GetPlotData(3)->owner = 0;
    EXPECT_TRUE(CanPlayerReceiveRandomCard(player, card(41)));
}

TEST_F(CardPoolTest, AWheelHasUpToTwelveSlotsInSeason) {
    auto fill = [](int rows, int from, int to) {
        auto table = std::make_shared<LuckyWheelDataList>();
        for (int id = 1; id <= rows; ++id) {
            auto& row = table->LuckyWheelDatas.emplace_back();
            row.id = id;
            row.roundMin = from;
            row.roundMax = to;
        }
        ConfigMgr::Instance()->mLuckyWheelConfig = table;
    };
    state.curRound = 3;
    struct {
        int rows, from, to;
        std::size_t slots;
    } cases[] = {{20, 3, 3, 12}, {7, 1, 9, 7}, {7, 4, 9, 0}};
    for (auto& [rows, from, to, slots] : cases) {
        fill(rows, from, to);
        auto list = GetLuckyWheelList();
        EXPECT_EQ(list.size(), slots);
        for (std::size_t i = 1; i < list.size(); ++i) EXPECT_LT(list[i - 1]->id, list[i]->id);
    }
    EXPECT_EQ(SelectLuckyWheelDataRandomly({}), nullptr);
    EXPECT_LE(GetPrisonList().size(), 6u);
}

}  // namespace
}  // namespace Zantor
