// What the sequences write, step by step, on a board that only listens.
#include "foundation/CoroutineCaller.h"
#include "game/model/PlotData.h"
#include "led/LedTest.h"
#include "led/LightsProbe.h"

namespace Zantor {
namespace {

using Runner = LedSequenceRunner;
using Plot = std::shared_ptr<PlotData>;

// Seats two players, so that playerDatas[0] is the frog and playerDatas[1] the duck. The tests
// write the wanted state straight into the save and compare what the sequences then leave in the
// LED store.
class SequenceTest : public LedTest {
protected:
    SequenceTest() { Seat({RoleId::JumpFrog, RoleId::BombDuck}); }

    Plot At(int square) { return plots.GetPlotData(square); }
    // Changes nothing but the save. The lights still show the old state until a refresh or a
    // sequence reads the plot again.
    Plot Own(int square, int role, int level) {
        const Plot plot = At(square);
        plot->owner = role;
        plot->level = level;
        return plot;
    }
    // This is the steady colour the store remembers. A light under a running effect can be Off
    // here and blink all the same, so effects are asked for through IsLedAnimated or LightsProbe.
    static RGBColor Known(int led) { return LedStateStore::Instance().GetColor(led); }
    // The five lights of a property in the order of the levels, the owner strip first.
    static std::vector<RGBColor> Property(int square) {
        std::vector<RGBColor> colors = {Known(LedAddressing::PropertyOwnerLed(square))};
        for (const int led : LedAddressing::PropertyLevelLeds(square)) colors.push_back(Known(led));
        return colors;
    }
    // Dropping the returned handle lets the routine go on by itself. Tests that cut a sequence
    // short keep the handle and call Stop on it.
    engine::RoutineHandle Run(engine::Routine routine) {
        return CoroutineCaller::Instance()->Call(std::move(routine));
    }
    // Measures on the engine's clock, in steps of a millisecond, so that the error of stepping
    // stays well below the tolerances of 0.02 and 0.03 the callers use. A routine that hasn't
    // ended after 20 seconds fails here.
    double SecondsUntilEnd(engine::Routine routine) {
        const auto running = Run(std::move(routine));
        const double start = engine::Clock::Time();
        EXPECT_TRUE(StepUntil(20, [&] { return !running.IsRunning(); }, 0.001));
        return engine::Clock::Time() - start;
    }

