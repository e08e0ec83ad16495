// The lights of random events and of the hail, each on a board of its own.
#include "board_link/TableTest.h"
#include "foundation/CoroutineCaller.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "led/LightsProbe.h"
#include "ui/panels/events/UIWin.h"

namespace Zantor {
namespace {

using engine::Routine;
using Runner = LedSequenceRunner;

struct Show {
    std::string name;
    double seconds;  // until the result is shown, or the end
    std::function<Routine()> start;
};

class EventLights : public TableTest {
protected:
    void Lay() {
        Connect();
        Begin(2);
        player = control.CurPlayerData();
        for (const auto& [square, owner, level] : {std::tuple{1, 1, 1}, {3, 1, 2}, {5, 2, 3}}) {
            Plot(square)->owner = owner;
            Plot(square)->level = level;
        }
        Plot(20)->isHasLuZhang = true;
        player->curMoveStep = 5;
        player->nextPos = 5;
        Runner::RefreshAllPlotRoundEffects();
        StepFor(0.3);
        ExpectBoardAtRest(table, "the laying out");
    }

    Runner::Plot Plot(int square) { return control.PlotMgr().GetPlotData(square); }
    engine::RoutineHandle Run(const Show& show) { return CoroutineCaller::Instance()->Call(show.start()); }
    std::string Lights() {
        return table.With([](simulator::Table& each) { return each.board.DescribeLights(); });
    }
    static Routine DrawMystery(Runner::Player player, Runner::Plots from, Runner::Plots drawn) {
        const engine::Finally restore(Runner::StartMysteryConsortium(player, true));
        co_await Runner::MysteryConsortiumSelection(from, drawn);
    }

    std::vector<Show> Shows() {
        const Runner::Plots plots = {Plot(1), Plot(5)};
        const auto result = [this] { ++results; };
        const auto done = [this] { return isComplete; };
        using Path = LedColorPalette::Path;
        return {
            {"surge", 3, [=, this] { return Runner::SkillSurgeBlue(player, 3); }},
            {"endgame", 3, [=, this] { return Runner::EndgameDevelopmentPink(player, 3, result, done); }},
            {"whole", 1,
             [=, this] {
                 return Runner::FullBoardEventColor(player, Path::Gold, 1, "all", result, done, true);
             }},
            {"path", 3, [=, this] { return Runner::EventMovePath(player, 3, Path::Gold); }},
            {"consumption", 3,
             [=, this] { return Runner::ForcedConsumptionSelection(player, {4, 9, 9, 40, 14}, 9, 3); }},
            {"charge", 0.705, [=, this] { return Runner::SkillChargeConvergence(player); }},
            {"revival", 0, [=, this] { return Runner::StreetRevivalSelection(player, plots, result, done); }},
            {"hard to move", 3.38, [=, this] { return Runner::HardToMoveSelection(player, {7, 20, 7, -1}); }},
            {"sky deed", 3.01, [=, this] { return Runner::SkyDeedSelection(player, plots, result, done); }},
            {"city card", 1.52,
             [=, this] { return Runner::CityCardSelection(player, {Plot(5)}, result, done); }},
            {"highlight", 0.68, [=, this] { return Runner::SkyDeedHighlight(player, plots, result, done); }},
            {"hail", 6.6,
             [=, this] {
                 return Runner::FreezeHail(
                     player, {7, 0, 20, 9},
                     [this](int square) {
                         impacts.push_back(square);
                         return square == 9;
                     },
                     6.6f);
             }},
            {"abduction", 3.18, [=, this] { return Runner::AlienAbduction(player, 9); }},
            {"census", 3, [=, this] { return Runner::EstateCensusHighlight(player, plots, result, done); }},
            {"boom", 0.6,
             [=, this] { return Runner::ConstructionBoomHighlight(player, plots, result, done); }},
            {"mystery", 2.77, [=, this] { return DrawMystery(player, plots, {Plot(5)}); }},
        };
    }

