// The wheels of the screen, on the ring of squares.
#include "board_link/TableTest.h"
#include "led/LedTest.h"
#include "led/LightsProbe.h"
#include "led/sequences/LuckyWheelBoardFill.h"

namespace Zantor {
namespace {

using Wheel = LuckyWheelBoardFill;

constexpr RGBColor Green = {82, 214, 164}, Pink = {255, 105, 127};

class WheelFill : public LedTest {};

TEST_F(WheelFill, TurnsWithTheWheel) {
    const std::pair<float, int> cases[] = {{0, 0},      {4.9f, 0},    {5, 1},   {90, 9},  {-5, 0},
                                           {-5.1f, 35}, {354.9f, 35}, {355, 0}, {1085, 1}};
    for (const auto& [degrees, offset] : cases) EXPECT_EQ(Wheel::GetOffset(degrees), offset) << degrees;
    const LedColors frame = Wheel::BuildFrame(5);
    ASSERT_EQ(frame.size(), 36);
    for (const int square : {34, 35, 0}) EXPECT_EQ(frame[square], std::pair(square, Pink));
    for (const int square : {1, 2, 3}) EXPECT_EQ(frame[square], std::pair(square, Green));
}

TEST_F(WheelFill, SendsWhatChangedTenTimesASecond) {
    Wheel wheel;
    wheel.SetAngle(0, 0, true);
    EXPECT_TRUE(Sent().empty()) << "it has no squares yet";
    wheel.Start();
    Sent();
    const auto sends = [&](float degrees, double now, bool force = false) {
        wheel.SetAngle(degrees, now, force);
        return Words().size() == 36;
    };
    EXPECT_TRUE(sends(0, 10));
    EXPECT_FALSE(sends(10, 10.05));
    EXPECT_TRUE(sends(10, 10.05, true));
    EXPECT_FALSE(sends(11, 10.3)) << "the same picture";
    EXPECT_TRUE(sends(20, 10.3));
    lights.SetColor(4, Path::Gold);
    EXPECT_TRUE(Sent().empty()) << "the squares are the wheel's";
}

TEST_F(WheelFill, ShowsTheLitCellOfBothPrisonWheels) {
    Wheel wheel;
    wheel.Start();
    Sent();
    wheel.SetPrisonHighlights(1, 5, 0, false);
    const auto words = Words();
    ASSERT_EQ(words.size(), 36);
    for (int square = 0; square < 36; ++square) {
        const bool lit = (square >= 3 && square < 6) || square >= 33;
        RGBColor color = Wheel::GetPrisonSlotColor(square / 3);
        if (!lit) color = {color.R / 6, color.G / 6, color.B / 6};
        EXPECT_EQ(words[square], LedTransport::Pack(square, color)) << square;
    }
}

TEST_F(WheelFill, TheWinnersLightsAreNotTouched) {
    LedTransport::WinnerDisplayActive = true;
    Wheel wheel;
    wheel.Start();
    EXPECT_FALSE(Wheel::Active());
}

class WheelAtTheTable : public TableTest {};

TEST_F(WheelAtTheTable, LeavesTheBoardAtRestHoweverItEnds) {
    Connect();
    Begin(2);
    const auto spin = [&](Wheel& wheel) {
        wheel.Start();
        wheel.SetAngle(30, 0, true);
        StepFor(0.2);
        EXPECT_NE(LightsProbe::DifferenceFromRest(table.View()), "");
    };
    const auto expectRest = [&](const char* after) {
        StepFor(0.3);
        EXPECT_FALSE(Wheel::Active() || LedBoardOwners::WheelFill.Active) << after;
        ExpectBoardAtRest(table, after);
    };
    {
        Wheel wheel;
        spin(wheel);
        wheel.FinishSpin();
        expectRest("the spin");
        control.PlotMgr().GetPlotData(12)->isHasLuZhang = true;  // what the wheel gave
        wheel.Stop();
        expectRest("the wheel's close");

        spin(wheel);
        Wheel next;
        spin(next);
        wheel.Stop();
        EXPECT_TRUE(Wheel::Active()) << "the next wheel has the squares";
    }
    expectRest("the end of both");
}

}  // namespace
}  // namespace Zantor