    const RGBColor frog = LedColorPalette::Player::ByRoleId(RoleId::JumpFrog);
    const RGBColor duck = LedColorPalette::Player::ByRoleId(RoleId::BombDuck);
    const int city = 1, next = 2;
};

// No effect is taken off again, so each round of the loop proves that the new one outranks all
// those put there before. A new effect has to be entered at its rank, not simply at the end.
TEST_F(SequenceTest, SquaresShowTheirGravestEffect) {
    const std::pair<std::function<void(PlotData&)>, RGBColor> effects[] = {
        // From the least to the gravest: each is put on top of those before.
        {[](PlotData& p) { p.isHasTeamDrunkFogBomb = true; }, Path::MineIdleDarkRed},
        {[](PlotData& p) { p.tourismOffSeasonRound = 1; }, Runner::TourismOffSeasonIdleColor},
        {[](PlotData& p) { p.tourismSeasonRound = 1; }, Runner::TourismSeasonIdleColor},
        {[](PlotData& p) { p.streetDoubleRound = 1; }, Runner::StreetDoubleIdleColor},
        {[](PlotData& p) { p.xieYeRound = 1; }, Runner::XieYeIdleColor},
        {[](PlotData& p) { p.teamGuidedFogTargetRoleId = 1; }, {59, 49, 148}},
        {[](PlotData& p) { p.isHasZhaDanMaiRu = true; }, Runner::TrapHintOrangeRed},
        {[](PlotData& p) { p.isHasLuZhang = true; }, Runner::TrapHintRed},
        {[this](PlotData& p) {
             // This one stands in the player's data and not in the plot's. The square is found by
             // comparing petBarrierPos with its id, which is why the lambda needs the fixture.
             save->playerDatas[1]->hasPetBarrier = true;
             save->playerDatas[1]->petBarrierPos = p.id;
         },
         Path::WarningRed}};
    EXPECT_EQ(Runner::GetPlotRoundEffectColor(nullptr), Off);
    EXPECT_EQ(Runner::GetPlotRoundEffectColor(At(city)), Off);
    for (const auto& [put, color] : effects) {
        put(*At(city));
        EXPECT_EQ(Runner::GetPlotRoundEffectColor(At(city)), color);
    }
}

TEST_F(SequenceTest, DuckMinesHideWhileSomebodyElseHasTheSquares) {
    const Plot plot = At(city);
    plot->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
    Runner::RefreshPlotAndPropertyState(plot);
    EXPECT_EQ(Known(city), Runner::BombDuckSpecialDileiColor);

    // The flag by itself changes no light; the refresh after it takes the mine's colour away.
    LedBoardOwners::PetBarrierFollowActive = true;
    Runner::RefreshAmbientPositionLights();
    EXPECT_EQ(Known(city), Off);
    // Meanwhile the duck lays another.
    At(next)->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
    // A single trap colour goes another way than the refresh, and it must be held back too while
    // the flag is set. The mine is in the save by now, so the refresh after the flag falls shows
    // both squares.
    LedMgr::Instance()->BoardLedController().SetPlotTrapColor(At(next));
    EXPECT_EQ(Known(next), Off);
    LedBoardOwners::PetBarrierFollowActive = false;
    Runner::RefreshAmbientPositionLights();
    EXPECT_EQ(Known(city), Runner::BombDuckSpecialDileiColor);
    EXPECT_EQ(Known(next), Runner::BombDuckSpecialDileiColor);
}

TEST_F(SequenceTest, TheBreathTellsThePlayersState) {
    const Player player = save->playerDatas[0];
    // Pointers to members let one loop set twelve different counters. They stand in rising order
    // of weight and are never set back, so each colour has to win against all the earlier ones.
    const std::pair<int PlayerData::*, RGBColor> states[] = {
        {&PlayerData::nextRentIncreasePercent, Path::Wealth},
        {&PlayerData::nextDiceAddStep, Path::WealthConfirm},
        {&PlayerData::ChooseDistinationRound, Path::SpacePurple},
        {&PlayerData::FanZhuanRound, Path::MagicMagenta},
        {&PlayerData::FreePassRound, Path::SilverWhite},
        {&PlayerData::BaoHuZhaoRound, Runner::BaoHuZhaoIdleColor},
        {&PlayerData::chaFengRound, Path::DisabledGrayBlue},
        {&PlayerData::BananaRound, Path::WarningRed},
        {&PlayerData::WuGuiRound, Path::CleanCyanGreen},
        {&PlayerData::DingShiZhaDanRemainStep, Path::ExplosionOrangeRed},
        {&PlayerData::needStayPrisonRound, Runner::RestRoundBreathColor},
        {&PlayerData::restRoundByFreeze, Runner::FreezeBreathColor}};
    EXPECT_EQ(Runner::GetCurrentPositionBreathColorForPlayer(player), frog);
    for (const auto& [counter, color] : states) {
        (*player).*counter = 1;
        EXPECT_EQ(Runner::GetCurrentPositionBreathColorForPlayer(player), color);
    }
    // Player data without a seated role has no colour of its own to breathe in, and the general
    // one steps in.
    EXPECT_EQ(Runner::GetCurrentPositionBreathColorForPlayer(std::make_shared<PlayerData>()),
              Path::CurrentPositionBreath);
}

TEST_F(SequenceTest, NothingBreathesOnATrapThatStopsPieces) {
    Run(Runner::EnterRound(0));
    // A second is enough for the blink of the turn start to end and the breath to follow it.
    StepFor(1);
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(0));
    At(0)->isHasLuZhang = true;
    // The refusal does more than return -1: it also ends the breath already on the square and
    // writes the trap's steady colour, as the next two checks show.
    EXPECT_EQ(effects.StartBreath(0, Path::Gold, 1000), -1);
    EXPECT_FALSE(effects.IsLedAnimated(0)) << "the trap took the square from the breath that was there";
    EXPECT_EQ(Known(0), Runner::TrapHintRed);
    EXPECT_FALSE(Runner::StartCurrentPositionBreath("test", 0));
}

TEST_F(SequenceTest, OnlyTheLastTurnStartCounts) {
    Run(Runner::EnterRound(0));
    StepFor(0.4);
    // Comes while the first turn start is still under way. If that one lived on, it would put its
    // own breath on square 0 later, and two effects would be held at the end instead of one.
    Run(Runner::EnterRound(3));
    StepFor(0.5);
    EXPECT_FALSE(LightsProbe::HasPositionBreathOn(3)) << "it blinks still";
    StepFor(0.5);
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(3));
    EXPECT_EQ(LightsProbe::Held().size(), 1u);
    EXPECT_EQ(LightsProbe::LostSlots(), std::vector<int>());

