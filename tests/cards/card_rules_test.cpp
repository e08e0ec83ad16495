// What could be used now, what cards say and cost, and what chance may choose from.
#include "board_link/MessageProcessor.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Random.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/GameUtil_Cards.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class CardRulesTest : public ModelTest {
protected:
    std::vector<Player> all = Seat({RoleId::JumpFrog, RoleId::BombDuck, RoleId::CrazyOctopus});
    Player player = all[0], other = all[1], third = all[2];
    PlayerCardService& cards = player->CardService();

    bool CanUse(CardType card) const { return cards.CheckCardCanUse(static_cast<int>(card)); }
    void Own(const Player& who, int square, int level) {
        plots.BuyPlot(who->roleId, square, false);
        who->FinanceService().BuyPlot(square);
        plots.GetPlotData(square)->level = level;
    }
    static std::vector<int> Ids(const PlayerCardService::Plots& list) {
        std::vector<int> ids;
        for (auto& plot : list) ids.push_back(plot->id);
        return ids;
    }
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

// Each case changes a game in which nobody has anything, and says what that makes of the card.
TEST_F(CardRulesTest, WhatCanBeUsed) {
    player->cash = other->cash = third->cash = 100;
    player->curPos = player->nextPos = 6;
    const auto at = [this](int square) -> PlotData& { return *plots.GetPlotData(square); };
    const struct {
        CardType card;
        bool before, after;  // whether it can be used, without the change and with it
        const char* change;
        std::function<void()> make;
    } cases[] = {
        {CardType::DingShiZhaDan, false, false, "nothing", [] {}},
        {CardType::PlotUp, false, true, "an own square", [&] { Own(player, 6, 3); }},
        {CardType::PlotUp, true, false, "as high as it gets", [&] { at(6).level = 4; }},
        {CardType::PlotDown, true, false, "nothing built", [&] { at(6).level = 0; }},
        {CardType::StreetUp, true, false, "a street at its top", [&] { at(6).level = 4; }},
        {CardType::StreetDown, true, false, "a street at its bottom", [&] { at(6).level = 0; }},
        {CardType::QianFangDown, false, true, "a house ahead", [&] { Own(other, 10, 1); }},
        {CardType::ChaFeng, true, false, "nobody owns a thing",
         [&] { other->plots.clear(), at(10).owner = 0; }},
        {CardType::RentIncrease, true, false, "one pending", [&] { player->nextRentIncreasePercent = 50; }},
        {CardType::DiLei, true, false, "a trap", [&] { at(6).isHasLuZhang = true; }},
        {CardType::BanDao, false, true, "a duck's mine",
         [&] { at(6).isHasLuZhang = false, at(6).bombDuckDileiOwnerRoleId = 2; }},
        {CardType::XieYe, true, false, "no street", [&] { player->curPos = 0; }},
        {CardType::ZhengShou, false, true, "somebody's bare city",
         [&] { player->curPos = 11, Own(other, 11, 0); }},
        {CardType::ZhengShou, true, false, "a house on it", [&] { at(11).level = 1; }},
        {CardType::QiangMai, false, true, "money for it", [&] { player->cash = 500; }},
        {CardType::PingFen, true, false, "the same for all",
         [&] { player->cash = other->cash = third->cash = 100; }},
        {CardType::PingFen, false, true, "one less", [&] { third->cash = 99; }},
        {CardType::QiangJie, true, false, "all others broke", [&] { other->cash = third->cash = 0; }},
        {CardType::QiangKa, false, true, "a card to take", [&] { other->cards = {{5, 1}}; }},
        {CardType::Silence, true, false, "an ultimate only", [&] { other->cards = {{1002, 1}}; }},
        {CardType::Copy, false, true, "a card to copy", [&] { player->cards = {{5, 1}}; }},
        {CardType::Follow, true, false, "all on one square",
         [&] { other->curPos = third->curPos = player->curPos; }},
        {CardType::Collision, true, false, "one pending", [&] { player->nextMoveCollisionRestRound = 1; }},
        {CardType::Lucky, true, false, "one pending", [&] { player->nextPassiveMustTrigger = true; }},
        {CardType::Pet, true, false, "a pet", [&] { player->hasPetBarrier = true; }},
        {CardType::Sprint, true, false, "a move card used", [&] { player->UsedMoveCardThisRound = true; }},
        {CardType::WuGui, false, true, "a new turn", [&] { player->UsedMoveCardThisRound = false; }},
        {CardType::DaChe, true, false, "a stay due", [&] { player->StayRound = 1; }},
        {CardType::TingLiu, false, false, "a skateboard",
         [&] { player->StayRound = 0, player->GuanXingRound = 1; }},
        {CardType::FreePass, true, false, "the devil", [&] { player->cards.push_back({39, 1}); }},
        {CardType::Devil, true, false, "the menu", [] { GameUIMgr::Instance()->ShowPanel("UIMenu"); }},
    };
    for (auto& [card, before, after, change, make] : cases) {
        EXPECT_EQ(CanUse(card), before) << engine::EnumName(card) << " before: " << change;
        make();
        EXPECT_EQ(CanUse(card), after) << engine::EnumName(card) << " with: " << change;
    }
}