    void ExpectRest(const std::string& after) {
        StepFor(0.3);
        EXPECT_FALSE(LedBoardOwners::IsBoardPresentationActive()) << after;
        ExpectBoardAtRest(table, after);
        EXPECT_TRUE(LightsProbe::HasPositionBreathOn(player->curPos)) << after;
    }

    Runner::Player player;
    int results = 0;
    Runner::Squares impacts;
    bool isComplete = true;
};

TEST_F(EventLights, GiveTheBoardBackWheneverTheyEnd) {
    Lay();
    for (const Show& show : Shows()) {
        const double started = engine::Clock::Time();
        const auto whole = Run(show);
        EXPECT_TRUE(StepUntil(10, [&] { return !whole.IsRunning(); }, 0.01)) << show.name;
        EXPECT_NEAR(engine::Clock::Time() - started, show.seconds, 0.3) << show.name;
        ExpectRest(show.name);
        for (double after = 0; after < show.seconds; after += 0.4) {
            const auto cut = Run(show);
            StepFor(after, 0.05);
            EXPECT_TRUE(cut.IsRunning()) << show.name;
            cut.Stop();
            ExpectRest(engine::Format("{0}, cut after {1:F1} s", show.name, after));
        }
    }
}

TEST_F(EventLights, ShowWhatHappens) {
    Lay();
    isComplete = false;
    // The squares at some moments. The roadblock on 20 is seen where the squares aren't taken.
    const std::map<std::string, std::vector<std::pair<double, std::string>>> moments = {
        {"surge", {{1, "0-35 3366FF"}}},
        {"endgame", {{1, "0-35 FF69B4"}}},
        {"path", {{0.1, "marquee 0-5 FFD24A; 20 FF0000"}, {1, "5 FFD24A; 20 FF0000"}}},
        {"consumption", {{2.8, "9 FFFFFF; 20 FF0000"}}},
        {"charge",
         {{0.05, "0-12 3366FF; 20 FF0000; 24-35 3366FF"}, {0.4, "0-6 3366FF; 20 FF0000; 30-35 3366FF"}}},
        {"revival", {{0.1, "1-3 6655FF"}}},
        {"hard to move", {{1, "marquee 0-35 FFFFFF"}, {3.2, "7 FF1E1E; 20 FF1E1E"}}},
        {"sky deed", {{0.05, ""}, {1, "marquee 0-35 FFD24A"}, {2.5, "1 33DA00; 5 FFBB00"}}},
        {"city card", {{0.3, "marquee 0-35 FFBB00"}, {0.77, "marquee 0-4 FFBB00"}, {1, "5 FFBB00"}}},
        {"highlight", {{0.1, "blink 1 33DA00; blink 5 FFBB00"}, {0.6, "1 33DA00; 5 FFBB00"}}},
        {"hail", {{0.1, ""}, {4.5, "7 66CCFF; 9 FF0000; 20 66CCFF"}, {6.4, ""}}},
        {"abduction", {{0.1, "1-35 FFFFFF"}, {3.1, "9 00FF00"}}},
        {"census", {{1, "1 33DA00; 5 FFBB00"}}},
        {"boom", {{0.3, "1 33DA00; 5 FFBB00"}}},
        {"mystery", {{0.1, ""}, {2.6, "5 FFEFA0"}}}};
    for (const Show& show : Shows()) {
        SCOPED_TRACE(show.name);
        results = 0;
        const auto running = Run(show);
        const double started = engine::Clock::Time();
        if (const auto seen = moments.find(show.name); seen != moments.end()) {
            for (const auto& [at, squares] : seen->second) {
                StepUntil(10, [&] { return engine::Clock::Time() >= started + at; }, 0.01);
                const std::string lights = Lights();
                EXPECT_EQ(lights.substr(0, lights.find("strip")), squares + (squares.empty() ? "" : "; "))
                    << at;
            }
        }
        StepUntil(10, [&] { return engine::Clock::Time() >= started + show.seconds + 0.3; }, 0.01);
        EXPECT_EQ(results, running.IsRunning()) << "the lights are held until the result is complete";
        isComplete = true;
        EXPECT_TRUE(StepUntil(1, [&] { return !running.IsRunning(); }));
        isComplete = false;
    }
    EXPECT_EQ(impacts, (Runner::Squares{7, 20, 9})) << "the caster's square is spared";
}

TEST_F(EventLights, BeginOnlyWithTheBoardAndSomethingToShow) {
    Lay();
    isComplete = false;
    for (const Show& show : Shows()) {
        const auto first = Run(show);
        results = 0;
        if (show.name != "mystery") {
            EXPECT_FALSE(Run(show).IsRunning()) << show.name << " begins twice";
        }
        EXPECT_EQ(results, 0) << show.name;
        EXPECT_TRUE(first.IsRunning()) << show.name;
        first.Stop();
    }
    const auto begins = [](Routine show) {
        return CoroutineCaller::Instance()->Call(std::move(show)).IsRunning();
    };
    const auto result = [this] { ++results; };
    EXPECT_FALSE(begins(Runner::SkillSurgeBlue(nullptr, 3)));
    EXPECT_FALSE(begins(Runner::ForcedConsumptionSelection(player, {4, 9}, 10, 3)));
    EXPECT_FALSE(begins(Runner::HardToMoveSelection(player, {36, -1})));
    EXPECT_FALSE(begins(Runner::CityCardSelection(player, {Plot(10)}, result, nullptr))) << "nobody's";
    EXPECT_FALSE(begins(Runner::EstateCensusHighlight(player, {}, result, nullptr)));
    EXPECT_FALSE(begins(Runner::MysteryConsortiumSelection({Plot(1)}, {Plot(1)}))) << "without the board";
    player->curMoveStep = 0;
    EXPECT_FALSE(begins(Runner::EventMovePath(player, 3, {})));
    EXPECT_EQ(results, 0);
    ExpectRest("what didn't begin");
}

// The board forgets its lights while it is away.
TEST_F(EventLights, SurviveALostLink) {
    Lay();
    for (const Show& show : Shows()) {
        isComplete = false;
        const auto running = Run(show);
        Do("cut link");
        StepFor(1, 0.05);
        ASSERT_TRUE(StepUntil(20, [] { return BleConnectMgr::Instance()->IsConnected(); }, 0.05));
        StepFor(3, 0.05);
        isComplete = true;
        EXPECT_TRUE(StepUntil(10, [&] { return !running.IsRunning(); }, 0.05)) << show.name;
        ExpectRest(show.name);
    }
}

// The board was switched off and on: it has forgotten everything, and the shows that are still waited for
// don't draw their pictures again.
TEST_F(EventLights, ComeBackToADarkBoard) {
    Lay();
    const auto returnsDark = [this](const std::string& name) {
        const std::string before = Lights();
        table.With([](simulator::Table& each) {
            each.board.SwitchOff();
            return 0;
        });
        EXPECT_EQ(Lights(), "") << name;
        Do("cut link");
        StepFor(0.3, 0.05);
        ASSERT_TRUE(StepUntil(20, [] { return BleConnectMgr::Instance()->IsConnected(); }, 0.05));
        StepFor(0.3, 0.05);
        EXPECT_EQ(Lights(), before) << name;
    };
    for (const Show& show : Shows()) {
        isComplete = false;
        const auto running = Run(show);
        StepFor(4, 0.05);
        if (running.IsRunning()) returnsDark(show.name);
        isComplete = true;
        EXPECT_TRUE(StepUntil(10, [&] { return !running.IsRunning(); }, 0.05)) << show.name;
    }
    LedMgr::Instance()->ExtinguishAllLights(true);
    control.SetMainProcedure(GameMainProcedure::GameEnded);
    LedTransport::WinnerDisplayActive = true;
    LedTransport::WriteWinner([] { UIWin::StartWinnerLightCombination(1); });
    StepFor(0.3);
    returnsDark("winner");
}

// These share the board with others. What they bring stays in the game.
TEST_F(EventLights, RoundEffectsComeAndTell) {
    Lay();
    const Runner::Plots plots = {Plot(1), nullptr, Plot(3)};
    Plot(1)->tourismSeasonRound = Plot(3)->tourismSeasonRound = 3;
    const Show shows[] = {
        {"closed", 1.07, [=] { return Runner::XieYeUseCard(plots); }},
        {"doubled", 1.07, [=] { return Runner::StreetDoubleUseCard(plots); }},
        {"season", 1.07, [=] { return Runner::TourismSeasonUse(plots); }},
        {"off-season", 1.07, [=] { return Runner::TourismOffSeasonUse(plots); }},
        {"met a closed one", 0.64, [=] { return Runner::XieYeTrigger(1); }},
        {"met a doubled one", 0.36, [=] { return Runner::StreetDoubleTrigger(plots); }},
        {"met the season", 0.26, [=] { return Runner::TourismSeasonTrigger(plots); }},
        {"met the off-season", 0.26, [=] { return Runner::TourismOffSeasonTrigger(plots); }}};
    for (const Show& show : shows) {
        for (double after = 0; after < show.seconds; after += 0.15) {
            const auto cut = Run(show);
            EXPECT_NE(LightsProbe::DifferenceFromRest(), "") << show.name;
            StepFor(after, 0.01);
            EXPECT_TRUE(cut.IsRunning()) << show.name;
            cut.Stop();
            ExpectRest(show.name);
        }
        const auto whole = Run(show);
        StepFor(show.seconds + 0.1, 0.01);
        EXPECT_FALSE(whole.IsRunning()) << show.name;
        ExpectRest(show.name);
    }
}

// Both ways round at once; whoever stands with the caster is reached at once, too.
TEST_F(EventLights, IceRunsToTheFrozen) {
    Lay();
    Runner::Players frozen;
    for (const int square : {33, 2, player->curPos}) {
        frozen.push_back(std::make_shared<PlayerData>());
        frozen.back()->curPos = square;
    }
    const Show ice{"ice", 1.9, [&] { return Runner::FreezeUseCard(player, frozen); }};
    const auto whole = Run(ice);
    const auto squares = [this] { return Lights().substr(0, Lights().find("; strip")); };
    StepFor(0.7, 0.01);
    EXPECT_EQ(squares(), "breath 0 33DA00; marquee 0-33 66CCFF; 0 305F77; 1 4B96BB; 2 66CCFF; 20 FF0000");
    StepFor(0.6, 0.01);
    EXPECT_EQ(squares(), "breath 0 33DA00; 0 EFFFFF; 2 EFFFFF; 20 FF0000; 33 EFFFFF");
    StepFor(0.7, 0.01);
    EXPECT_FALSE(whole.IsRunning());
    ExpectRest(ice.name);
    for (double after = 0; after < ice.seconds; after += 0.15) {
        const auto cut = Run(ice);
        StepFor(after, 0.01);
        EXPECT_TRUE(cut.IsRunning()) << after;
        cut.Stop();
        ExpectRest("ice, cut");
    }
}

TEST_F(EventLights, TheHolderOfTheBoardGivesItBackOnce) {
    Lay();
    Runner::Action restore = Runner::StartMysteryConsortium(player, false);
    Runner::StartMysteryConsortium(player, false)();
    EXPECT_TRUE(LedBoardOwners::MysteryConsortiumActive) << "the second never had it";
    StepFor(0.1);
    EXPECT_EQ(Lights(), "");
    Plot(1)->level = 2;
    restore();
    ExpectRest("the restore, with a new level");
    Runner::Action next = Runner::StartMysteryConsortium(player, true);
    restore();
    EXPECT_TRUE(LedBoardOwners::MysteryConsortiumActive);
    next = nullptr;
    ExpectRest("a holder that forgot it");
}

}  // namespace
}  // namespace Zantor