    // Stopped after 0.2 seconds, in the middle of the blink, so the clearing up has to happen on
    // the way out of the routine and not in its last step.
    const auto starting = Run(Runner::EnterRound(5));
    StepFor(0.2);
    starting.Stop();
    EXPECT_TRUE(LightsProbe::Held().empty()) << "a turn start that is stopped leaves no blink behind";
}

TEST_F(SequenceTest, APauseIsMadeGoodOnlyForWhoIsStillThere) {
    Run(Runner::EnterRound(0));
    StepFor(1);
    // The breath is on square 0, yet a pause for 36 ends it as well. The returned record remembers
    // that there was one, and completing the effect needs it to decide whether to start the breath
    // again.
    auto paused = Runner::PauseCurrentPositionBreathForEffect(36);
    EXPECT_TRUE(paused.EnterRoundBreathWasActive);
    EXPECT_TRUE(LightsProbe::Held().empty());
    const Player player = save->playerDatas[0];
    // The wrong player's call must not use up the record: the same one still brings the breath
    // back for the right player just after.
    Runner::CompleteCurrentPositionEffect(save->playerDatas[1], paused, {}, "test");
    EXPECT_FALSE(LightsProbe::HasPositionBreathOn(0)) << "it isn't his turn";
    Runner::CompleteCurrentPositionEffect(player, paused, {}, "test");
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(0));

    paused = Runner::PauseCurrentPositionBreathForEffect(0);
    // He moves between the pause and its end. A breath brought back now would be on a square where
    // he no longer stands.
    player->curPos = 4;
    Runner::CompleteCurrentPositionEffect(player, paused, {}, "test");
    EXPECT_TRUE(LightsProbe::Held().empty()) << "he has gone";

    // A panel in which something is chosen, opened during the blink.
    Run(Runner::EnterRound(4));
    // Ending the blink isn't enough here. The turn start would go on to its breath, and the second
    // that follows shows that it doesn't. Resuming then gives the breath at once, without a step
    // of the clock.
    Runner::PauseCurrentPlayerPositionBreathForSelection();
    StepFor(1);
    EXPECT_TRUE(LightsProbe::Held().empty());
    Runner::ResumeCurrentPlayerPositionBreathAfterSelection();
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(4));
}

TEST_F(SequenceTest, PathsGoRoundTheBoard) {
    // Both ends count: 34, 35, 0, 1, 2 are five squares. Backwards from 2 to 34 they are the same
    // five.
    EXPECT_EQ(Runner::GetPathCount(34, 2, true), 5);
    EXPECT_EQ(Runner::GetPathCount(2, 34, false), 5);
    EXPECT_EQ(Runner::GetPathCount(7, 7, true), 1);
    EXPECT_EQ(Runner::GetPathSquares(1, 35, false), (std::vector{1, 0, 35}));
    // On a ring of 36 squares 18 is equally far both ways, and the tie goes clockwise, so the
    // second square is 1 and not 35.
    EXPECT_EQ(Runner::CreateShortestPath(0, 18).at(1), 1);
    // Forwards it would be 19 steps, backwards it is 17. With the start counted in, the shorter
    // way has 18 squares.
    EXPECT_EQ(Runner::CreateShortestPath(0, 19).size(), 18u);
    EXPECT_FALSE(Runner::IsPathClockwise({0, 35}));
    EXPECT_TRUE(Runner::IsPathClockwise({35, 0}));
    // 39 is beyond the board and becomes its last square, 35; -1 is dropped, and the second 3 as
    // well. The order of first appearance stays.
    EXPECT_EQ(Runner::GetUniqueSquares({3, 39, -1, 3}), (std::vector{3, 35}));
    // Start and end alone can't tell a whole lap from no move at all, so the number of steps
    // decides: 36 steps give 36 squares, none gives just the one he stands on.
    EXPECT_EQ(Runner::GetMovePathCount(5, 5, true, 36), 36);
    EXPECT_EQ(Runner::GetMovePathCount(5, 5, true, 0), 1);
}

