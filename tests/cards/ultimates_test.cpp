// The roles' ultimate cards, and lights that outlast a use.
#include "cards/CardTest.h"
#include "cards/CardUseAfterEffect.h"
#include "engine/media/Loudspeaker.h"
#include "game/model/RoleChargeUtil.h"

namespace Zantor {
namespace {

class UltimatesTest : public CardTest {
protected:
    void PlayAs(int roleId, int people = 4) {
        ASSERT_NO_FATAL_FAILURE(BeginGame(people));
        Play(roleId);
        Data().curPlayerIndex = player->index;
    }
};

TEST_F(UltimatesTest, TheFrogHopsThreeTimes) {
    ASSERT_NO_FATAL_FAILURE(PlayAs(RoleId::JumpFrog, 2));
    Set("SuperJumpAddCash", "70");
    Stand(player, 17);
    const int cash = player->cash;
    ASSERT_TRUE(Use(1001));
    EXPECT_EQ(player->cash, cash + 70);
    EXPECT_EQ(player->SuperSkipStep, 1) << "the first choice";
    std::vector<int> squares;
    ASSERT_TRUE(PlayUntil(200, [&] {
        if (squares.empty() || squares.back() != player->curPos) squares.push_back(player->curPos);
        return control.CurPlayerData() != player;
    }));
    EXPECT_THAT(squares, testing::ElementsAre(17, 18, 19, 20));
}

TEST_F(UltimatesTest, ATrapEndsTheHops) {
    for (bool PlotData::* trap : {&PlotData::isHasZhaYaoBao, &PlotData::isHasLuZhang}) {
        if (player) control.ReturnToGameSelection();
        ASSERT_NO_FATAL_FAILURE(PlayAs(RoleId::JumpFrog, 2));
        Stand(player, 18);
        player->cash = 0;
        (*Plot(20)).*trap = true;
        ASSERT_TRUE(Use(1001));
        ASSERT_TRUE(PlayUntil(200, [&] { return control.CurPlayerData() != player; }));
        EXPECT_EQ(player->curPos, 20);
        EXPECT_EQ(player->restRoundZhaYaoBao, trap == &PlotData::isHasZhaYaoBao ? 1 : 0);
        EXPECT_EQ(callbacks, 1);
    }
}

TEST_F(UltimatesTest, TheDuckMinesItsSide) {
    ASSERT_NO_FATAL_FAILURE(PlayAs(RoleId::BombDuck));
    Stand(player, 18);
    Plot(12)->isHasLuZhang = true;
    Plot(14)->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
    ASSERT_TRUE(Use(1002));
    EXPECT_EQ(Now(), State::WaitUsePropOrThrowDice);
    EXPECT_EQ(player->bombDuckSkillUseCount, 1);
    for (auto& plot : control.PlotMgr().PlotDatas())
        EXPECT_EQ(plot->IsHasBombDuckDiLei(), plot->id >= 10 && plot->id <= 17 && plot->id != 12) << plot->id;
    EXPECT_FALSE(player->bombDuckNextChargeDoubleLinePenalty);
    EXPECT_FALSE(player->CardService().CheckCardCanUse(1002)) << "no square is left to mine";
}

TEST_F(UltimatesTest, TheOctopusRaisesASquareOfEveryStreet) {
    ASSERT_NO_FATAL_FAILURE(PlayAs(RoleId::CrazyOctopus));
    Own(player, 1, 4);
    Own(player, 5, 1);
    Own(players[0], 10, 2);
    ASSERT_TRUE(Use(1003));
    EXPECT_EQ(Plot(1)->level, 4);
    EXPECT_GE(Plot(5)->level, 2) << "once more when it is lucky";
    EXPECT_EQ(Plot(10)->level, 3) << "somebody else's, too";
    int levels = 0;
    for (auto& plot : control.PlotMgr().PlotDatas()) levels += plot->level;
    EXPECT_EQ(levels, 4 + Plot(5)->level + 3);
}

TEST_F(UltimatesTest, TheRabbitTakesACardFromEverybody) {
    // The fewer play, the more the bank adds.
    for (int people : {4, 3}) {
        ASSERT_NO_FATAL_FAILURE(
            PlayAs(people == 4 ? int(RoleId::HackerRabbit) : int(RoleId::JumpFrog), people));
        if (people == 3) {
            player->roleId = RoleId::HackerRabbit;  // whom pieces have bound is no matter here
            PlayerServiceManager::Instance().Initialize(players);
        }
        std::vector<Player> others = players;
        std::erase(others, player);
        for (auto& other : others) other->cards = {{5, 1}, {8, 1}};
        others[0]->cards = {{1000 + others[0]->roleId, 1}};
        const std::size_t taken = others.size() - 1;
        ASSERT_TRUE(Use(1004));
        EXPECT_EQ(player->FinanceService().GetNormalCardCount(), int(taken) + (people == 3 ? 1 : 0));
        EXPECT_EQ(others[0]->FinanceService().GetCardCount(), 1) << "an ultimate stays";
        EXPECT_EQ(others[1]->FinanceService().GetCardCount(), 1);
        control.ReturnToGameSelection();
    }
}

TEST_F(UltimatesTest, AFullHandTakesNothingMore) {
    ASSERT_NO_FATAL_FAILURE(PlayAs(RoleId::HackerRabbit));
    Set("maxCardCount", "2");
    for (auto& other : players) other->cards = {{5, 1}};
    player->cards = {{8, 1}};
    ASSERT_TRUE(Use(1004));
    EXPECT_EQ(player->FinanceService().GetNormalCardCount(), 2);
    for (auto& other : players)
        if (other != player) EXPECT_EQ(other->FinanceService().GetCardCount(), 0) << "theirs are lost";
}

TEST_F(UltimatesTest, FilmsAreHeard) {
    std::vector<std::string> heard;
    for (const auto& [role, card] : {std::pair(RoleId::JumpFrog, 1001), std::pair(RoleId::CrazyOctopus, 1003),
                                     std::pair(RoleId::HackerRabbit, 1004)}) {
        ASSERT_NO_FATAL_FAILURE(PlayAs(role));
        Own(player, 5, 1);
        for (auto& other : players) other->cards = {{5, 1}};
        ASSERT_TRUE(Use(card)) << card;
        control.ReturnToGameSelection();
    }
    for (auto& sound : engine::Loudspeaker::Played())
        if (const auto at = sound.address.find("dazhao_"); at != std::string::npos)
            heard.push_back(sound.address.substr(at));
    EXPECT_THAT(
        heard, testing::ElementsAre("dazhao_tiaotiaowa.wav", "dazhao_fengzhangyu.wav", "dazhao_haiketu.wav"));
}

// --- Lights that go on when the use has ended.

struct Trace {
    std::vector<std::string> lines;
    engine::Routine Inner() {
        const engine::Finally end([this] { lines.push_back("inner ends"); });
        lines.push_back("inner");
        co_await engine::Seconds(100);
    }
    engine::Routine Outer() {
        const engine::Finally end([this] { lines.push_back("outer ends"); });
        co_await Inner();
    }
};

TEST_F(UltimatesTest, AfterEffectsEndWithTheTurnsState) {
    ASSERT_NO_FATAL_FAILURE(PlayAs(RoleId::JumpFrog));
    Trace trace;
    player->CardService().FinishCardUseWithAfterEffect(trace.Outer());
    EXPECT_THAT(trace.lines, testing::ElementsAre("inner"));
    StepFor(1);
    control.ChangeGameState(State::PickUpDices);
    EXPECT_THAT(trace.lines, testing::ElementsAre("inner", "inner ends", "outer ends"));
    CardUseAfterEffect::StopAll();
    EXPECT_EQ(trace.lines.size(), 3u);

    Data().curPlayerIndex = 1;  // the turn has passed
    Trace late;
    player->CardService().FinishCardUseWithAfterEffect(late.Outer());
    EXPECT_TRUE(late.lines.empty());
}

}  // namespace
}  // namespace Zantor
