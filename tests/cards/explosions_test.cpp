// Bombs, mines and traps: who is hit by what, and for how long.
#include "cards/CardTest.h"
#include "foundation/CoroutineCaller.h"

namespace Zantor {
namespace {

class ExplosionsTest : public CardTest {
protected:
    using Players = PlayerCardService::Players;

    void NewGame(std::vector<int> squares) {
        if (player) control.ReturnToGameSelection();
        ASSERT_NO_FATAL_FAILURE(BeginGame(static_cast<int>(squares.size())));
        for (std::size_t i = 0; i < squares.size(); ++i) {
            Stand(players[i], squares[i]);
            players[i]->cash = 1000;
        }
    }
    PlayerCardService& Cards() const { return player->CardService(); }
};

// --- The chain.

// Where a move ends, what the explosion sets off is listed apart; where a turn begins, it is not.
TEST_F(ExplosionsTest, AMineSetsOffWhatIsCarried) {
    for (bool arriving : {false, true}) {
        SCOPED_TRACE(arriving);
        ASSERT_NO_FATAL_FAILURE(NewGame({10, 10, 11}));
        player->DingShiZhaDanRemainStep = 3;
        Plot(10)->isHasDilei = true;
        Players hit, shielded, chainHit, chainShielded;
        if (arriving)
            Cards().ActiveDilei(Plot(10), hit, shielded, chainHit, chainShielded);
        else
            Cards().ActiveDilei(Plot(10), hit, shielded);
        EXPECT_EQ(player->restRoundByDingShiZhaDan, 2) << "as its bearer, and by the blast";
        EXPECT_EQ(players[1]->restRoundByDingShiZhaDan, 1);
        for (int i : {0, 1}) EXPECT_EQ(players[i]->restRoundByDilei, 2);
        EXPECT_EQ(players[2]->TotalRestRound(false), 0);
        EXPECT_THAT(hit, testing::UnorderedElementsAre(player, players[1]));
        if (arriving) EXPECT_THAT(chainHit, testing::UnorderedElementsAre(player, players[1]));
        EXPECT_TRUE(shielded.empty() && chainShielded.empty());
        EXPECT_EQ(HasLogged("伤害，来源：直接爆炸"), arriving);
        EXPECT_FALSE(Plot(10)->isHasDilei);
    }
}

// The shield takes the first explosion; what that sets off hits.
TEST_F(ExplosionsTest, TrapsOfASquareGoOffOneAfterTheOther) {
    ASSERT_NO_FATAL_FAILURE(NewGame({10, 10, 11}));
    player->BaoHuZhaoRound = 1;
    player->DingShiZhaDanRemainStep = 2;
    Plot(10)->isHasDilei = Plot(10)->isHasZhaDanMaiRu = Plot(10)->isHasZhaYaoBao = true;
    Players hit, shielded, chainHit, chainShielded;
    Cards().ActiveZhaYaoBao(Plot(10), hit, shielded, chainHit, chainShielded);
    EXPECT_EQ(player->BaoHuZhaoRound, 0);
    EXPECT_EQ(player->DingShiZhaDanRemainStep, 0) << "it disarms what he carries";
    EXPECT_THAT(shielded, testing::ElementsAre(player));
    EXPECT_THAT(hit, testing::ElementsAre(players[1]));
    EXPECT_THAT(chainHit, testing::UnorderedElementsAre(player, players[1]));
    EXPECT_EQ(player->restRoundZhaYaoBao, 0);
    EXPECT_EQ(player->restRoundByDilei, 2);
    EXPECT_EQ(player->restRoundByDingShiZhaDan, 1);
    EXPECT_FALSE(Plot(10)->isHasDilei || Plot(10)->isHasZhaDanMaiRu || Plot(10)->isHasZhaYaoBao);

    PlayerCardService::MergeDetonation(hit, shielded, chainHit, chainShielded);
    EXPECT_THAT(hit, testing::UnorderedElementsAre(player, players[1]));
    EXPECT_TRUE(shielded.empty()) << "who was hit isn't shown as shielded";
}

// --- Cards that explode.

TEST_F(ExplosionsTest, AMissileHitsASideOfTheBoard) {
    ASSERT_NO_FATAL_FAILURE(NewGame({33, 30, 27, 26}));
    EXPECT_THAT(Cards().GetDaoDanLineSquares(30),
                testing::ElementsAre(27, 28, 29, 30, 31, 32, 33, 34, 35, 0));
    EXPECT_EQ(Cards().GetDaoDanLineSquares(9).size(), 19u) << "both sides of a corner";
    EXPECT_EQ(Cards().GetDaoDanLineSquares(0).size(), 19u);
    players[1]->DingShiZhaDanRemainStep = 2;  // explodes before the light gets to who has fired
    ASSERT_TRUE(Use(CardType::DaoDan));
    EXPECT_EQ(player->TotalRestRound(false), 0);
    EXPECT_EQ(players[1]->restRoundByDaoDan, 1);
    EXPECT_EQ(players[1]->restRoundByDingShiZhaDan, 2);
    EXPECT_EQ(players[2]->restRoundByDaoDan, 1);
    EXPECT_EQ(players[3]->TotalRestRound(false), 0);
}

TEST_F(ExplosionsTest, AThrownBombHitsOnlyItsTarget) {
    ASSERT_NO_FATAL_FAILURE(NewGame({5, 10, 10}));
    players[1]->BaoHuZhaoRound = 1;
    for (int rounds : {0, 1}) {
        ASSERT_TRUE(Use(CardType::TouZhiZhaDan));
        EXPECT_EQ(players[1]->restRoundByZhaDan, rounds);
        EXPECT_EQ(players[1]->BaoHuZhaoRound, 0);
    }
    EXPECT_EQ(players[2]->TotalRestRound(false), 0);
}

TEST_F(ExplosionsTest, AMeteorHitsTheNextStreet) {
    const struct {
        int from;
        bool reversed;
        std::vector<int> squares;
    } cases[] = {
        {1, false, {5, 6, 7, 8}},      {1, true, {32, 33, 34, 35}}, {35, false, {1, 2, 3}},
        {7, false, {10, 11, 12}},      {9, false, {10, 11, 12}},    {9, true, {5, 6, 7, 8}},
        {10, false, {14, 15, 16, 17}},
    };
    ASSERT_NO_FATAL_FAILURE(NewGame({1, 6, 7}));
    for (auto& [from, reversed, squares] : cases) {
        player->curPos = from;
        player->FanZhuanRound = reversed ? 1 : 0;
        std::vector<int> street;
        for (auto& plot : Cards().GetYunShiStreetPlots()) street.push_back(plot->id);
        EXPECT_EQ(street, squares) << "from " << from;
    }
    ASSERT_NO_FATAL_FAILURE(NewGame({1, 6, 7}));
    Own(player, 5, 2);
    players[2]->BaoHuZhaoRound = 1;
    ASSERT_TRUE(Use(CardType::YunShi));
    EXPECT_EQ(Plot(5)->level, 0);
    EXPECT_EQ(players[1]->restRoundByYunShi, 2);
    EXPECT_EQ(players[2]->restRoundByYunShi, 0);
}

// It falls on 20 of the 35 other squares, so that about one round in three spares somebody.
TEST_F(ExplosionsTest, HailFreezesWhoeverItHits) {
    ASSERT_NO_FATAL_FAILURE(NewGame({5, 5, 10, 20}));
    constexpr int Rounds = 100;
    int frozen = 0, shielded = 0;
    for (int round = 0; round < Rounds; ++round) {
        players[2]->restRoundByFreeze = 0;
        players[3]->BaoHuZhaoRound = 1;
        ASSERT_TRUE(Use(CardType::Freeze));
        EXPECT_TRUE(players[2]->restRoundByFreeze == 0 || players[2]->restRoundByFreeze == 2);
        frozen += players[2]->restRoundByFreeze > 0;
        shielded += players[3]->BaoHuZhaoRound == 0;
    }
    for (const int hits : {frozen, shielded}) EXPECT_NEAR(hits, Rounds * 20 / 35.0, 20);
    for (const int spared : {0, 1, 3}) EXPECT_EQ(players[spared]->restRoundByFreeze, 0) << spared;
}

// --- Traps on the way.

TEST_F(ExplosionsTest, TrapsOnTheWayStopAMove) {
    const struct {
        const char* name;
        bool PlotData::* trap;
        int rests, cardsLeft;
    } cases[] = {
        {"roadblock", &PlotData::isHasLuZhang, 0, 2},
        {"explosive pack", &PlotData::isHasZhaYaoBao, 1, 2},
        {"wire", &PlotData::isHasBanDao, 0, 1},
    };
    for (auto& [name, trap, rests, cardsLeft] : cases) {
        SCOPED_TRACE(name);
        ASSERT_NO_FATAL_FAILURE(NewGame({10, 20, 20}));
        player->cash = 0;  // nothing is bought
        player->cards = {{24, 2}};
        (*Plot(12)).*trap = true;
        StepFor(1);  // the introduction comes first
        control.MainProcedureDiceResult(2, 3);
        ASSERT_TRUE(StepUntil(
            20, [&] { return Now() == State::WaitMovePiece; }, Frame))
            << "hangs in " << engine::EnumName(Now());
        EXPECT_EQ(player->nextPos, 12);
        EXPECT_EQ(player->restRoundZhaYaoBao, 0) << "not before the piece stands there";
        EXPECT_EQ(Count(24), 2);
        ASSERT_TRUE(PlayTurnOn());
        EXPECT_EQ(player->curPos, 12);
        EXPECT_EQ(player->restRoundZhaYaoBao, rests);
        EXPECT_EQ(Count(24), cardsLeft);
        EXPECT_FALSE((*Plot(12)).*trap);
    }
}

// Also of one that a card has begun, now or in an earlier turn.
TEST_F(ExplosionsTest, TrapsStopForcedMoves) {
    for (const bool hasWire : {false, true}) {
        SCOPED_TRACE(hasWire);
        ASSERT_NO_FATAL_FAILURE(NewGame({10, 20, 20}));
        player->cash = 0;
        (hasWire ? Plot(12)->isHasBanDao : Plot(12)->isHasZhaYaoBao) = true;
        player->cards = {{24, 1}, {static_cast<int>(CardType::Banana), 1}};
        ASSERT_TRUE(Use(CardType::Banana));
        EXPECT_EQ(Now(), State::WaitMovePiece);
        ASSERT_TRUE(PlayTurnOn());
        EXPECT_EQ(callbacks, 1);
        EXPECT_EQ(player->curPos, 12);
        EXPECT_EQ(player->restRoundZhaYaoBao, hasWire ? 0 : 1);
        EXPECT_EQ(Count(24), hasWire ? 0 : 1);
    }
}

// A forced move from an earlier turn begins by itself. A throw doesn't count while its trap is shown.
TEST_F(ExplosionsTest, NobodyThrowsDuringAForcedMove) {
    ASSERT_NO_FATAL_FAILURE(NewGame({10, 20, 20}));
    player->cash = 0;
    player->WuGuiRound = 1;
    Plot(11)->isHasLuZhang = true;
    StepFor(1);  // the introduction comes first
    control.ChangeGameState(State::EnterRound);
    ASSERT_TRUE(StepUntil(20, [&] { return player->nextPos == 11; }, Frame));
    control.MainProcedureDiceResult(2, 3);
    ASSERT_TRUE(PlayTurnOn());
    EXPECT_EQ(player->curPos, 11);
}

TEST_F(ExplosionsTest, ATimeBombGoesOffAtTheEndOfATurn) {
    ASSERT_NO_FATAL_FAILURE(NewGame({10, 20, 20}));
    player->cash = 0;
    for (auto& [before, rests] : std::map<int, int, std::greater<>>{{2, 0}, {1, 1}}) {
        player->DingShiZhaDanRemainStep = before;
        const auto countdown = CoroutineCaller::Instance()->Call(Cards().SettleTimeBombOnTurnEnd());
        EXPECT_EQ(countdown.IsRunning(), before == 1) << "it waits until everybody has seen it";
        ASSERT_TRUE(StepUntil(5, [&] { return !countdown.IsRunning(); }, Frame));
        EXPECT_EQ(player->DingShiZhaDanRemainStep, before - 1);
        EXPECT_EQ(player->restRoundByDingShiZhaDan, rests);
    }
}

// --- The duck's mines.

TEST_F(ExplosionsTest, TheFeeIsAsTheSettingSays) {
    const struct {
        const char* setting;
        int uses, minimum, maximum;
    } cases[] = {
        {"40,80", 0, 40, 80},
        {" 5 , 6 ", 3, 305, 306},
        {"80,40", 0, 40, 80},
        {"7", 0, 40, 80},
        {"-1,5", 0, 40, 80},
        {"a,5", -2, 40, 80},
        {"0,2147483647", 1, 100, INT_MAX},
    };
    for (auto& [setting, uses, minimum, maximum] : cases) {
        SCOPED_TRACE(setting);
        Set("BombDuckTrapCashLimit", setting);
        int least = 0, most = 0;
        PlayerCardService::GetBombDuckTrapFeeRange(uses, least, most);
        EXPECT_EQ(least, minimum);
        EXPECT_EQ(most, maximum);
        for (int i = 0; i < 20; ++i)
            EXPECT_THAT(PlayerCardService::CalculateBombDuckTrapFee(uses),
                        testing::AllOf(testing::Ge(minimum), testing::Le(maximum)));
    }
}

TEST_F(ExplosionsTest, ARichDuckStaysRich) {
    ASSERT_NO_FATAL_FAILURE(NewGame({10, 20, 20}));
    players[1]->cash = INT_MAX - 10;
    EXPECT_EQ(PlayerCardService::TransferBombDuckTrapFee(player, players[1], 70), 70);
    EXPECT_EQ(players[1]->cash, INT_MAX);
}

TEST_F(ExplosionsTest, WhoStepsOnADucksMinePaysOrGoesBroke) {
    Set("BombDuckTrapCashLimit", "70,70");
    for (int cash : {70, 30}) {
        SCOPED_TRACE(cash);
        ASSERT_NO_FATAL_FAILURE(NewGame({10, 20, 20}));
        const Player duck = control.PlayerMgr().GetPlayerDataByRoleId(RoleId::BombDuck);
        ASSERT_NE(duck, player);
        player->cash = cash;
        Plot(10)->bombDuckDileiOwnerRoleId = duck->roleId;
        int closed = 0;
        EXPECT_TRUE(Cards().ActiveBombDuckDilei(Plot(10), [&] { ++closed; }, true));
        EXPECT_EQ(player->cash, 0);
        EXPECT_EQ(duck->cash, 1000 + cash);
        EXPECT_FALSE(Plot(10)->IsHasBombDuckDiLei());
        StepFor(1);
        EXPECT_EQ(closed, cash == 70 ? 1 : 0);
        if (cash == 30) EXPECT_TRUE(StepUntil(60, [&] { return Data().goBrokePlayers.size() == 1; }, Frame));
    }
}

}  // namespace
}  // namespace Zantor