TEST_F(SequenceTest, TheBoardsTimesAreReckoned) {
    EXPECT_FLOAT_EQ(Runner::EstimateBlinkSeconds(340, 2), 0.86f);
    EXPECT_FLOAT_EQ(Runner::EstimateMarqueeSeconds(3, 1, 100, 0), 0.55f);
    EXPECT_FLOAT_EQ(Runner::EstimateMarqueeSeconds(3, 1, 30, 0), 0.35f) << "what is over counts for the next";
    EXPECT_FLOAT_EQ(Runner::EstimateExpandSeconds(7, 129, 1), 1.083f);
    EXPECT_FLOAT_EQ(Runner::EstimateBurstSeconds(4, 60, 400), 0.84f);
    // The sweep shares 900 ms among its squares, rounded to the nearest: 900 / 7 is 128.57 and
    // gives 129. It never goes below 90 ms a square, so 30 squares get 90 and not 30.
    const std::pair<int, int> speeds[] = {{1, 900}, {3, 300}, {7, 129}, {10, 90}, {30, 90}};
    for (const auto& [count, speed] : speeds)
        EXPECT_EQ(Runner::GetGotoDestinationExpandSpeedMs(count), speed);
}

TEST_F(SequenceTest, AWholeLapSweepsAllButTheDestination) {
    Run(Runner::GotoDestination(5, 5, true, 0, 36));
    StepFor(1);
    std::uint32_t param = 0;
    for (const auto& request : Sent()) {
        for (const auto& spec : request.effect_start().effects()) {
            // If no such effect was sent, param stays 0 and both checks below fail.
            if (spec.type() == Protocol::EffectSpec::EXPAND) param = spec.param1();
        }
    }
    // The low six bits hold the first square of the sweep, the one after 5. The next six hold its
    // length, 35 squares, which ends the lap on 4 and leaves 5 to its blink.
    EXPECT_EQ(param & 63, 6u);
    EXPECT_EQ(param >> 6 & 63, 35u);

    Runner::CancelPickUpPiece(true, true);
    EXPECT_TRUE(LightsProbe::Held().empty());
    Run(Runner::GotoDestination(5, 5, true, 0, 0));
    StepFor(1);
    EXPECT_EQ(LightsProbe::Held().size(), 1u) << "no move: the destination blinks, and nothing sweeps";
}

// The throw may be changed while the piece is up already.
TEST_F(SequenceTest, ALiftedPieceIsSentElsewhere) {
    Run(Runner::GotoDestination(0, 5, true, 0, 5));
    StepFor(1);
    Runner::PickUpPiece(0, 5, true, 5);
    StepFor(0.5);
    // The new path ends at 3, so square 5 lies outside it. The old destination's blink and colour
    // have to be cleared from what was shown before, not from the new path.
    Run(Runner::GotoDestination(0, 3, true, 0, 3));
    EXPECT_TRUE(effects.IsLedAnimated(3)) << "the new destination blinks";
    EXPECT_FALSE(effects.IsLedAnimated(5));
    EXPECT_EQ(Known(5), Off);
}

TEST_F(SequenceTest, AnArrivalThatIsCutShortClearsTheWholePath) {
    Runner::PickUpPiece(0, 9, true, 9);
    StepFor(1);
    // The arrival is told of the squares from 0 to 4, but the lifted piece had lit the way towards
    // 9. Squares 5 to 8 go dark only if the clearing remembers the path of the lift.
    const auto arrival = Run(Runner::ArriveDestination(0, 4, true, 4));  // a trap has stopped the piece
    arrival.Stop();
    for (int square = 0; square < 9; ++square) EXPECT_EQ(Known(square), Off) << square;
}

