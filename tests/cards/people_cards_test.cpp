// Cards that bring cards and money, from chance or from others.
#include "cards/CardTest.h"
#include "ui/panels/cards/UISelectRoleParam.h"

namespace Zantor {
namespace {

class PeopleCardsTest : public CardTest {
protected:
    void NewGame() {
        if (player) control.ReturnToGameSelection();
        ASSERT_NO_FATAL_FAILURE(BeginGame(4));
        const int squares[] = {6, 11, 8, 20};
        for (std::size_t i = 0; i < players.size(); ++i) {
            Stand(players[i], squares[i]);
            players[i]->cash = 1000;
            players[i]->invest = 0;
        }
    }
    PlayerCardService& Cards() const { return player->CardService(); }
    int Held(const Player& who) const { return who->FinanceService().GetNormalCardCount(); }
};

TEST_F(PeopleCardsTest, WhoStandsAheadIsInReach) {
    ASSERT_NO_FATAL_FAILURE(NewGame());
    const auto anybody = [](auto&) { return true; };
    EXPECT_THAT(Cards().GetForwardSixPlotPlayers(Cards().GetSixPlots(), anybody),
                testing::ElementsAre(players[2], players[1]));
    player->FanZhuanRound = 1;
    Stand(players[3], 1);
    EXPECT_THAT(Cards().GetForwardSixPlotPlayers(Cards().GetSixPlots(), anybody),
                testing::ElementsAre(players[3]));
}

TEST_F(PeopleCardsTest, MoneyIsTaken) {
    const struct {
        CardType card;
        int cash, invest;  // of the target
        int cashLeft, investLeft;
    } cases[] = {
        {CardType::QiangQian, 250, 100, 0, 100}, {CardType::QiangQian, 2000, 0, 1400, 0},
        {CardType::QiangJie, 95, 0, 85, 0},      {CardType::HeiKe, 500, 1000, 300, 1000},
        {CardType::HeiKe, 50, 1000, 0, 850},
    };
    for (auto& [card, cash, invest, cashLeft, investLeft] : cases) {
        SCOPED_TRACE(engine::Format("{0} of {1} and {2}", card, cash, invest));
        ASSERT_NO_FATAL_FAILURE(NewGame());
        for (auto& other : players)
            if (other != player) other->cash = 0;
        const Player target = players[2];
        target->cash = cash;
        target->invest = invest;
        ASSERT_TRUE(Use(card));
        EXPECT_EQ(target->cash, cashLeft);
        EXPECT_EQ(target->invest, investLeft);
        EXPECT_EQ(player->cash, 1000 + cash + invest - cashLeft - investLeft);
    }
}

// Nobody wastes a card on the fourth, who has nothing that it could take.
TEST_F(PeopleCardsTest, OnlyWhoHasSomethingToLoseIsOffered) {
    for (CardType card : {CardType::QiangQian, CardType::HeiKe, CardType::QiangJie, CardType::QiangKa,
                          CardType::Silence, CardType::ChaFeng}) {
        SCOPED_TRACE(engine::EnumName(card));
        ASSERT_NO_FATAL_FAILURE(NewGame());
        for (int i : {1, 2}) {
            players[i]->invest = 100;
            players[i]->cards = {{5, 1}};
            Own(players[i], 10 * i);
        }
        Stand(players[3], 7);
        players[3]->cash = 0;
        ASSERT_TRUE(Start(static_cast<int>(card)));
        auto& panels = *GameUIMgr::Instance();
        ASSERT_TRUE(StepUntil(5, [&] { return panels.IsActive("UISelectRole"); }));
        const auto param = panels.GetPanel("UISelectRole")->BotParameters();
        EXPECT_THAT(static_cast<UISelectRoleParam&>(*param).playerList,
                    testing::UnorderedElementsAre(players[1], players[2]));
    }
}

TEST_F(PeopleCardsTest, CardsAreTaken) {
    for (CardType card : {CardType::QiangKa, CardType::Silence}) {
        SCOPED_TRACE(engine::EnumName(card));
        ASSERT_NO_FATAL_FAILURE(NewGame());
        players[1]->cards = {{1000 + players[1]->roleId, 1}};
        players[2]->cards = {{5, 1}};
        ASSERT_TRUE(Use(card));
        EXPECT_EQ(Count(5, players[2]), 0);
        EXPECT_EQ(Count(5), card == CardType::QiangKa ? 1 : 0);
        EXPECT_FALSE(Cards().CheckCardCanUse(static_cast<int>(card))) << "ultimates stay";
    }
}

// The rabbit's passive brings a card, too, but only where there is room for both.
TEST_F(PeopleCardsTest, AStolenCardFindsItsPlace) {
    for (const int others : {2, 3}) {
        SCOPED_TRACE(others);
        ASSERT_NO_FATAL_FAILURE(NewGame());
        Play(RoleId::HackerRabbit);
        Data().curPlayerIndex = player->index;
        player->nextPassiveMustTrigger = true;
        player->cards = {{static_cast<int>(CardType::QiangKa), 1}, {5, others}};
        players[1]->cards = {{7, 1}};
        ASSERT_TRUE(Use(CardType::QiangKa));
        EXPECT_GE(Count(7), 1);
        EXPECT_EQ(Held(player), 4);
    }
}

TEST_F(PeopleCardsTest, TheDevilGoesToSomebodyWithRoomForHim) {
    constexpr int Devil = static_cast<int>(CardType::Devil);
    for (bool full : {false, true}) {
        SCOPED_TRACE(full);
        ASSERT_NO_FATAL_FAILURE(NewGame());
        player->cash = 101;
        players[1]->cards = {{5, full ? 4 : 3}};
        ASSERT_TRUE(Use(CardType::Devil));
        EXPECT_EQ(player->cash, full ? 101 : 85);
        EXPECT_EQ(Data().devilCardTransferCount, full ? 0 : 1);
        EXPECT_EQ(Count(Devil, players[1]), full ? 0 : 1);
        EXPECT_EQ(Count(Devil), 0);
    }
}

TEST_F(PeopleCardsTest, CardsBringCards) {
    const struct {
        CardType card;
        int held, gained;  // of four that one may hold
    } cases[] = {
        {CardType::Magic, 0, 2}, {CardType::Magic, 3, 1}, {CardType::Wish, 0, 1},
        {CardType::Copy, 2, 1},  {CardType::Copy, 4, 0},
    };
    for (auto& [card, held, gained] : cases) {
        SCOPED_TRACE(engine::Format("{0} with {1} others", card, held));
        ASSERT_NO_FATAL_FAILURE(NewGame());
        player->cards = {{static_cast<int>(card), 1}};
        if (held > 0) player->cards.push_back({5, held});
        ASSERT_TRUE(Use(card));
        EXPECT_EQ(Held(player), held + gained);
        if (card == CardType::Copy) EXPECT_EQ(Count(5), held + gained);
        EXPECT_EQ(Count(static_cast<int>(card)), 0);
    }
}

TEST_F(PeopleCardsTest, AWishIsForSomethingNew) {
    ASSERT_NO_FATAL_FAILURE(NewGame());
    const auto pool = Cards().GetWishCardPool();
    ASSERT_FALSE(pool.empty());
    player->cards = {{pool[0]->id, 1}};
    for (const CardItem* card : pool) {
        EXPECT_NE(card->id, static_cast<int>(CardType::Wish));
        EXPECT_LT(card->id, 1000);
        EXPECT_EQ(std::count(pool.begin(), pool.end(), card), 1);
    }
}

TEST_F(PeopleCardsTest, LuckMakesTheNextPassiveFire) {
    ASSERT_NO_FATAL_FAILURE(NewGame());
    ASSERT_TRUE(Use(CardType::Lucky));
    EXPECT_TRUE(player->nextPassiveMustTrigger);
    EXPECT_FALSE(Cards().CheckCardCanUse(static_cast<int>(CardType::Lucky)));

    Play(RoleId::HackerRabbit);
    Data().curPlayerIndex = player->index;
    for (int held : {4, 0}) {
        player->nextPassiveMustTrigger = false;
        player->cards = {{static_cast<int>(CardType::Lucky), 1}};
        if (held > 0) player->cards.push_back({5, held});
        ASSERT_TRUE(Use(CardType::Lucky));
        EXPECT_EQ(player->nextPassiveMustTrigger, held == 4) << "it waits for room";
        EXPECT_EQ(Held(player), held == 4 ? 4 : 1);
    }
}

}  // namespace
}  // namespace Zantor
