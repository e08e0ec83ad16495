// The lights of cards, traps and lasting states give the board back, whenever they end.
#include "board_link/TableTest.h"
#include "foundation/CoroutineCaller.h"
#include "led/LightsProbe.h"
#include "samples/LightSamples.h"

namespace Zantor {
namespace {

class LightSamplesTest : public TableTest, public testing::WithParamInterface<LightSample> {
protected:
    static constexpr double Frame = 0.05;

    LightSamplesTest() { ThinPanel::StandInForAllBut(LightSample::Panels()); }

    engine::RoutineHandle Play() {
        LightSample::LayBoard();
        StepFor(1, Frame);
        return CoroutineCaller::Instance()->Call(GetParam().play());
    }
    void ExpectRest(const std::string& after, const std::vector<int>& except = {}) {
        StepFor(0.3, Frame);
        EXPECT_FALSE(LedBoardOwners::IsBoardPresentationActive()) << after;
        EXPECT_FALSE(LedBoardOwners::PetBarrierFollowActive) << after;
        ExpectBoardAtRest(table, after, except);
    }
};

TEST_P(LightSamplesTest, GiveTheBoardBackWheneverTheyEnd) {
    Connect();
    Begin(4);
    const auto whole = Play();
    EXPECT_TRUE(StepUntil(20, [&] { return !whole.IsRunning(); }, Frame));
    ExpectRest("its end", GetParam().staysLit);
    for (double after = 0; !HasFailure(); after += 0.15) {
        const auto cut = Play();
        StepFor(after, Frame);
        if (!cut.IsRunning()) break;
        cut.Stop();
        ExpectRest(engine::Format("a stop at {0:F2} s", after));
    }
}

INSTANTIATE_TEST_SUITE_P(All, LightSamplesTest, testing::ValuesIn(LightSample::All()),
                         [](auto& sample) { return sample.param.name; });

}  // namespace
}  // namespace Zantor