TEST_F(SequenceTest, APieceThatIsPutDownBreathesWhereItLies) {
    Own(3, RoleId::BombDuck, 0);
    Run(Runner::GotoDestination(0, 5, true, 0, 5));
    StepFor(0.5);
    Runner::PickUpPiece(0, 5, true, 5);
    StepFor(1);
    EXPECT_EQ(LightsProbe::Held().size(), 1u) << "lifted during the first blink: no sweep follows";
    // The dimmed path looks the same on a square whose property has an owner.
    EXPECT_EQ(Known(3), (RGBColor{50, 50, 50}));
    const auto arriving = Run(Runner::ArriveDestination(0, 5, true, 5));
    // Cancelling the lift while the piece is arriving must not take the arrival with it: the
    // breath on 5 still has to come.
    Runner::CancelPickUpPiece(true, true);
    StepUntil(3, [&] { return !arriving.IsRunning(); });
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(5));
    for (int square = 0; square < 5; ++square) EXPECT_EQ(Known(square), Off);

    // Stopped while the dim path goes out.
    Runner::PickUpPiece(5, 15, true, 10);
    StepFor(1);
    const auto stopped = Run(Runner::ArriveDestination(5, 15, true, 10));
    StepFor(0.05);
    stopped.Stop();
    for (int square = 5; square < 15; ++square) EXPECT_EQ(Known(square), Off);
    EXPECT_TRUE(LightsProbe::Held().empty());
}

TEST_F(SequenceTest, CandidatesShineAndTheChosenOneBlinks) {
    At(4)->isHasLuZhang = true;
    Own(3, RoleId::BombDuck, 0);
    // Square 4 keeps the trap's colour although it is a candidate, because the warning matters
    // more than the choice.
    Runner::SetSelectPlotCandidateState({3, 4, 39, 5}, 3);
    EXPECT_EQ(Known(4), Runner::TrapHintRed);
    EXPECT_EQ(Known(5), Runner::SelectPlotCandidateLow);
    EXPECT_EQ(Known(3), Off) << "the chosen square has no steady colour";
    EXPECT_TRUE(effects.IsLedAnimated(3));

    // A second call replaces the first. Square 3 is no longer among the candidates, so its blink
    // ends and its property lights are written again from the save; 5 takes over the one blink.
    Runner::SetSelectPlotCandidateState({4, 5}, 5);
    EXPECT_FALSE(effects.IsLedAnimated(3));
    EXPECT_EQ(Known(LedAddressing::PropertyOwnerLed(3)), duck) << "what was left goes back to rest";
    EXPECT_EQ(LightsProbe::Held().size(), 1u);

    // Two squares have the indices 0 and 1, so 2 chooses none of them and the blink ends.
    Runner::SetSelectPlotCandidateColorsByIndex({4, 5}, 2);
    EXPECT_TRUE(LightsProbe::Held().empty());

    const auto& seated = save->playerDatas;
    // The players need different squares, or the candidate's steady light and the chosen one's
    // blink would fall together.
    seated[1]->curPos = 9;
    Runner::SetSelectRoleCandidateState(seated, seated[1]);
    EXPECT_EQ(Known(0), Runner::SelectPlotCandidateLow);
    EXPECT_TRUE(effects.IsLedAnimated(9));
    Runner::RestoreSelectRoleCandidateState(seated);
    EXPECT_EQ(Known(0), Off);
    EXPECT_TRUE(LightsProbe::Held().empty());
}

TEST_F(SequenceTest, PropertiesShowOwnerAndLevel) {
    const auto rest = [&](const Plot& plot) {
        Runner::RefreshPropertyState(plot);
        return Property(plot->id);
    };
    // Level 0 lights the owner strip alone, and each level adds one light: level 3 makes four.
    EXPECT_EQ(rest(Own(city, RoleId::BombDuck, 0)), (std::vector{duck, Off, Off, Off, Off}));
    EXPECT_EQ(rest(Own(city, RoleId::BombDuck, 3)), (std::vector{duck, duck, duck, duck, Off}));
    // Owner 0 means nobody. A level that is still built shows in white, strip included.
    EXPECT_EQ(rest(Own(city, 0, 1)), (std::vector{Path::White, Path::White, Off, Off, Off}))
        << "built, for sale";
    EXPECT_EQ(rest(Own(city, 0, 0)), std::vector<RGBColor>(5));
    // Owner and level are both 0 as in the check before; the flag alone lights the strip.
    At(city)->isRecovered = true;
    EXPECT_EQ(rest(At(city)), (std::vector{Path::White, Off, Off, Off, Off}));
    EXPECT_EQ(rest(Own(0, RoleId::BombDuck, 2)), std::vector<RGBColor>(5)) << "nobody can own the start";
    // Level 3 gives four lights. Their order is part of the result, and the LED numbers don't rise
    // along it.
    EXPECT_EQ(Runner::GetActivePropertyLeds(0, 3), (std::vector{66, 64, 65, 67}));
}

