// What the lights of cards tell somebody who looks only at the board.
#include "board_link/TableTest.h"
#include "foundation/CoroutineCaller.h"
#include "game/model/PlotData.h"
#include "led/LightsProbe.h"
#include "samples/LightSamples.h"

namespace Zantor {
namespace {

using engine::Routine;
using Runner = LedSequenceRunner;

class CardLights : public TableTest {
protected:
    void Lay() {
        Connect();
        Begin(4);
        LightSample::LayBoard();
        StepFor(1.2);
    }
    Runner::Player Seat(std::size_t seat) { return control.PlayerMgr().PlayerDatas().at(seat); }

    // Every picture of the squares from 0 to 16, until it has ended.
    std::string Film(Routine routine) {
        const auto running = CoroutineCaller::Instance()->Call(std::move(routine));
        std::string film, before;
        while (running.IsRunning()) {
            std::string now = table.With([](simulator::Table& each) { return each.board.DescribeLights(); });
            now = now.substr(0, now.find("17 "));
            now = now.substr(0, now.rfind("; "));
            if (now != before) film += now + "\n";
            before = std::move(now);
            StepFor(0.02, 0.02);
        }
        return film;
    }
};

TEST_F(CardLights, TheReversalRunsToItsVictim) {
    Lay();
    Seat(1)->curPos = 8;
    EXPECT_EQ(Film(Runner::UseFanZhuanCard(Seat(0), Seat(1))), R"(breath 5 33DA00
5 D84CFF

5 D84CFF

5 D84CFF
5 3C1547; 6 D84CFF
6 3C1547; 7 D84CFF
7 3C1547; 8 D84CFF
8 D84CFF
7 41374C; 8 D84CFF
8 D84CFF; 9 41374C
7 41374C; 8 D84CFF
8 D84CFF; 9 41374C
8 D8B7FF; 9 41374C
)");
}

TEST_F(CardLights, WhoeverReversesHimselfKeepsTheColour) {
    Lay();
    Seat(0)->FanZhuanRound = 1;
    Film(Runner::UseFanZhuanCard(Seat(0), Seat(0)));
    StepFor(0.5, 0.02);
    const std::string lights = table.With([](simulator::Table& each) { return each.board.DescribeLights(); });
    EXPECT_NE(lights.find("5 D84CFF; "), std::string::npos) << lights;
}

// The card gives a street its effect only when its picture has closed.
TEST_F(CardLights, AStreetFlashesAndThenKeepsTheColourThatItGets) {
    Lay();
    const auto plots = std::vector{control.PlotMgr().GetPlotData(5), control.PlotMgr().GetPlotData(10),
                                   control.PlotMgr().GetPlotData(12)};
    plots[2]->isHasLuZhang = true;
    EXPECT_EQ(Film(Runner::StreetDoubleUseCard(plots)), R"(breath 5 33DA00
5 C88A00; 10 C88A00; 12 C88A00
12 FF0000
5 FFF2B0; 10 FFF2B0; 12 FFF2B0
5 8C6100; 10 8C6100; 12 8C6100
5 FFF2B0; 10 FFF2B0; 12 FFF2B0
5 8C6100; 10 8C6100; 12 8C6100
breath 5 8C6100; breath 10 8C6100; 5 8C6100; 10 8C6100; 12 FF0000
5 8C6100; 10 8C6100; 12 8C6100
)");
    StepFor(1, 0.02);
    EXPECT_EQ(table.View().lamps[10], (simulator::Rgb{140, 97, 0}));
    EXPECT_EQ(table.View().lamps[12], (simulator::Rgb{255, 0, 0}));
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(5));
}

TEST_F(CardLights, AStreetRisesAlsoWhereThePlayerStands) {
    Lay();
    const auto square = control.PlotMgr().GetPlotData(5);
    square->owner = RoleId::JumpFrog;
    const auto rising =
        CoroutineCaller::Instance()->Call(Runner::PropertyStreetUpgrade({square}, nullptr, false));
    EXPECT_FALSE(LightsProbe::HasPositionBreathOn(5)) << "it would hide that";
    EXPECT_TRUE(StepUntil(5, [&] { return !rising.IsRunning(); }));
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(5));
}

// The hand is back while a card's lights go on, and the next card may ask something.
TEST_F(CardLights, AnEarlierCardLeavesAChoiceAlone) {
    Lay();
    Seat(1)->curPos = 4;
    Seat(2)->curPos = 6;
    const std::function<void()> choices[] = {
        [] { Runner::SetSelectPlotCandidateState({4, 6}, 6); },
        [this] { Runner::SetSelectRoleCandidateState({Seat(1), Seat(2)}, Seat(2)); },
        [] { Runner::ShowChoice({4, 6}, Runner::SelectPlotCandidateLow); },
    };
    for (const auto& choose : choices) {
        const auto roadblock = CoroutineCaller::Instance()->Call(Runner::LuZhangCard(5));
        StepFor(1, 0.02);
        choose();
        ASSERT_TRUE(roadblock.IsRunning());
        StepUntil(3, [&] { return !roadblock.IsRunning(); });
        StepFor(0.3, 0.02);
        EXPECT_EQ(table.View().lamps[4], (simulator::Rgb{255, 242, 176}));
        EXPECT_NE(table.View().lamps[6], simulator::Rgb());
        Runner::StopSelectPlotCandidateBlink(false);
        Runner::ClearPathSquares({4, 6});
        StepFor(0.3, 0.02);
        EXPECT_EQ(table.View().lamps[4], simulator::Rgb());
        EXPECT_EQ(table.View().lamps[6], simulator::Rgb());
    }
}

