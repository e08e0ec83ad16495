// The board beside the panels that its lights follow: what is seen on both happens at the same time.
#include "board_link/TableTest.h"
#include "foundation/CoroutineCaller.h"
#include "led/LightsProbe.h"
#include "samples/LightSamples.h"
#include "ui/panels/cards/UIDaoDanAnim.h"
#include "ui/panels/cards/UITouZhiZhaDan.h"

namespace Zantor {
namespace {

class FlightLights : public TableTest {
protected:
    static constexpr double Frame = 1.0 / 60;
    static constexpr int Target = LightSample::Places[1];

    FlightLights() { ThinPanel::StandInForAllBut(LightSample::Panels()); }

    void Play(const std::string& name) {
        Connect();
        Begin(4);
        LightSample::LayBoard();
        StepFor(1);
        const auto& samples = LightSample::All();
        running =
            CoroutineCaller::Instance()->Call(std::ranges::find(samples, name, &LightSample::name)->play());
    }
    bool Shows(int square, RGBColor color) {
        const auto lamp = table.View().lamps[static_cast<std::size_t>(square)];
        return lamp.r == color.R && lamp.g == color.G && lamp.b == color.B;
    }
    // Frames from when the first holds until the second does.
    int FramesBetween(const std::function<bool()>& first, const std::function<bool()>& second) {
        EXPECT_TRUE(StepUntil(10, first, Frame));
        int frames = 0;
        for (; frames < 60 && !second(); ++frames) Step(Frame);
        return frames;
    }
    template <class Panel>
    void ExpectFlashAtImpact(int target = Target) {
        const auto* panel = GameUIMgr::Instance()->GetPanel<Panel>();
        ASSERT_TRUE(panel);
        EXPECT_LE(FramesBetween([&] { return panel->HasImpacted(); },
                                [&] { return Shows(target, LedColorPalette::Path::White); }),
                  2);
    }

    engine::RoutineHandle running;
};

TEST_F(FlightLights, TheTargetFlashesWhenTheMissileHits) {
    Play("missile");
    ExpectFlashAtImpact<UIDaoDanAnim>();
}

TEST_F(FlightLights, TheTargetFlashesWhenTheBombGoesOff) {
    Play("thrown_bomb");
    ExpectFlashAtImpact<UITouZhiZhaDan>();
}

TEST_F(FlightLights, ItFlashesAlsoUnderWhoeverHasThrownIt) {
    Play("thrown_bomb_on_the_spot");
    ExpectFlashAtImpact<UITouZhiZhaDan>(LightSample::Places[0]);
}

// Every thunder of the storm's animation, at its speed.
TEST_F(FlightLights, TheStormTurnsPurpleWhiteAtEachThunder) {
    Connect();
    Begin(4);
    const auto storm = LedSequenceRunner::StartTornadoPresentation(control.CurPlayerData(), 1.5f);
    const auto isPurple = [&] {
        const auto lamps = table.View().lamps;
        return std::any_of(lamps.begin(), lamps.begin() + LedAddressing::SquareCount,
                           [](auto& lamp) { return lamp.r > lamp.b / 2 && lamp.b > 0; });
    };
    storm->OnAnimationEvent("tornado_start");
    for (const char* phase : {"funnel_touch", "surge", "funnel_lift"}) {
        StepFor(0.5, Frame);
        EXPECT_FALSE(isPurple()) << phase;
        storm->OnAnimationEvent(phase);
        Step(Frame);
        storm->OnAnimationEvent("thunder");
        EXPECT_LE(FramesBetween([] { return true; }, isPurple), 2) << phase;
        StepFor(0.3, Frame);
        EXPECT_FALSE(isPurple()) << phase << ": it is over";
    }
}

// The two lights meet on the target before it blinks, and whoever lands later turns it golden.
TEST_F(FlightLights, TheSlingshotsTargetWaitsForBothLights) {
    Connect();
    Begin(4);
    control.CurPlayerData()->curPos = 0;
    auto shot = LedSequenceRunner::StartSlingshotPresentation(control.CurPlayerData(), 10);
    const auto lights = [&] {
        StepFor(0.1, Frame);
        const std::string all =
            table.With([](simulator::Table& each) { return each.board.DescribeLights(); });
        return all.substr(0, all.find(';'));
    };
    shot->OnAnimationEvent("slingshot_start");
    EXPECT_EQ(lights(), "breath 0 33DA00");
    shot->OnAnimationEvent("release");
    shot->OnAnimationEvent("hit");
    EXPECT_EQ(lights(), "expand 0-10 33DA00");
    StepFor(0.6, Frame);
    EXPECT_EQ(lights(), "blink 10 FFFFFF");
    shot->OnAnimationEvent("piece_land");
    EXPECT_EQ(lights(), "breath 10 FFD24A");
    shot.reset();
    StepFor(0.3, Frame);
    ExpectBoardAtRest(table, "a slingshot that nobody has disposed of");

    EXPECT_FALSE(LedBoardOwners::TornadoActive);
    const auto storm = LedSequenceRunner::StartTornadoPresentation(control.CurPlayerData(), 1);
    LedSequenceRunner::StartTornadoPresentation(control.CurPlayerData(), 1)->Dispose();
    EXPECT_TRUE(LedBoardOwners::TornadoActive) << "a second storm has nothing to end";
}

}  // namespace
}  // namespace Zantor
