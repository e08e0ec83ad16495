// Turns at the simulated table, seen by its lights alone.
#include "board_link/TableTest.h"
#include "game/model/PlayerMovementService.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/LightsProbe.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

using engine::Random;
using Path = LedColorPalette::Path;

class TurnLights : public TableTest {
protected:
    // Left alone, every presentation is over by then.
    void Settle() { StepFor(5, 0.05); }

    simulator::Rgb Lamp(int led) { return table.View().lamps[static_cast<std::size_t>(led)]; }
    static simulator::Rgb AsLamp(RGBColor color) {
        const std::uint32_t word = LedTransport::BuildRgb(color);
        return {static_cast<std::uint8_t>(word >> 16), static_cast<std::uint8_t>(word >> 8),
                static_cast<std::uint8_t>(word)};
    }
    // The lamp takes this colour at some moment of the next seconds.
    bool Shows(int led, RGBColor color, double limit = 3) {
        return StepUntil(limit, [&] { return Lamp(led) == AsLamp(color); });
    }
};

TEST_F(TurnLights, LeadThePieceRound) {
    Connect();
    Begin(2);
    const int start = Current().curPos;
    const RGBColor frog = LedColorPalette::Player::ByRoleId(Current().roleId);
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(start));
    EXPECT_TRUE(Shows(start, frog)) << "the breath under the piece at its top";
    ExpectBoardAtRest(table, "the turn's start");

    Do("throw 3 4");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    const int target = Current().nextPos;
    ASSERT_EQ(target, start + 7);
    EXPECT_TRUE(Shows(start, Path::White)) << "the square to leave blinks";
    EXPECT_TRUE(LightsProbe::HasDestinationBlinkOn(target));
    EXPECT_TRUE(Shows(target - 1, Path::White)) << "the sweep reaches the square before the destination";
    EXPECT_EQ(Lamp(target + 1), simulator::Rgb());
    EXPECT_TRUE(Shows(target, frog)) << "the destination blinks in the mover's colour";

    Do("lift " + CurrentPiece());
    ASSERT_TRUE(StepUntilState(State::PickUpPiece));
    StepFor(0.5);
    for (int square = start; square < target; ++square)
        EXPECT_EQ(Lamp(square), AsLamp({50, 50, 50})) << square;
    EXPECT_TRUE(Shows(target, frog));

    Do("put " + CurrentPiece() + " " + std::to_string(target));
    EXPECT_TRUE(Shows(target, Path::WarmWhite)) << "the arrival flashes";
    // Nothing holds this turn up, so the next one begins.
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    EXPECT_TRUE(StepUntil(3, [&] { return LightsProbe::HasPositionBreathOn(Current().curPos); }));
    Settle();
    ExpectBoardAtRest(table, "the arrival");
}

// The board forgets its lights while it is away.
TEST_F(TurnLights, ComeBackWithTheLink) {
    Connect();
    Begin(2);
    const int start = Current().curPos;
    const auto reconnect = [&] {
        Do("cut link");
        StepFor(1);
        ASSERT_TRUE(StepUntil(20, [] { return BleConnectMgr::Instance()->IsConnected(); }));
        StepFor(0.5);
        ExpectBoardAtRest(table, "a reconnect");
    };
    reconnect();
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(start));
    EXPECT_TRUE(Shows(start, LedColorPalette::Player::ByRoleId(1)));

    Do("throw 3 4");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    BoardButtonLedController::SetLight(1, {0, 1, 0});
    StepFor(2);
    const int button = LedAddressing::BoardButtonLed(1);
    const auto green = Lamp(button);
    ASSERT_NE(green, AsLamp({0, 0, 0}));
    reconnect();
    EXPECT_TRUE(LightsProbe::HasDestinationBlinkOn(start + 7));
    EXPECT_EQ(Lamp(button), green);
}

