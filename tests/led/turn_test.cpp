// Turns at the simulated table, seen by its lights alone.
#include "board_link/TableTest.h"
#include "bots/BotTurnRunner.h"
#include "foundation/CoroutineCaller.h"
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
    // One after the other.
    std::string Colors(int led, double seconds) {
        std::string colors;
        simulator::Rgb before = Lamp(led);
        for (double passed = 0; passed < seconds; passed += 0.02) {
            StepFor(0.02, 0.02);
            const simulator::Rgb now = Lamp(led);
            if (now == before) continue;
            colors += engine::Format("{0:X6} ", now.r << 16 | now.g << 8 | now.b);
            before = now;
        }
        return colors;
    }
    // The lamp takes this colour at some moment of the next seconds.
    bool Shows(int led, RGBColor color, double limit = 3) {
        return StepUntil(limit, [&] { return Lamp(led) == AsLamp(color); });
    }
};

// Neither the destination's blink nor the arrival's hides what happens there.
TEST_F(TurnLights, LetEverySquareTellWhatHappensOnIt) {
    Connect();
    const std::string arrival = " FFF2B0 000000 FFF2B0";
    const struct {
        const char *what, *throws;
        int square;
        std::function<void(PlotData&)> lay;
        bool stopsMove;  // and tells that before the piece sets out
        std::string colors;
    } cases[] = {
        {"a mine", "throw 3 4", 7, [](PlotData& plot) { plot.isHasDilei = true; }, false,
         "FF1E1E 000000 FF1E1E 000000 FFD0D0 000000 FFD0D0 000000 FF5522 000000 FF5522 000000" + arrival},
        {"a closed street", "throw 5 6", 11,
         [](PlotData& plot) {
             plot.owner = RoleId::BombDuck;
             plot.xieYeRound = 2;
         },
         false, "356A8A DCDCFF 214256 356A8A 214256 356A8A 214256" + arrival},
        {"a pet", "throw 3 4", 4,
         [this](PlotData&) {
             PlayerData& duck = *control.PlayerMgr().PlayerDatas()[1];
             duck.hasPetBarrier = true;
             duck.petBarrierPos = 4;
         },
         true, "000000 FF1E1E 000000 33DA00"},
        {"a trip wire", "throw 3 4", 4, [](PlotData& plot) { plot.isHasBanDao = true; }, true,
         "FF1E1E 6655FF FF1E1E 6655FF FF1E1E 6655FF D8B7FF FF1E1E 33DA00"},
    };
    for (const auto& each : cases) {
        Begin(2);
        each.lay(*control.PlotMgr().GetPlotData(each.square));
        LedSequenceRunner::RefreshAllPlotRoundEffects();
        Do(each.throws);
        ASSERT_TRUE(StepUntilState(State::DiceResult));
        if (!each.stopsMove) {
            StepFor(3);
            Do("lift frog");
            ASSERT_TRUE(StepUntilState(State::PickUpPiece));
            StepFor(1);
            MoveCurrentPiece();
        }
        EXPECT_THAT(Colors(each.square, 4), testing::HasSubstr(each.colors)) << each.what;
        control.ReturnToGameSelection();
    }
}

// The piece has been put down, and the turn still counts as a move.
TEST_F(TurnLights, ShowTheMineThatTheDuckLeavesUnderItself) {
    Connect();
    Begin(2);
    Do("throw 3 4");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    control.PlotMgr().GetPlotData(7)->bombDuckDileiOwnerRoleId = RoleId::BombDuck;
    CoroutineCaller::Instance()->Call(LedSequenceRunner::ArriveDestination(0, 7, true, 7));
    CoroutineCaller::Instance()->Call(LedSequenceRunner::BombDuckPassiveMineBury(7));
    EXPECT_THAT(Colors(7, 2), testing::HasSubstr("FF3700 000000 FF3700 000000 FF3700 000000 FFF2B0 000000"));
    // When he leaves it, the square blinks as any other.
    CoroutineCaller::Instance()->Call(LedSequenceRunner::GotoDestination(7, 12, true, 0, 5));
    EXPECT_THAT(Colors(7, 0.8), testing::HasSubstr("FFFFFF 000000 FFFFFF"));
}

