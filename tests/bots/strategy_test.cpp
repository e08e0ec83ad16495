#include "bots/BoardTest.h"
#include "bots/BotStrategy.h"
#include "bots/BotStrategySettings.h"
#include "cards/PlayerCardService.h"
#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "foundation/config/ConfigRecords.h"
#include "game/model/TreasureCardService.h"
#include "support/Rounds.h"
#include "ui/panels/cards/UISelectPlotParam.h"

namespace Zantor {
namespace {

using testing::ElementsAre;
using testing::FloatEq;
using testing::HasSubstr;
using Card = CardType;

class BotStrategyTest : public BoardTest {
protected:
    static constexpr float Never = BotStrategy::Never, None = BotStrategy::None;

    Card Choose(std::set<int> attempted = {}) const {
        return static_cast<Card>(BotStrategy::ChooseCard(bot, attempted));
    }
    static const CardItem* Item(Card card) {
        return ConfigMgr::Instance()->GetCardItem(static_cast<int>(card));
    }
    float Score(Card card) const { return BotStrategy::UseCardScore(bot, Item(card)); }
    std::string Decision() const {
        for (auto line = Logged().rbegin(); line != Logged().rend(); ++line)
            if (line->text.find("决策：") != std::string::npos) return line->text;
        return "";
    }
};

constexpr Card Throw{};

// --- Boards whose best move is plain to any player

TEST_F(BotStrategyTest, TakesATaxiToTheLastSquareOfItsStreet) {
    Begin({4, 2});
    Own(bot, {10, 11});
    bot->curPos = 9;
    Hold(bot, {Card::DaChe, Card::WuGui});
    EXPECT_EQ(Choose(), Card::DaChe);
    EXPECT_EQ(Choose({static_cast<int>(Card::DaChe)}), Throw) << "the tortoise leads to its own square";

    // It gets off there, too.
    UISelectPlotParam request;
    request.isMovementDestination = true;
    const auto ahead = bot->CardService().GetBotPlotCandidates(Card::DaChe);
    const int best =
        BotStrategy::BestIndex(ahead, [&](auto& plot) { return BotStrategy::PlotScore(bot, plot, request); });
    EXPECT_EQ(ahead.at(static_cast<std::size_t>(best))->id, 12);
}

TEST_F(BotStrategyTest, CreepsPastAStreetThatWouldRuinIt) {
    Begin({4, 2});
    Own(save->playerDatas[1], {28, 29, 30, 32, 33, 35}, 4);
    bot->curPos = 23;
    bot->cash = 900;
    Hold(bot, {Card::WuGui});
    EXPECT_EQ(Choose(), Card::WuGui);
    bot->curPos = 28;  // one further is ruin, too
    EXPECT_EQ(Choose(), Throw);
}

TEST_F(BotStrategyTest, BuysTheLastSquareOfItsStreetByForce) {
    Begin({4, 2});
    const Player rival = save->playerDatas[1];
    Own(bot, {28, 29}, 3);
    Own(rival, {30}, 3);
    Hold(bot, {Card::QiangMai});
    bot->curPos = 30;
    EXPECT_EQ(Choose(), Card::QiangMai);
    EXPECT_THAT(Decision(), HasSubstr("地产"));
    bot->cash = 400;
    EXPECT_EQ(Choose(), Throw) << "it would have nothing left for rents";
}

TEST_F(BotStrategyTest, RaisesItsOwnStreetAndLowersThatOfOthers) {
    Begin({4, 2});
    const Player rival = save->playerDatas[1];
    Own(bot, {10, 11, 12}, 1);
    Own(rival, {14, 15, 17}, 3);
    rival->curPos = 4;
    Hold(bot, {Card::StreetUp, Card::StreetDown});
    bot->curPos = 11;
    EXPECT_EQ(Choose(), Card::StreetUp);
    bot->curPos = 15;
    EXPECT_EQ(Choose(), Card::StreetDown);
}

TEST_F(BotStrategyTest, ShieldsAreForTheStrongAndBombsForTheUnshielded) {
    Begin({4, 2, 1, 3});
    const Player strong = save->playerDatas[1], weak = save->playerDatas[2];
    Own(strong, {1, 2, 3, 5, 6, 8}, 3);
    const auto target = [&] {
        return save->playerDatas.at(
            static_cast<std::size_t>(BotStrategy::BestIndex(save->playerDatas, [&](auto& player) {
                return BotStrategy::TargetScore(bot, player, Item(Card::TouZhiZhaDan));
            })));
    };
    EXPECT_EQ(target(), strong);
    Hold(bot, {Card::TouZhiZhaDan});
    EXPECT_EQ(Choose(), Card::TouZhiZhaDan);
    for (auto& player : save->playerDatas) player->BaoHuZhaoRound = player != bot;
    EXPECT_EQ(Choose(), Throw);
    EXPECT_EQ(BotStrategy::TargetScore(bot, bot, Item(Card::Lucky)), 1000);
    EXPECT_EQ(BotStrategy::TargetScore(bot, weak, Item(Card::Lucky)), -1000);
    EXPECT_EQ(BotStrategy::TargetScore(bot, weak, Item(Card::TingLiu)), Never);
}

TEST_F(BotStrategyTest, KeepsWhatItMayOwe) {
    Begin({4, 2});
    const auto buys = [&](int square) {
        return BotStrategy::ShouldBuyPlot(bot, plots.GetPlotData(square), plots.GetBuyPrice(square));
    };
    EXPECT_TRUE(buys(35));
    Row(&ConfigMgr::mPlotItemList, 29).passExpens = 1500;
    Own(save->playerDatas[1], {29});
    EXPECT_FALSE(buys(35)) << "640 of 2000 when a stop may cost 1500";
    Own(bot, {32, 33});
    EXPECT_TRUE(buys(35)) << "a whole street is worth the risk";
    EXPECT_FALSE(BotStrategy::ShouldBuyPlot(bot, nullptr, 0));

    EXPECT_EQ(BotStrategy::ShopScore(bot, Item(Card::Devil), 0), None);
    EXPECT_GT(BotStrategy::ShopScore(bot, Item(Card::DaChe), 100), 0);
    EXPECT_EQ(BotStrategy::ShopScore(bot, Item(Card::DaChe), 250), None) << "too dear";
}

// A rich one, with whatever makes a card worth having: a square to raise, a card to copy, a barrier ahead.
TEST_F(BotStrategyTest, MayWantWhateverTheShopSells) {
    Begin({4, 2});
    bot->cash = 20000;
    bot->curPos = 18;
    Own(bot, {28, 29, 30});
    Plot(20).isHasLuZhang = true;
    Hold(bot, {Card::Lucky});
    for (auto& card : ConfigMgr::Instance()->mCardList->Cards)
        if (card.cardShopPool)
            EXPECT_GT(BotStrategy::ShopScore(bot, &card, card.buyPrice), None)
                << card.name2 << " is too dear";
}

// --- The order of decisions

TEST_F(BotStrategyTest, WishesFirstAndPreparesBeforeItActs) {
    Begin({4, 2});
    Own(bot, {10, 11});
    bot->curPos = 9;
    Hold(bot, {Card::DaChe, Card::Copy, Card::Wish});
    EXPECT_EQ(Choose(), Card::Wish);
    EXPECT_THAT(Decision(), HasSubstr("优先使用许愿卡"));
    EXPECT_EQ(Choose({50}), Card::Copy);
    EXPECT_EQ(Choose({50, 54}), Card::DaChe);
    EXPECT_EQ(Choose({50, 54, 1}), Throw);
    EXPECT_THAT(Decision(), HasSubstr("掷骰子（无划算用卡，掷骰路线期望"));
    bot->cards[1].count = 0;
    EXPECT_EQ(Choose({50}), Card::DaChe);
}

TEST_F(BotStrategyTest, TheOctopusRaisesItsStreetsWithItsUltimate) {
    Begin({3, 2});
    Own(bot, {10, 11, 12}, 1);
    bot->curPos = 11;
    bot->cards = {{static_cast<int>(Card::PlotUp), 1}, {1003, 1}};
    EXPECT_EQ(static_cast<int>(Choose()), 1003);
    // It may raise a square twice, and upper levels bring more: a card that leads up to them goes first.
    bot->cards[0].id = static_cast<int>(Card::StreetUp);
    EXPECT_EQ(Choose(), Card::StreetUp);
    EXPECT_THAT(Decision(), HasSubstr("大招收益+"));
}

TEST_F(BotStrategyTest, TheFrogsUltimateEndsWhereAPieceMustStop) {
    Begin({1, 2});
    bot->curPos = 9;
    Own(bot, {10, 11});
    int steps = 0;
    BotStrategy::FrogSkillPlan(bot, steps);
    EXPECT_EQ(steps, 3) << "it completes the street and goes on buying";
    Plot(11).isHasLuZhang = true;
    BotModel::Invalidate();
    BotStrategy::FrogSkillPlan(bot, steps);
    EXPECT_EQ(steps, 1) << "two stops on the way to it are better than one";

    bot->cards = {{1001, 1}};
    EXPECT_EQ(static_cast<int>(Choose()), 1001);
    bot->GuanXingRound = 1;
    EXPECT_EQ(Choose(), Throw) << "a move card is in force";
}

TEST_F(BotStrategyTest, TheRabbitStealsWhenItHasRoom) {
    Begin({4, 2, 1, 3});
    bot->cards = {{1004, 1}};
    EXPECT_EQ(Choose(), Throw) << "nobody has a card";
    Hold(save->playerDatas[1], {Card::Lucky});
    EXPECT_EQ(static_cast<int>(Choose()), 1004);
}

// --- Reckoning

TEST_F(BotStrategyTest, Expectations) {
    EXPECT_THAT(BotStrategy::ExpectedMaxOfThree({4, 2, 3, 1}), FloatEq(3.75f));
    EXPECT_EQ(BotStrategy::ExpectedMaxOfThree({2, 3, 1}), 3);
    EXPECT_EQ(BotStrategy::ExpectedMaxOfThree({}), 0);

    const auto draws = BotStrategy::WeightedExpectedMaxOfDraws;
    EXPECT_EQ(draws({1, 5, 2}, {1, 1, 1}, 3), 5);
    EXPECT_EQ(draws({1, 5, 2, 4}, {0, 0, 0, 0}, 3), None);
    EXPECT_THAT(draws({4, 2, 3, 1}, {1, 1, 1, 1}, 3), FloatEq(3.75f)) << "the same as three at once";
    EXPECT_THAT(draws({1, 10}, {3, 1}, 1), FloatEq(3.25f));
}

TEST_F(BotStrategyTest, CornersLieOnTwoSides) {
    EXPECT_THAT(BotStrategy::SidesOf(0), ElementsAre(0, 3));
    EXPECT_THAT(BotStrategy::SidesOf(9), ElementsAre(1, 0));
    EXPECT_THAT(BotStrategy::SidesOf(27), ElementsAre(3, 2));
    EXPECT_THAT(BotStrategy::SidesOf(-1), ElementsAre(3));
}

TEST_F(BotStrategyTest, ABarrierIsWorthWhatItCostsOthers) {
    Begin({2, 1});
    const Player rival = save->playerDatas[1];
    rival->curPos = 20;
    EXPECT_EQ(BotStrategy::BlockGain(bot, 33), 0) << "out of reach";
    Own(bot, {28, 29, 30}, 4);
    EXPECT_GT(BotStrategy::BlockGain(bot, 28), 50);
    Plot(33).bombDuckDileiOwnerRoleId = bot->roleId;
    EXPECT_EQ(BotStrategy::BlockGain(bot, 33), -60) << "its own mine would go";
}

TEST_F(BotStrategyTest, TheDevilIsNoGift) {
    Begin({4, 2});
    EXPECT_THAT(BotStrategy::RewardCardScore(bot, Item(Card::Devil)), FloatEq(-470));
    EXPECT_EQ(BotStrategy::RewardCardScore(bot, nullptr), None);
    bot->cards = {{static_cast<int>(Card::PlotUp), 2}, {1004, 1}, {3, 1}};
    EXPECT_THAT(BotStrategy::HandIds(bot), ElementsAre(8, 8, 3));
    EXPECT_THAT(BotStrategy::HandIds(bot, 8), ElementsAre(8, 3));
    EXPECT_EQ(BotStrategy::KeepValue(bot, 54), 180);
    Hold(bot, {Card::Devil, Card::Copy});
    EXPECT_EQ(BotStrategy::KeepValue(bot, 54), 40);
}

// --- Any board

class LongBotBoards : public BotStrategyTest {
protected:
    template <class... Numbers>
    static int OneOf(Numbers... numbers) {
        const std::array all{numbers...};
        return all[static_cast<std::size_t>(engine::Random::Range(0, static_cast<int>(all.size())))];
    }
    static bool Rarely() { return engine::Random::Range(0, 12) == 0; }

