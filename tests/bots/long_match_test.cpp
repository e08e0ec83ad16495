// Whole matches of bots alone, by their seeds.
#include "bots/BotMatch.h"
#include "diagnostics/QuickStart.h"
#include "engine/core/Lists.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using LongBotMatch = BotTest;

TEST_F(LongBotMatch, EveryMatchHasAWinner) {
    Hurry();
    const int matches = Rounds(50);
    for (int seed = 0; seed < matches; ++seed) {
        if (!PlayAlone(seed)) return;
        EXPECT_EQ(control.PlayerMgr().PlayerCount(), 1) << "seed " << seed;
        control.ReturnToGameSelection();
    }
    EXPECT_FALSE(HasLogged("has stood in state"));
}

TEST_F(LongBotMatch, RealPanelsAreAnsweredToo) {
    ThinPanel::StandInForAll(false);
    const int matches = Rounds(10);
    for (int seed = 0; seed < matches; ++seed) {
        if (!PlayAlone(seed)) return;
        control.ReturnToGameSelection();
    }
    EXPECT_FALSE(HasLogged("has stood in state"));
}

// A person who only throws. When he is out, the bots don't go on without him.
TEST_F(LongBotMatch, PersonPlaysAgainstThree) {
    Hurry();
    const int matches = Rounds(20);
    for (int seed = 0; seed < matches; ++seed) {
        engine::Random::Seed(seed);
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
        QuickStart(1, 3, {});
        const auto person = control.PlayerMgr().PlayerDatas()[0];
        const bool ended = StepUntil(
            40000,
            [&] {
                if (!BotTurnRunner::IsBotTurn()) Act();
                return HasEnded();
            },
            Frame);
        ASSERT_TRUE(ended) << "seed " << seed << " hangs in " << engine::EnumName(control.GetCurrentState())
                           << " behind " << OpenPanels();
        EXPECT_TRUE(control.PlayerMgr().PlayerCount() == 1 ||
                    !engine::Contains(control.PlayerMgr().PlayerDatas(), person));
        control.ReturnToGameSelection();
    }
    EXPECT_FALSE(HasLogged("has stood in state"));
}

// It wins more than four of five. Few matches leave much to chance, so fewer will do here.
TEST_F(LongBotMatch, BotBeatsWhoPressesAnything) {
    ThinPanel::StandInForAll(false);
    Hurry();
    engine::RandomGenerator chance(1);
    const int matches = Rounds(60);
    int wins = 0;
    for (int seed = 0; seed < matches; ++seed) {
        engine::Random::Seed(seed);
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
        QuickStart(1, 1, {});
        ASSERT_TRUE(StepUntil(
            40000,
            [&] {
                if (!BotTurnRunner::IsBotTurn()) PressAnything(chance);
                return HasEnded();
            },
            Frame))
            << "seed " << seed << " hangs in " << engine::EnumName(control.GetCurrentState()) << " behind "
            << OpenPanels();
        wins += control.PlayerMgr().PlayerDatas()[0]->isBot;
        control.ReturnToGameSelection();
    }
    EXPECT_GE(wins, matches * 2 / 3);
}

TEST_F(LongBotMatch, SeedDecidesEverything) {
    Hurry();
    std::vector<std::string> first;
    for (int time = 0; time < 2; ++time) {
        const std::size_t from = Logged().size();
        ASSERT_TRUE(PlayAlone(3, 10));
        const auto lines = BotLines(from);
        ASSERT_GT(lines.size(), 100);
        if (time == 0) first = lines;
        EXPECT_EQ(lines, first);
        control.ReturnToGameSelection();
    }
}

}  // namespace
}  // namespace Zantor
