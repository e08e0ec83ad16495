// Turns at the simulated table, seen by its lights alone.
#include "board_link/TableTest.h"
#include "game/model/PlayerMovementService.h"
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
    StepFor(2);
    reconnect();
    EXPECT_TRUE(LightsProbe::HasDestinationBlinkOn(start + 7));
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

    // What the player does next, until it is somebody's turn to throw again.
    void PlayTurn() {
        const int turn = Data().curRound * 10 + Data().curPlayerIndex;
        for (int tries = 0; tries < 60 && !HasEnded(); ++tries) {
            if (Random::Range(0, 20) == 0) Disturb();
            if (MessageProcessor::IsDiceInputAllowed(control.MainProcedure(), control.BindDiceProcedure(),
                                                     Now()))
                Do(engine::Format("throw {0} {1}", Random::Range(1, 7), Random::Range(1, 7)));
            else if (Now() == State::WaitMovePiece || Now() == State::PickUpPiece)
                MoveCurrentPiece();
            StepUntil(
                Random::Range(1, 5),
                [&] {
                    if (engine::Clock::RealTime() >= menuAt_) {
                        menuAt_ = 1e300;
                        GameUIMgr::Instance()->ShowPanel("UIMenu");
                    }
                    return HasEnded();
                },
                Frame);
            if (Data().curRound * 10 + Data().curPlayerIndex != turn) return;
        }
    }

    double menuAt_ = 1e300;
};

TEST_F(LongTurnLights, BelongToSomebodyAndComeToRest) {
    Connect();
    const int matches = Rounds(200);
    for (int seed = 0; seed < matches && !HasFailure(); ++seed) {
        Random::Seed(seed);
        Begin(2);
        for (int turn = 0; turn < 40 && !HasEnded() && !HasFailure(); ++turn) {
            PlayTurn();
            StepUntil(30, [] { return BleConnectMgr::Instance()->IsConnected(); }, Frame);
            Settle();
            if (!HasEnded()) ExpectBoardAtRest(table, engine::Format("turn {0} of seed {1}", turn, seed));
        }
        control.ReturnToGameSelection();
    }
}

}  // namespace
}  // namespace Zantor