    // Whatever a saved game may hold.
    void LayOut() {
        std::vector roles{1, 2, 3, 4};
        engine::Random::Shared().Shuffle(roles);
        roles.resize(static_cast<std::size_t>(engine::Random::Range(2, 5)));
        save->playerDatas.clear();
        plots.ResetPlotData();
        Begin(roles);
        state.curRound = engine::Random::Range(1, 40);
        state.priceIndex = OneOf(100, 130, 250);
        state.housePriceBubbleRound = Rarely();
        state.publicTreasureSquares = {engine::Random::Range(0, 36), engine::Random::Range(0, 36)};
        for (auto& plot : save->plotDatas) {
            if (PlotMgr::IsStreetPlot(plot) && !Rarely()) {
                plot->owner = OneOf(0, roles[0], roles[1], roles.back());
                plot->level = engine::Random::Range(0, 5);
            }
            for (bool PlotData::* trap : {&PlotData::isHasLuZhang, &PlotData::isHasBanDao,
                                          &PlotData::isHasDilei, &PlotData::isHasZhaYaoBao})
                (*plot).*trap = Rarely();
            plot->bombDuckDileiOwnerRoleId = Rarely() ? RoleId::BombDuck : 0;
            plot->tourismSeasonRound = plot->xieYeRound = Rarely();
        }
        for (auto& player : save->playerDatas) {
            player->cash = OneOf(0, 300, 1500, 6000, 2000000000);
            player->invest = OneOf(0, 700);
            player->curPos = engine::Random::Range(0, 36);
            player->roleChargeProgress = engine::Random::Range(0, 10);
            for (int PlayerData::* rounds :
                 {&PlayerData::FanZhuanRound, &PlayerData::GuanXingRound, &PlayerData::DoubleStepRound,
                  &PlayerData::BaoHuZhaoRound, &PlayerData::nextDiceAddStep,
                  &PlayerData::misfortuneRemainRound, &PlayerData::plotAppreciationRound,
                  &PlayerData::restRoundByDilei, &PlayerData::FreePassRound})
                (*player).*rounds = Rarely() ? engine::Random::Range(1, 9) : 0;
            for (int i = engine::Random::Range(0, 6); i > 0; --i)
                player->cards.push_back({engine::Random::Range(1, LastCard() + 1), 1});
            if (engine::Random::Range(0, 3) == 0) player->cards.push_back({1000 + player->roleId, 1});
            if (Rarely()) {
                player->hasPetBarrier = true;
                player->petBarrierPos = engine::Random::Range(0, 36);
            }
        }
        plots.RebuildPlayerPlotReferences(save->playerDatas);
        BotModel::Invalidate();
    }