// Their times, and that the game has the last word, at whatever moment they are stopped.
TEST_F(SequenceTest, PropertyShowsEndWithWhatTheGameSays) {
    // None of the shows below changes the save, whatever levels they are told to play. That is why
    // the property must end at the frog's level 2 after all of them.
    const Plot plot = Own(city, RoleId::JumpFrog, 2);
    const Plot other = Own(next, RoleId::JumpFrog, 1);
    // Each show is kept as a function that makes a fresh routine, since it is played five times:
    // once to its end for the time and four times to be stopped. The seconds are written as sums
    // of the single phases, so a changed phase is easy to find. In the street made whole, the null
    // plot takes no time: two plots, twice 0.18.
    const struct {
        const char* name;
        std::function<engine::Routine()> play;
        double seconds;
    } shows[] = {
        {"bought", [&] { return Runner::PropertyBuyOrUpgrade(city, 1, 0, false); }, 0.48 + 0.4},
        {"bought quickly", [&] { return Runner::PropertyBuyOrUpgrade(city, 1, 0, true); }, 0.24 + 0.2},
        {"raised", [&] { return Runner::PropertyBuyOrUpgrade(city, 1, 9, false); }, 0.48 + 0.15 + 8 * 0.038},
        {"raised together", [&] { return Runner::PropertyUpgradeLevelsTogether(city, 1, 0, 3); }, 0.7},
        {"lowered", [&] { return Runner::PropertyDowngrade(city, 1, 2); }, 0.48 + 0.16 + 0.34 + 8 * 0.038},
        {"made whole", [&] { return Runner::PropertyStreetTerritory({plot, nullptr, other}); },
         0.12 + 2 * 0.18 + 0.42},
        {"one toll", [&] { return Runner::PropertySingleRevenue(city, 1, 2); }, 1.26},
        {"two tolls", [&] { return Runner::PropertyStreetRevenue(1, {{city, 2}, {next, 1}}); },
         0.52 + 0.35 + 0.07 + 0.3 + 0.18 + 0.07 + 0.42},
        {"street up", [&] { return Runner::PropertyStreetUpgrade({plot, other}, nullptr, true); },
         1.08 + 0.12 + 0.15 + 0.3 + 0.14 + 0.16},
        {"street down", [&] { return Runner::PropertyStreetDowngrade({plot, other}); },
         0.18 + 0.48 + 0.32 + 0.9 + 0.1 + 0.08 + 0.34 + 0.3 + 0.44 + 0.42}};
    for (const auto& show : shows) {
        EXPECT_NEAR(SecondsUntilEnd(show.play()), show.seconds, 0.03) << show.name;
        // 0.0 stops a show before the clock has moved at all. 1.0 comes after the end of the
        // shorter ones, such as the quick purchase with 0.44 seconds, so stopping a finished show
        // must do no harm either.
        for (const double stopped : {0.0, 0.3, 0.6, 1.0}) {
            const auto running = Run(show.play());
            StepFor(stopped, 0.02);
            running.Stop();
            EXPECT_EQ(Property(city), (std::vector{frog, frog, frog, Off, Off})) << show.name << stopped;
            // Property reads the five property lights; the square's own light is a different one
            // and has to be cleared as well.
            EXPECT_EQ(Known(city), Off) << show.name << stopped;
            EXPECT_EQ(LightsProbe::LostSlots(), std::vector<int>()) << show.name << stopped;
        }
    }
}

TEST_F(SequenceTest, AStreetRisesWhenItsCallerSaysSo) {
    const Plot first = Own(city, RoleId::JumpFrog, 1), full = Own(next, RoleId::JumpFrog, 4);
    int raised = 0;
    // The sequence calls this once, at the moment the street rises. The star of level 2 must still
    // be dark then: the save changes first, and the light follows it.
    const auto raise = [&] {
        ++raised;
        EXPECT_EQ(Known(LedAddressing::PropertyLevelLed(city, 2)), Off);
        first->level = 2;
    };
    // While somebody else has the squares only the stars change.
    LedBoardOwners::SkyDeedActive = true;
    Run(Runner::PropertyStreetUpgrade({first, full}, raise, false));
    StepFor(0.4);
    EXPECT_EQ(raised, 1);
    // Just after the rise the new star has the building colour. It takes the owner's colour only
    // at the end, which the check two seconds later sees.
    EXPECT_EQ(Known(LedAddressing::PropertyLevelLed(city, 2)), Path::BuildGoldWhite);
    EXPECT_TRUE(LightsProbe::LostSlots().empty());
    StepFor(2);
    EXPECT_EQ(Property(city), (std::vector{frog, frog, frog, Off, Off}));

    // Its one plot is at level 4, so the callback isn't called at all. A caller can't rely on it
    // for work that has to be done in any case.
    Run(Runner::PropertyStreetUpgrade({full}, raise, false));
    StepFor(3);
    EXPECT_EQ(raised, 1) << "nothing there could rise";
}