TEST_F(CardRulesTest, UltimatesAreOnlyForTheirRole) {
    for (auto& seat : all)
        for (int card = 1001; card <= 1004; ++card)
            EXPECT_EQ(seat->CardService().CheckCardCanUse(card), card - 1000 == seat->roleId);
    for (int square = 1; square <= 8; ++square) plots.GetPlotData(square)->isHasDilei = true;
    other->curPos = 9;
    EXPECT_FALSE(other->CardService().CheckCardCanUse(1002)) << "its side is full of traps";
}

// Bots and the screen ask in every frame: that must not change what chance brings.
TEST_F(CardRulesTest, AskingLeavesChanceAlone) {
    const std::string before = engine::Random::State();
    for (auto& seat : all)
        for (auto& card : ConfigMgr::Instance()->mCardList->Cards)
            seat->CardService().CheckCardCanUse(card.id);
    EXPECT_EQ(engine::Random::State(), before);
}

TEST_F(CardRulesTest, EveryCopyIsAsLikelyToBeLost) {
    other->cards = {{36, 3}, {1002, 5}, {50, 1}};
    std::map<int, int> drawn;
    for (int i = 0; i < 4000; ++i) ++drawn[PlayerCardService::GetRandomTransferableCardId(other)];
    EXPECT_EQ(drawn.size(), 2u);
    EXPECT_NEAR(drawn[36], 3000, 150);
    other->cards = {{1002, 1}};
    EXPECT_EQ(PlayerCardService::GetRandomTransferableCardId(other), 0);
}

TEST_F(CardRulesTest, ASquareIsTakenForHalfAsMuchAgain) {
    EXPECT_EQ(PlayerCardService::CalculateQiangMaiPrice(-5), 0);
    EXPECT_EQ(PlayerCardService::CalculateQiangMaiPrice(101), 152);
    EXPECT_EQ(PlayerCardService::CalculateQiangMaiPrice(2000000000), 500);

    int price = 0;
    player->curPos = 3;
    EXPECT_FALSE(cards.TryGetCurrentQiangMaiPrice(price)) << "nobody's";
    Own(other, 3, 0);
    EXPECT_TRUE(cards.TryGetCurrentQiangMaiPrice(price));
    EXPECT_EQ(price, PlayerCardService::CalculateQiangMaiPrice(plots.GetPlotTotalExpense(3)));

    CardItem card;
    card.id = 14;
    card.desc = "付 {0} 现金";
    card.desc2 = "Pay {0} cash";
    const auto text = [&](TextLanguage language) {
        Localization::SetLanguage(language);
        return PlayerCardService::GetCardDescription(&card, player);
    };
    const std::string amount = std::to_string(price);
    EXPECT_EQ(text(TextLanguage::EN), "Pay " + amount + " cash");
    EXPECT_EQ(text(TextLanguage::CN), "付 " + amount + " 现金");
    player->curPos = 4;
    EXPECT_FALSE(cards.TryGetCurrentQiangMaiPrice(price)) << "an event";
    EXPECT_EQ(text(TextLanguage::EN), "Pay cash");
    EXPECT_EQ(text(TextLanguage::CN), "付现金");
}

TEST_F(CardRulesTest, TheDevilTakesItsShare) {
    const std::pair<int, int> costs[] = {{-5, 0},   {0, 0},    {1, 1},
                                         {100, 15}, {101, 16}, {2000000000, 300000000}};
    for (auto [cash, cost] : costs) {
        player->cash = cash;
        EXPECT_EQ(PlayerCardService::GetDevilTransferCost(player), cost) << cash;
    }
    const std::pair<const char*, const char*> texts[] = {{"pay 10% now, 10% later", "pay 15% now, 10% later"},
                                                         {"付10 ％现金", "付15%现金"},
                                                         {"110% of 10 cards", "110% of 10 cards"},
                                                         {"{percent} of 10%, {percent}", "15 of 10%, 15"},
                                                         {"", ""}};
    for (auto [text, shown] : texts) EXPECT_EQ(PlayerCardService::FormatDevilPercent(text, 15), shown);
}

TEST_F(CardRulesTest, ACardsNumber) {
    EXPECT_EQ(PlayerCardService::GetOtherPlayerEffectRound(CardType::FanZhuan, 2),
              PlayerCardService::GetCardEffectParam(CardType::FanZhuan, 2) + 1);
    Row(&ConfigMgr::mCardList, 3).param = -5;
    EXPECT_EQ(PlayerCardService::GetOtherPlayerEffectRound(CardType::FanZhuan, 2), 1);
    Row(&ConfigMgr::mCardList, 25).param = 7;
    EXPECT_EQ(PlayerCardService::GetExplosionRestRound(CardType::DaoDan), 1);
    EXPECT_EQ(PlayerCardService::GetExplosionRestRound(CardType::PlotUp), 0);
}

