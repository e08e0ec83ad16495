#include "foundation/CoroutineCaller.h"
#include "led/sequences/AdventureBoardLights.h"
#include "LedTest.h"

namespace Zantor {
namespace {

using Squares = AdventureBoardLights::Squares;
using testing::ElementsAre;

class AdventureLights : public LedTest {
protected:
    // The squares that were written in this colour since the last question.
    Squares Written(RGBColor color) {
        Squares squares;
        for (const std::uint32_t word : Words())
            if ((word & 0xFFFFFF) == (color.R << 16 | color.G << 8 | color.B))
                squares.push_back(static_cast<int>(word >> 24));
        return squares;
    }
};

TEST_F(AdventureLights, JumpFasterAndFasterAndFindTheTarget) {
    EXPECT_THAT(AdventureBoardLights::PrepareCandidates({3, 3, 40, 7}, 9), ElementsAre(3, 7, 9));
    EXPECT_THROW(AdventureBoardLights::PrepareCandidates({3}, 36), std::out_of_range);
    engine::RandomGenerator random(5);
    for (const Squares& candidates : {Squares{4}, Squares{4, 12}, Squares{4, 12, 20, 30}}) {
        const auto steps = AdventureBoardLights::CreateSequence(candidates, 4, random);
        ASSERT_EQ(steps.size(), 20);
        float seconds = 0;
        for (std::size_t i = 0; i < steps.size(); ++i) {
            seconds += steps[i].Delay;
            if (i < 2 || i > 12) continue;
            EXPECT_LT(steps[i].Delay, steps[i - 1].Delay);
            EXPECT_EQ(steps[i].Square == steps[i - 1].Square, candidates.size() == 1);
        }
        EXPECT_NEAR(seconds, 3.18, 0.01);
        EXPECT_EQ(steps.back().Square, 4);
    }
}

// G green, W white, . dark, for the squares 4, 12, 20 and 21.
TEST_F(AdventureLights, ShowWhoIsStillInTheDraw) {
    struct Case {
        AdventureBoardLights::Step step;
        Squares revealed;
        const char* seen;
    } const cases[] = {
        {{}, {}, "WWW."},
        {{.Square = 12}, {}, "WGW."},
        {{.Square = 12}, {4, 12}, "WGW."},
        {{.Square = 4, .ShowCandidates = false}, {}, "G..."},
        {{.Square = 4, .ShowCandidates = false}, {4, 12}, "GG.."},
        {{.Square = 4, .Visible = false, .ShowCandidates = false}, {4, 12}, "...."},
    };
    for (const Case& c : cases) {
        const LedColors frame = AdventureBoardLights::BuildFrame({4, 12, 20}, c.step, c.revealed);
        ASSERT_EQ(frame.size(), 36);
        std::string seen;
        for (int square : {4, 12, 20, 21}) {
            const RGBColor color = frame[square].second;
            seen += color == AdventureBoardLights::Green ? 'G' : color == LedColorPalette::Off ? '.' : 'W';
        }
        EXPECT_EQ(seen, c.seen);
    }
}

TEST_F(AdventureLights, HaveTheSquaresUntilTheyStop) {
    lights.SetColor(7, Path::Gold);
    AdventureBoardLights show;
    Sent();
    const auto running = CoroutineCaller::Instance()->Call(show.Play({1, 2, 3}, 2));
    EXPECT_EQ(Written(Path::White), (Squares{1, 2, 3}));
    lights.SetColor(8, Path::Gold);
    EXPECT_TRUE(Sent().empty()) << "others are remembered, but not sent";
    EXPECT_TRUE(StepUntil(4, [&] { return !running.IsRunning(); }));
    Sent();
    show.Stop();
    EXPECT_EQ(Written(Path::Gold), (Squares{7, 8}));
    show.Stop();
    EXPECT_TRUE(Sent().empty());
}

TEST_F(AdventureLights, GiveTheBoardBackHoweverTheyEnd) {
    {
        AdventureBoardLights first, second;
        CoroutineCaller::Instance()->Call(first.Play({1, 2, 3}, 2));
        StepFor(0.3);
        CoroutineCaller::Instance()->Call(second.Play({4, 5}, 5));
        first.Stop();  // it has no squares any more
        EXPECT_TRUE(AdventureBoardLights::Active());
        StepFor(4);
        EXPECT_TRUE(AdventureBoardLights::Active()) << "the target stays lit";
    }
    EXPECT_FALSE(AdventureBoardLights::Active()) << "dropped without a stop";
    EXPECT_FALSE(LedBoardOwners::AdventureShow.Active);
}

}  // namespace
}  // namespace Zantor
