// Cards that change the board: what lies on squares, their levels, their owners and their rents.
#include "cards/CardTest.h"
#include "engine/core/Files.h"
#include "game/model/SpecialPlotExtraRewardUtil.h"

namespace Zantor {
namespace {

class BoardCardsTest : public CardTest {
protected:
    void NewGame(int square) {
        if (player) control.ReturnToGameSelection();
        ASSERT_NO_FATAL_FAILURE(BeginGame());
        Stand(player, square);
        Stand(players[1], 30);
        Stand(players[2], 30);
        for (auto& seat : players) seat->cash = 2000;
    }
    PlayerCardService& Cards() const { return player->CardService(); }
    std::vector<int> Ids(const PlayerCardService::Plots& plots) const {
        std::vector<int> ids;
        for (auto& plot : plots) ids.push_back(plot->id);
        return ids;
    }
};

// --- What lies on squares.

TEST_F(BoardCardsTest, ATrapTakesThePlaceOfADucksMine) {
    const struct {
        CardType card;
        bool PlotData::* trap;
    } cases[] = {
        {CardType::LuZhang, &PlotData::isHasLuZhang},
        {CardType::BanDao, &PlotData::isHasBanDao},
        {CardType::DiLei, &PlotData::isHasDilei},
        {CardType::ZhaYaoBao, &PlotData::isHasZhaYaoBao},
    };
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    for (auto& [card, trap] : cases) {
        SCOPED_TRACE(engine::EnumName(card));
        Plot(6)->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
        ASSERT_TRUE(Use(card));
        EXPECT_TRUE((*Plot(6)).*trap);
        EXPECT_FALSE(Plot(6)->IsHasBombDuckDiLei());
        EXPECT_FALSE(Cards().CheckCardCanUse(static_cast<int>(CardType::BanDao))) << "one a square";
        (*Plot(6)).*trap = false;
    }
}

TEST_F(BoardCardsTest, TheSweeperClearsTheNearestSquareAhead) {
    for (bool reversed : {false, true}) {
        SCOPED_TRACE(reversed);
        ASSERT_NO_FATAL_FAILURE(NewGame(2));
        player->FanZhuanRound = reversed ? 1 : 0;
        Plot(7)->isHasLuZhang = Plot(7)->isHasDilei = true;
        players[1]->hasPetBarrier = true;
        players[1]->petBarrierPos = 7;
        Plot(33)->isHasBanDao = true;
        const int nearest = reversed ? 33 : 7;
        EXPECT_EQ(Cards().GetSaoZhangForwardPlots(!reversed).back()->id, nearest);
        ASSERT_TRUE(Use(CardType::SaoZhang));
        EXPECT_EQ(Plot(7)->isHasLuZhang, reversed);
        EXPECT_EQ(players[1]->hasPetBarrier, reversed);
        EXPECT_EQ(Plot(33)->isHasBanDao, !reversed);
        EXPECT_TRUE(Plot(7)->isHasDilei) << "no sweeper finds a mine";
    }
}

TEST_F(BoardCardsTest, ProtectionLastsForATurn) {
    ASSERT_NO_FATAL_FAILURE(NewGame(0));
    for (int i = 0; i < 2; ++i) ASSERT_TRUE(Use(CardType::BaoHuZhao));
    EXPECT_EQ(player->BaoHuZhaoRound, 1) << "it doesn't add up";
    ASSERT_TRUE(Use(CardType::FreePass));
    ASSERT_TRUE(Use(CardType::Pet));
    EXPECT_EQ(player->petBarrierPos, 35);
    EXPECT_FALSE(Cards().CheckCardCanUse(static_cast<int>(CardType::Pet)));

    Own(players[1], 3, 4);
    control.MainProcedureDiceResult(1, 2);
    ASSERT_TRUE(PlayTurnOn());
    EXPECT_EQ(player->curPos, 3);
    EXPECT_EQ(player->cash, 2000) << "the toll is waived";
}

// --- Levels.

TEST_F(BoardCardsTest, SquaresRiseAndFall) {
    const struct {
        CardType card;
        std::map<int, int> levels;  // of the squares that have changed
    } cases[] = {
        {CardType::PlotUp, {{5, 2}}},           {CardType::PlotDown, {{5, 0}}},
        {CardType::QianFangUp, {{12, 4}}},      {CardType::QianFangDown, {{6, 1}}},
        {CardType::StreetUp, {{5, 2}, {6, 3}}}, {CardType::StreetDown, {{5, 0}, {6, 1}}},
        {CardType::YunShi, {{12, 0}}},
    };
    for (auto& [card, levels] : cases) {
        SCOPED_TRACE(engine::EnumName(card));
        ASSERT_NO_FATAL_FAILURE(NewGame(5));
        std::map<int, int> expected{{5, 1}, {6, 2}, {8, 4}, {12, 3}, {20, 1}};
        Own(player, 5, 1);
        Own(players[1], 6, 2);
        Own(players[1], 8, 4);
        Own(player, 12, 3);
        Own(player, 20, 1);
        for (auto& [square, level] : levels) expected[square] = level;
        if (card == CardType::StreetDown) expected[8] = 3;
        ASSERT_TRUE(Use(card));
        for (auto& [square, level] : expected) EXPECT_EQ(Plot(square)->level, level) << square;
    }
}

TEST_F(BoardCardsTest, ASpecialSquareGivesItsExtraWhenItRises) {
    ASSERT_NO_FATAL_FAILURE(NewGame(25));
    Own(player, 25, 1);
    int rises = 0;
    for (int square : SpecialPlotExtraRewardUtil::SpecialPlotIds) {
        if (square != 25) Own(player, square, 1);
        Stand(player, square);
        const int cash = player->cash, cards = player->FinanceService().GetCardCount();
        const int charge = player->roleChargeProgress, levels = Plot(25)->level + Plot(16)->level;
        ASSERT_TRUE(Use(CardType::PlotUp));
        EXPECT_GE(Plot(square)->level, 2);
        rises += player->cash > cash || player->FinanceService().GetCardCount() > cards ||
                 player->roleChargeProgress > charge || Plot(25)->level + Plot(16)->level > levels + 1;
    }
    EXPECT_GE(rises, 3) << "cash, cards, charge or a level";
}

TEST_F(BoardCardsTest, TheHighestSquaresAreOffered) {
    ASSERT_NO_FATAL_FAILURE(NewGame(5));
    Own(player, 1, 3);
    Own(player, 16, 3);
    Own(player, 20, 2);
    Own(player, 2, 1);
    Own(player, 3, 4);
    EXPECT_THAT(Ids(Cards().GetQianFangUpCandidatePlots()), testing::ElementsAre(16, 1, 20));
}

// --- Owners.

TEST_F(BoardCardsTest, ASquareIsBoughtFromItsOwner) {
    const struct {
        CardType card;
        int level, cash, paid;
        bool usable;
    } cases[] = {
        {CardType::QiangMai, 4, 500, 500, true},
        {CardType::QiangMai, 4, 499, 0, false},
        {CardType::ZhengShou, 0, 0, 0, true},
        {CardType::ZhengShou, 1, 1000, 0, false},
    };
    for (auto& [card, level, cash, paid, usable] : cases) {
        SCOPED_TRACE(engine::Format("{0} at level {1} with {2}", card, level, cash));
        ASSERT_NO_FATAL_FAILURE(NewGame(5));
        Own(players[1], 5, level);
        player->cash = cash;
        EXPECT_EQ(Use(card), usable);
        EXPECT_EQ(Plot(5)->owner, usable ? player->roleId : players[1]->roleId);
        EXPECT_EQ(Plot(5)->level, level);
        EXPECT_EQ(player->cash, cash - paid);
        EXPECT_EQ(players[1]->cash, 2000 + paid);
        CheckBooks();
    }
    player->cash = 1000;
    std::erase(players[1]->plots, 5);
    EXPECT_FALSE(Cards().CheckCardCanUse(static_cast<int>(CardType::QiangMai))) << "it isn't in his list";
}

TEST_F(BoardCardsTest, AWholeStreetRises) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    Own(player, 5, 0);
    Own(player, 8, 2);
    Own(players[1], 6, 0);
    ASSERT_TRUE(Use(CardType::ZhengShou));
    for (auto& [square, level] : std::map<int, int>{{5, 1}, {6, 1}, {8, 3}})
        EXPECT_EQ(Plot(square)->level, level) << square;
}

TEST_F(BoardCardsTest, AnAirDropTakesTheSquareAfterTheRent) {
    for (int from : {6, 11}) {  // also where he stands already
        SCOPED_TRACE(from);
        ASSERT_NO_FATAL_FAILURE(NewGame(from));
        Own(players[1], 1, 0);
        Own(players[1], 10, 3);
        Own(players[2], 11, 1);
        Own(players[2], 14, 0);
        Own(player, 12, 0);
        EXPECT_THAT(Ids(Cards().GetAirDropQiangMaiCandidatePlots()), testing::ElementsAre(11, 10, 1));
        ASSERT_TRUE(Use(CardType::AirDropQiangMai));
        EXPECT_EQ(player->nextPos, 11);
        ASSERT_TRUE(PlayTurnOn());
        EXPECT_EQ(Plot(11)->owner, player->roleId);
        EXPECT_LT(player->cash, 2000) << "the rent";
        EXPECT_EQ(player->cash + players[2]->cash, 4000);
        CheckBooks();
    }
}

TEST_F(BoardCardsTest, AnAirDropElsewhereTakesNothing) {
    ASSERT_NO_FATAL_FAILURE(NewGame(6));
    Own(players[1], 11, 1);
    Own(players[1], 14, 1);
    ASSERT_TRUE(Use(CardType::AirDropQiangMai));
    player->MovementService().SetNextPosByShortestPath(14);
    ASSERT_TRUE(PlayTurnOn());
    EXPECT_EQ(Plot(14)->owner, players[1]->roleId);
    EXPECT_FALSE(Cards().TryHandlePendingAirDropQiangMaiAfterRent(11, nullptr));
}

// --- Rents.

TEST_F(BoardCardsTest, RentsChangeForSomeRounds) {
    ASSERT_NO_FATAL_FAILURE(NewGame(5));
    Own(player, 5, 1);
    Own(players[1], 10, 1);
    Plot(6)->xieYeRound = 1;
    ASSERT_TRUE(Use(CardType::XieYe));
    ASSERT_TRUE(Use(CardType::BaoLi));
    Stand(player, 22);  // an event, beside the street of 23
    ASSERT_TRUE(Use(CardType::XieYe));
    EXPECT_EQ(std::exchange(Plot(23)->xieYeRound, 0), 3);
    for (int square : {24, 26}) Plot(square)->xieYeRound = 0;
    for (auto& plot : control.PlotMgr().PlotDatas()) {
        const bool inStreet = plot->id == 5 || plot->id == 6 || plot->id == 8;
        EXPECT_EQ(plot->xieYeRound, inStreet ? 3 : 0) << plot->id;
        EXPECT_EQ(plot->streetDoubleRound, inStreet ? 3 : 0) << plot->id;
    }
    ASSERT_TRUE(Use(CardType::RentIncrease));
    EXPECT_EQ(player->nextRentIncreasePercent, 30);

    players[1]->BaoHuZhaoRound = 1;
    for (int rounds : {0, 3}) {
        ASSERT_TRUE(Use(CardType::ChaFeng));
        EXPECT_EQ(players[1]->chaFengRound, rounds) << "the shield takes the first";
        EXPECT_EQ(players[1]->BaoHuZhaoRound, 0);
    }
}

// The money moves when the use has ended, and is in the file all the same.
TEST_F(BoardCardsTest, EverybodyGetsTheSameCash) {
    ASSERT_NO_FATAL_FAILURE(NewGame(5));
    player->cash = 100;
    players[1]->cash = 101;
    players[2]->cash = 1;
    ASSERT_TRUE(Use(CardType::PingFen));
    const auto saved = GameSaveMgr::TryLoadGameSave(engine::Files::Read(GameSaveMgr::GetPath()));
    for (std::size_t i = 0; i < players.size(); ++i) {
        EXPECT_EQ(players[i]->cash, 67);
        EXPECT_EQ(saved->playerDatas[i]->cash, 67);
    }
}

}  // namespace
}  // namespace Zantor