TEST_F(CardLights, TheBreathWaitsUntilSomebodyHasChosen) {
    Lay();
    const auto shield = CoroutineCaller::Instance()->Call(Runner::UseBaoHuZhaoCard(Seat(0)));
    StepFor(0.5, 0.02);
    Runner::PauseCurrentPlayerPositionBreathForSelection();
    Runner::SetSelectPlotCandidateState({5, 8}, 8);
    ASSERT_TRUE(StepUntil(10, [&] { return !shield.IsRunning(); }));
    EXPECT_FALSE(LightsProbe::HasPositionBreathOn(5)) << "he may choose his own square";
    Runner::StopSelectPlotCandidateBlink(false);
    Runner::ResumeCurrentPlayerPositionBreathAfterSelection();
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(5));
}

TEST_F(CardLights, TheBreathOutlastsAHailThatBeginsDuringAnotherCard) {
    Lay();
    const auto shield = CoroutineCaller::Instance()->Call(Runner::UseBaoHuZhaoCard(Seat(0)));
    StepFor(0.5, 0.02);
    Film(Runner::FreezeHail(Seat(0), {1, 8}, [](int) { return true; }, 5));
    ASSERT_FALSE(shield.IsRunning());
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(5));
}

TEST_F(CardLights, TheDashEndsOnTheChosenSquare) {
    Lay();
    EXPECT_EQ(Film(Runner::GuanXingConfirmTarget(5, 9, {}, 11, true)), R"(breath 5 33DA00
breath 5 33DA00; 9-10 FFF2B0; 11 CCFFFF
breath 5 33DA00; 9-10 FFF2B0; 11 00FF00
breath 5 33DA00; 9 FFFFFF
breath 5 33DA00; 9 1A1A1A; 10 33CCFF
breath 5 33DA00; 10 09252E; 11 33CCFF
breath 5 33DA00; 10 09252E; 11 CCFFFF
breath 5 33DA00; 10 09252E; 11 33CCFF
breath 5 33DA00; 10 09252E; 11 CCFFFF
breath 5 33DA00; 10 09252E; 11 33CCFF
)");
}

TEST_F(CardLights, TheDashsTargetShinesOnlyWhileThePieceIsOnItsWay) {
    Lay();
    struct Case {
        int position, destination;
        bool shines;
    } const cases[] = {{5, 11, true}, {11, 11, false}, {10, 10, false}, {5, 10, false}};
    for (const Case& c : cases) {
        Seat(0)->curPos = c.position;
        Seat(0)->nextPos = c.destination;
        Film(Runner::GuanXingConfirmTarget(5, 9, {}, 11, true));
        StepFor(0.3, 0.02);
        const auto lamp = table.View().lamps[static_cast<std::size_t>(LedAddressing::PathLed(11))];
        EXPECT_EQ(lamp.r + lamp.g + lamp.b > 0, c.shines) << c.position << " to " << c.destination;
    }
}

TEST_F(CardLights, ASealedPlayersPropertiesBreatheUntilHeIsFree) {
    Lay();
    const auto owner = [this](int square) {
        const auto lamps = table.View().lamps;
        const auto& lamp = lamps[static_cast<std::size_t>(LedAddressing::PropertyOwnerLed(square))];
        return RGBColor{lamp.r, lamp.g, lamp.b};
    };
    const auto duck = Seat(1);
    const RGBColor ducks = owner(15), frogs = owner(1);
    CoroutineCaller::Instance()->Call(Runner::ChaFengUseCard(Seat(0), duck));
    StepFor(0.6, 0.02);
    EXPECT_NE(owner(15), ducks);
    EXPECT_EQ(owner(1), frogs);
    duck->chaFengRound = 1;  // the card's animation is over
    Runner::RefreshChaFengActors(*duck);
    StepFor(5, 0.05);
    EXPECT_NE(owner(15), ducks);

    Seat(0)->nextPos = duck->curPos;
    Seat(0)->curMoveStep = 1;
    CoroutineCaller::Instance()->Call(Runner::EventMovePath(Seat(0), 1, {}));
    StepFor(0.9);
    EXPECT_NE(owner(15), ducks) << "while an event has his square";
    StepFor(0.5);

    control.PlotMgr().RecoverPlot(15);
    StepFor(0.5);
    EXPECT_EQ(owner(15), (RGBColor{42, 42, 42})) << "it is the bank's, and shows that at once";

    // Whoever has got a sealed square sees it in his own colour at last.
    control.PlotMgr().GetPlotData(15)->owner = RoleId::JumpFrog;
    std::erase(duck->plots, 15);
    duck->EnterRound();
    StepFor(0.2);
    ExpectBoardAtRest(table, "the seal");
}

}  // namespace
}  // namespace Zantor