TEST_F(CardRulesTest, NeitherDevilsNorCopiesNorUltimatesAreCopied) {
    player->cards = {{39, 1}, {54, 1}, {1001, 1}, {5, 2}, {8, 1}, {9, 0}};
    std::vector<int> ids;
    for (auto* card : cards.GetCopyCardCandidates()) ids.push_back(card->id);
    EXPECT_THAT(ids, ElementsAre(5, 8));

    player->cards = {{21, 1}, {45, 1}};  // one of each is all that he may ever get
    for (int once : {21, 45}) GameUtil::RecordAcquiredCard(player, once);
    EXPECT_FALSE(cards.CheckCardCanUse(static_cast<int>(CardType::Copy)));
}

// --- What chance may choose from.

TEST_F(CardRulesTest, AnAdventureLeadsToCitiesFirst) {
    const auto keepOnly = [this](std::vector<int> free) {
        for (auto& plot : plots.PlotDatas()) plot->owner = 2;
        for (int square : free) plots.GetPlotData(square)->owner = 0;
    };
    state.curRound = 5;
    player->curPos = 1;
    keepOnly({1, 2, 7, 28, 30});
    EXPECT_THAT(Ids(cards.GetAdventureCandidatePlots()), ElementsAre(2)) << "not the last side so early";
    keepOnly({1, 28, 30});
    EXPECT_THAT(Ids(cards.GetAdventureCandidatePlots()), ElementsAre(28, 30)) << "nothing else is left";
    keepOnly({1, 7, 34});
    EXPECT_THAT(Ids(cards.GetAdventureCandidatePlots()), ElementsAre(7)) << "no city is free";
    state.curRound = 11;
    EXPECT_THAT(Ids(cards.GetAdventureCandidatePlots()), ElementsAre(7, 34));
    keepOnly({1});
    EXPECT_TRUE(cards.GetAdventureCandidatePlots().empty());
}

TEST_F(CardRulesTest, ManyEmptySquaresAreOfferedFirst) {
    const auto pool = [this](std::vector<int> squares) {
        PlayerCardService::Plots list;
        for (int square : squares) list.push_back(plots.GetPlotData(square));
        return list;
    };
    EXPECT_TRUE(PlayerCardService::GetPreferredEmptyPlotPool(pool({1, 2, 3, 5, 6})).empty()) << "only five";
    EXPECT_THAT(Ids(PlayerCardService::GetPreferredEmptyPlotPool(pool({28, 29, 30, 32, 33, 35}))),
                ElementsAre(28, 29, 30, 32, 33, 35));
    auto mixed = pool({0, 28, 29, 30, 32, 33, 35, 5, 4});
    PlayerCardService::ApplyManyEmptyPlotPriority(mixed);
    EXPECT_EQ(mixed.front()->id, 5);
    EXPECT_EQ(mixed.size(), 9u);
}

TEST_F(CardRulesTest, ATeleportOffersThree) {
    player->curPos = 6;
    state.curRound = 5;
    std::set<int> seen;
    for (int i = 0; i < 300; ++i) {
        const auto offered = cards.GetRandomSixPlots();
        ASSERT_EQ(offered.size(), 3u);
        int special = 0;
        for (auto& plot : offered) {
            seen.insert(plot->id);
            special += !plot->CanUpOrDownType();
        }
        EXPECT_EQ(special, 1);
        EXPECT_EQ(std::set(offered.begin(), offered.end()).size(), 3u);
    }
    for (int never : {4, 6, 13, 22, 27, 28, 35}) EXPECT_FALSE(seen.contains(never)) << never;
    EXPECT_GT(seen.size(), 20u);
}

TEST_F(CardRulesTest, ATornadoTurnsWhoIsTurnedBack) {
    EXPECT_EQ(PlayerCardService::GetTornadoReverseRounds(0, true, 1), 1);
    EXPECT_EQ(PlayerCardService::GetTornadoReverseRounds(0, false, 1), 2);
    EXPECT_EQ(PlayerCardService::GetTornadoReverseRounds(2, false, 1), 0);
}

TEST_F(CardRulesTest, TentaclesReachOneSquareOfEveryStreet) {
    Own(third, 5, 1);
    Own(third, 8, 4);
    Own(other, 10, 2);
    Own(other, 11, 4);
    for (int i = 0; i < 20; ++i) {
        const auto reached = third->CardService().GetCrazyOctopusTentaclePlots();
        ASSERT_EQ(reached.size(), 8u);
        for (int street = 1; street <= 8; ++street)
            EXPECT_EQ(reached[static_cast<std::size_t>(street - 1)]->Config()->contry, street);
        EXPECT_EQ(reached[1]->id, 5) << "its own, while it can rise";
        EXPECT_EQ(reached[2]->id, 10) << "or else somebody's";
    }
    const std::pair<int, int> starts[] = {{0, 1}, {5, 2}, {7, 2}, {34, 8}, {27, 1}};
    for (auto [square, street] : starts) {
        third->curPos = square;
        EXPECT_EQ(third->CardService().GetCrazyOctopusTentacleStartStreetCountry(), street) << square;
    }
}

}  // namespace
}  // namespace Zantor