// A round of four, written down second by second: who looks at the board alone can follow it.
TEST_F(TurnLights, TellARoundOfFour) {
    Connect();
    Begin(4);
    table.Play(R"(1 throw 1 2
        4 lift frog
        5.5 put frog 3
        9 throw 1 4
        14 move duck 5
        18 throw 2 4
        21 move octopus 6
        25 throw 3 5
        28 move rabbit 8)");
    StepFor(0.5);
    std::string diary, before;
    for (int second = 0; second <= 31; ++second) {
        std::string lights = table.With([](simulator::Table& each) { return each.board.DescribeLights(); });
        if (lights != before) diary += engine::Format("{0}: {1}\n", second, lights);
        before = std::move(lights);
        StepFor(1);
    }
    EXPECT_EQ(diary, R"(0: breath 0 33DA00
4: blink 3 33DA00; 0-2 323232
6: blink 3 FFF2B0; strip 3 061B00
7: breath 0 FFBB00; strip 3 082400
11: blink 5 FFBB00; blink 0 FFFFFF; strip 3 082400
12: blink 5 FFBB00; expand 0-4 FFFFFF; strip 3 082400
14: blink 5 FFBB00; 0-4 323232; strip 3 082400
15: blink 5 FFF2B0; strip 3 082400; strip 5 150F00
16: breath 0 FF70A9; strip 3 082400; strip 5 2A1F00
21: blink 6 FF70A9; 0-5 323232; strip 3 082400; strip 5 2A1F00
22: blink 6 FFF2B0; strip 3 082400; strip 5 2A1F00; strip 6 15090E
23: breath 0 0D9DDB; strip 3 082400; strip 5 2A1F00; strip 6 2A121C
28: blink 8 0D9DDB; 0-6 323232; strip 3 082400; strip 5 2A1F00; strip 6 2A121C
29: blink 8 FFF2B0; strip 3 082400; strip 5 2A1F00; strip 6 2A121C; strip 8 010D12
30: breath 3 33DA00; strip 3 082400; strip 5 2A1F00; strip 6 2A121C; strip 8 021A24
)");
}

// Whole matches in which the link is cut and the menu opened at any moment.
class LongTurnLights : public TurnLights {
protected:
    static constexpr double Frame = 0.05;

    bool HasEnded() const { return control.MainProcedure() != GameMainProcedure::PlayGame; }

    void Disturb() {
        const double after = Random::Range(0, 40) * 0.1;
        switch (Random::Range(0, 4)) {
            case 0:
                table.Play(engine::Format("{0} cut link", after));
                break;
            case 1:
                table.Play(engine::Format("{0} board off", after));
                table.Play(engine::Format("{0} board on", after + 2));
                break;
            default:
                menuAt_ = engine::Clock::RealTime() + after;
        }
    }

    bool WantsDice() const {
        return MessageProcessor::IsDiceInputAllowed(control.MainProcedure(), control.BindDiceProcedure(),
                                                    Now());
    }

    // Until somebody else's turn begins.
    void PlayTurn() {
        const int turn = Data().curRound * 10 + Data().curPlayerIndex;
        for (int tries = 0; tries < 60 && !HasEnded(); ++tries) {
            if (Data().curRound * 10 + Data().curPlayerIndex != turn) return;
            if (Random::Range(0, 20) == 0) Disturb();
            const bool throws = WantsDice();
            if (throws)
                Do(engine::Format("throw {0} {1}", Random::Range(1, 7), Random::Range(1, 7)));
            else if (Now() == State::WaitMovePiece || Now() == State::PickUpPiece)
                MoveCurrentPiece();
            // A throw is not repeated before the last one has been given up.
            const double until = engine::Clock::RealTime() + (throws ? 8 : Random::Range(1, 4));
            while (!HasEnded() && engine::Clock::RealTime() < until && throws == WantsDice()) {
                Step(Frame);
                if (engine::Clock::RealTime() < menuAt_) continue;
                menuAt_ = 1e300;
                GameUIMgr::Instance()->ShowPanel("UIMenu");
            }
        }
    }

    // The link may still be lost meanwhile.
    void ComeToRest() {
        const auto& link = *BleConnectMgr::Instance();
        int session = 0;
        do {
            StepUntil(30, [&] { return link.IsConnected(); }, Frame);
            session = link.ConnectionSession();
            Settle();
        } while (session != link.ConnectionSession());
    }

    double menuAt_ = 1e300;
};

TEST_F(LongTurnLights, BelongToSomebodyAndComeToRest) {
    AllowLog("本轮投骰结果无效");  // the link was lost in a throw
    AllowLog("本次投骰数据无效");
    ExpectLog("[Dice][Diagnostics]");
    Connect();
    const int matches = Rounds(200);
    for (int seed = 0; seed < matches && !HasFailure(); ++seed) {
        Random::Seed(seed);
        Begin(2);
        for (int turn = 0; !HasEnded() && !HasFailure(); ++turn) {
            PlayTurn();
            ComeToRest();
            if (HasEnded()) break;
            ExpectBoardAtRest(table, engine::Format("turn {0} of seed {1}", turn, seed));
            if (Now() != State::WaitUsePropOrThrowDice) continue;
            // Those who rest pass their turns on meanwhile: this one may just have begun.
            const auto shows = [this] {
                const auto plot = LedSequenceRunner::GetPlotDataBySquare(Current().curPos);
                return LightsProbe::HasPositionBreathOn(Current().curPos) !=
                       LedSequenceRunner::ShouldCurrentPositionBreathYieldToTrap(plot);
            };
            EXPECT_TRUE(StepUntil(5, shows, Frame)) << "turn " << turn << " of seed " << seed;
        }
        control.ReturnToGameSelection();
    }
    EXPECT_FALSE(HasLogged("[Table] the board refuses"));
}

}  // namespace
}  // namespace Zantor