    // All that a bot may be asked.
    std::map<std::string, float> AllScores() {
        std::map<std::string, float> scores;
        BotModel::Invalidate();
        UISelectPlotParam request;
        for (int card = 0; card <= LastCard() + 1; ++card) {
            const std::string name = std::to_string(card);
            scores[name] = Score(static_cast<Card>(card));
            const CardItem* item = Item(static_cast<Card>(card));
            request.cardItem = item;
            scores[name + " kept"] = BotStrategy::KeepValue(bot, card);
            scores[name + " won"] = BotStrategy::RewardCardScore(bot, item);
            for (auto& player : save->playerDatas)
                scores[name + " at " + std::to_string(player->roleId)] =
                    BotStrategy::TargetScore(bot, player, item);
            for (auto& plot : {plots.GetPlotData(card % 36), plots.GetPlotData(card * 7 % 36)})
                scores[name + " on " + std::to_string(plot->id)] = BotStrategy::PlotScore(bot, plot, request);
        }
        int steps = 0;
        scores["frog"] = BotStrategy::FrogSkillPlan(bot, steps);
        return scores;
    }
};

TEST_F(LongBotBoards, ThinkingChangesNothingAndComesToTheSameEnd) {
    BotStrategySettings::Current().enableLogs = false;
    for (int round = 0; round < Rounds(1000); ++round) {
        SCOPED_TRACE(round);
        engine::Random::Seed(static_cast<std::uint64_t>(round));
        LayOut();
        const std::string game = engine::WriteJson(*save), chance = engine::Random::Shared().State();
        const Card card = Choose();
        EXPECT_EQ(Choose(), card);
        EXPECT_TRUE(card == Throw || bot->CardService().CheckCardCanUse(static_cast<int>(card)));
        ASSERT_EQ(engine::WriteJson(*save), game);
        ASSERT_EQ(engine::Random::Shared().State(), chance);
    }
}

TEST_F(LongBotBoards, ScoresDoNotDependOnTheSeats) {
    for (int round = 0; round < Rounds(200); ++round) {
        SCOPED_TRACE(round);
        engine::Random::Seed(static_cast<std::uint64_t>(round));
        LayOut();
        state.curRound = std::max(state.curRound, 2);  // the first seat's first turn has a rule of its own
        for (auto& player : save->playerDatas)         // the first one wins a tie
            player->cash = std::min(player->cash, 10000) + player->roleId;
        const auto scores = AllScores();
        std::reverse(save->playerDatas.begin(), save->playerDatas.end());
        state.curPlayerIndex = static_cast<int>(save->playerDatas.size()) - 1;
        for (const auto& [name, score] : AllScores()) {
            const float before = scores.at(name);
            EXPECT_FALSE(std::isnan(score)) << name;
            if (score != before) EXPECT_NEAR(score, before, 0.01 + std::abs(before) * 1e-4) << name;
        }
        state.curPlayerIndex = 0;
    }
}

}  // namespace
}  // namespace Zantor