// What waits on the new square may hold the turn up, but not the pet.
TEST_F(TurnLights, TakeAPetAlongWithItsOwner) {
    Connect();
    Begin(2);
    Current().hasPetBarrier = true;
    Current().petBarrierPos = 35;
    LedSequenceRunner::RefreshPetBarrierSquare(35);
    Do("throw 3 4");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    ASSERT_TRUE(Shows(35, Path::WarningRed));
    CoroutineCaller::Instance()->Call(LedSequenceRunner::ArriveDestination(0, 7, true, 7));
    Current().petBarrierPos = 6;
    for (const int square : {35, 6}) LedSequenceRunner::RefreshPetBarrierSquare(square);
    StepFor(0.5);
    EXPECT_EQ(Lamp(35), simulator::Rgb());
    EXPECT_EQ(Lamp(6), AsLamp(Path::WarningRed));
}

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

// The lights of a free move take longer than a quick hand.
TEST_F(TurnLights, LeadNobodyToWhereHeIsAlready) {
    for (const double pause : {0.1, 1.0, 1.8}) {
        Connect();
        Begin(2);
        const auto player = control.CurPlayerData();
        Do("throw 3 4");
        ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
        player->MovementService().ConfirmDestination(LedSequenceRunner::SuiXinConfirmTarget(0, {7}, 7, true));
        StepFor(pause);
        MoveCurrentPiece();
        ASSERT_TRUE(StepUntil(5, [&] { return player->curPos == 7; }));
        StepFor(0.3);
        EXPECT_EQ(Colors(3, 2), "") << "after " << pause << " s";
        EXPECT_EQ(Lamp(3), simulator::Rgb());
        control.ReturnToGameSelection();
    }
}

// The saved game is at hand there, with what lies where a bot stood.
TEST_F(TurnLights, AreOutInTheMenu) {
    BotTurnRunner::Install();
    Connect();
    Begin(2);
    const auto bot = control.PlayerMgr().PlayerDatas()[1];
    bot->isBot = true;
    control.PlotMgr().MovePlayer(*bot, 3);
    control.PlotMgr().GetPlotData(3)->xieYeRound = 3;
    GameSaveMgr::TrySaveGameData();
    ASSERT_TRUE(Shows(3, LedColorPalette::Player::ByRoleId(bot->roleId)));
    control.ReturnToGameSelection();
    StepFor(1);
    EXPECT_EQ(Lamp(3), simulator::Rgb());
}

// The board forgets its lights while it is away.
TEST_F(TurnLights, ComeBackWithTheLink) {
    Connect();
    Begin(2);
    const int start = Current().curPos;
    const auto reconnect = [&](const std::vector<int>& lit = {}) {
        Do("cut link");
        StepFor(1);
        ASSERT_TRUE(StepUntil(20, [] { return BleConnectMgr::Instance()->IsConnected(); }));
        StepFor(0.5);
        ExpectBoardAtRest(table, "a reconnect", lit);
    };
    reconnect();
    EXPECT_TRUE(LightsProbe::HasPositionBreathOn(start));
    EXPECT_TRUE(Shows(start, LedColorPalette::Player::ByRoleId(1)));

    // A choice, as those who look for a square or a player light it.
    LedSequenceRunner::SetSelectPlotCandidateState({9, 12}, 12);
    reconnect({9});
    EXPECT_EQ(Lamp(9), AsLamp(LedSequenceRunner::SelectPlotCandidateLow));
    EXPECT_TRUE(Shows(12, LedSequenceRunner::SelectPlotSelectedGreen));
    LedSequenceRunner::StopSelectPlotCandidateBlink(false);
    LedSequenceRunner::ClearPathSquares({9, 12});

    Do("throw 3 4");
    ASSERT_TRUE(StepUntilState(State::WaitMovePiece));
    BoardButtonLedController::SetLight(1, {0, 1, 0});
    StepFor(2);
    const int button = LedAddressing::BoardButtonLed(1);
    const auto green = Lamp(button);
    ASSERT_NE(green, AsLamp({0, 0, 0}));
    reconnect();
    EXPECT_TRUE(LightsProbe::HasDestinationBlinkOn(start + 7));
    EXPECT_TRUE(Shows(start + 6, Path::White)) << "the sweep";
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
