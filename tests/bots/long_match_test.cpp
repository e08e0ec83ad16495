// Whole matches of bots alone, by their seeds.
#include "bots/BotMatch.h"
#include "diagnostics/QuickStart.h"
#include "engine/core/Files.h"
#include "engine/core/Json.h"
#include "engine/core/Lists.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using LongBotMatch = BotTest;

TEST_F(LongBotMatch, MatchesEndAndAreFair) {
    ThinPanel::StandInWhereNothingIsAsked();
    Hurry();
    const int matches = Rounds(60);
    std::map<std::string, double> places;  // 1 for winning, 4 for going broke first
    int shortOrLong = 0;
    for (int seed = 0; seed < matches; ++seed) {
        if (!PlayAlone(seed)) return;
        ASSERT_EQ(control.PlayerMgr().PlayerCount(), 1) << "seed " << seed;
        auto players = Data().goBrokePlayers;
        players.push_back(control.PlayerMgr().PlayerDatas()[0]);
        for (std::size_t i = 0; i < players.size(); ++i)
            for (const std::string& who :
                 {players[i]->RoleConfig()->name2, "seat " + std::to_string(players[i]->fixedIndex + 1)})
                places[who] += static_cast<double>(players.size() - i) / matches;
        shortOrLong += Data().curRound < 20 || Data().curRound > 60;
        control.ReturnToGameSelection();
    }
    EXPECT_FALSE(HasLogged("has stood in state"));

    // No animal and no seat is much better off than another. Chance alone moves the mean of 60 places by
    // 0.14, so a few matches say nothing.
    if (matches < 60) return;
    for (auto& [who, place] : places) EXPECT_NEAR(place, 2.5, 0.6) << who;
    EXPECT_LE(shortOrLong, matches / 10);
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

// Whichever of a player's numbers is damaged in the saved game, the match goes on and has its winner.
TEST_F(LongBotMatch, ADamagedMatchComesToItsEnd) {
    ThinPanel::StandInWhereNothingIsAsked();
    Hurry();
    ASSERT_TRUE(PlayAlone(1, 10));
    const auto whole = engine::Json::Parse(engine::Files::Read(GameSaveMgr::GetPath()));
    const auto numbers = whole["playerDatas"].AsArray()[0].AsObject();
    const int step = 10 / Rounds(10);
    int member = 0;
    for (auto& [name, value] : numbers) {
        if (!value.Is(engine::Json::Type::Integer) || ++member % step != 0) continue;
        control.ReturnToGameSelection();
        engine::Json file = whole;
        file["playerDatas"].AsArray()[0][name] = 2147483647;
        engine::Files::Write(GameSaveMgr::GetPath(), file.Write());
        if (!GameSaveMgr::Instance()->LoadGameData()) continue;
        control.LoadOldGame();
        ASSERT_TRUE(StepUntil(
            20000, [&] { return HasEnded(); }, Frame))
            << name << ": round " << Data().curRound << " in " << engine::EnumName(control.GetCurrentState());
    }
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