TEST_F(SequenceTest, AStreetTakesOnItsEffect) {
    const Plot first = At(city), second = At(next);
    const auto use = [&] {
        return Runner::PlayRoundEffectUse({first, nullptr, second}, Path::DeepGold,
                                          Runner::StreetDoubleIdleColor, Path::WealthConfirm);
    };
    EXPECT_NEAR(SecondsUntilEnd(use()), 1.07, 0.02);
    // The save holds no effect for these plots, yet a show that runs to its end leaves the idle
    // colour. The stopped one below goes back to what the save says, which is Off.
    EXPECT_EQ(Known(next), Runner::StreetDoubleIdleColor) << "whoever put the effect there goes on from here";
    const auto stopped = Run(use());
    StepFor(0.5);
    stopped.Stop();
    EXPECT_EQ(Known(next), Off);
    EXPECT_EQ(LightsProbe::LostSlots(), std::vector<int>());

    // Now the save does hold an effect, and the trigger ends in that effect's idle colour and not
    // in one of the three it was given.
    first->streetDoubleRound = 1;
    EXPECT_NEAR(SecondsUntilEnd(Runner::PlayRoundEffectTrigger({first}, Path::Red, Path::Blue, Path::White)),
                0.26, 0.02);
    EXPECT_EQ(Known(city), Runner::StreetDoubleIdleColor);
}

TEST_F(SequenceTest, TollSquaresShowWhoCollects) {
    const Plot first = Own(city, RoleId::BombDuck, 0), second = At(next);
    Runner::SetSpecialStreetExpenseLights({first, first, second, nullptr});
    EXPECT_EQ(Known(city), duck);
    EXPECT_EQ(Known(next), Path::White);
    // Four entries, but one is a repetition and one is null: one word for each of the two real
    // squares.
    EXPECT_EQ(Words().size(), 2u);

    Run(Runner::SpecialStreetExpenseBlinkCurrent(first));
    StepFor(0.3);
    Run(Runner::SpecialStreetExpenseBlinkCurrent(first));
    // The first blink would be 0.8 seconds old here and the second is 0.5. If the first cleared
    // the square at its own end, nothing would be held now.
    StepFor(0.5);
    EXPECT_EQ(LightsProbe::Held().size(), 1u) << "the first one's end must not end the second";
    StepFor(0.5);
    EXPECT_TRUE(LightsProbe::Held().empty());

    // An owner in prison collects nothing, so his square may not blink even though he still owns
    // it.
    save->playerDatas[1]->needStayPrisonRound = 1;
    EXPECT_FALSE(Runner::CanBlinkSpecialStreetExpensePlot(first));
    Runner::StopSpecialStreetExpenseLights({first, second});
    EXPECT_EQ(Known(city), Off);
}

TEST_F(SequenceTest, ANewGameForgetsWhatWasUnderWay) {
    Run(Runner::EnterRound(0));
    Runner::PickUpPiece(0, 5, true, 5);
    const auto arriving = Run(Runner::ArriveDestination(0, 5, true, 5));
    save->playerDatas[0]->BuffActorId = 3;
    LedMgr::Instance()->ResetGameLighting(true);
    // Three seconds give a routine that outlived the reset the time to start its breath or blink
    // after all, which the checks below would find.
    StepFor(3);
    EXPECT_FALSE(arriving.IsRunning());
    EXPECT_TRUE(LightsProbe::Held().empty());
    EXPECT_EQ(LightsProbe::LostSlots(), std::vector<int>());
    EXPECT_EQ(save->playerDatas[0]->BuffActorId, -1);
}

}  // namespace
}  // namespace Zantor
