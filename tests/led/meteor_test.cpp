// A street under a meteor.
#include "foundation/CoroutineCaller.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/LedTest.h"

namespace Zantor {
namespace {

using Runner = LedSequenceRunner;

struct Animation : Runner::MeteorAnimation {
    Animation() { PresentationDuration = 5; }
    bool IsPlaying() const override { return playing; }
    float PresentationTime() const override { return time; }
    bool playing = true;
    float time = 0;
};

class MeteorTest : public LedTest {
protected:
    MeteorTest() {
        Seat({RoleId::JumpFrog, RoleId::BombDuck});
        lights.SetColor(LedAddressing::PathLed(8), Path::White);  // on its way
        Sent();
    }
    Runner::Plots Street() { return {plots.GetPlotData(12), plots.GetPlotData(10), plots.GetPlotData(11)}; }
    static RGBColor Known(int square) {
        return LedStateStore::Instance().GetColor(LedAddressing::PathLed(square));
    }
    engine::RoutineHandle Start() {
        return CoroutineCaller::Instance()->Call(Runner::MeteorCard(&animation, 5, Street(), true));
    }
    void At(float time) {
        animation.time = time;
        StepFor(0.02);
    }
    void ExpectRest() {
        for (int square = 5; square <= 12; ++square) EXPECT_EQ(Known(square), Off) << square;
        for (int slot = 0; slot < LedBoardEffectAdapter::MaxActorCount; ++slot)
            EXPECT_LT(effects.GetActorGeneration(slot), 0) << "still runs";
    }

    Animation animation;
};

TEST_F(MeteorTest, FollowsTheAnimation) {
    const auto running = Start();
    const RGBColor glow = Known(10);
    EXPECT_LT(glow.R, 60);
    At(1);
    EXPECT_TRUE(std::ranges::none_of(Sent(), [](auto& request) { return request.has_effect_start(); }));
    At(1.02f);
    const auto sent = Sent();
    const auto flight = std::ranges::find_if(sent, [](auto& request) { return request.has_effect_start(); });
    ASSERT_NE(flight, sent.end());
    At(2.18f);
    EXPECT_EQ(Known(11), Path::White);
    EXPECT_EQ(Known(8), Off) << "it has passed";
    At(2.3f);
    EXPECT_EQ(Known(11), (RGBColor{255, 96, 12}));
    At(4.5f);
    EXPECT_LT(Known(11).R, 255);
    EXPECT_TRUE(running.IsRunning());
    At(5);
    EXPECT_FALSE(running.IsRunning());
    ExpectRest();
}

TEST_F(MeteorTest, LeavesTheBoardAtRestWheneverThePanelCloses) {
    for (const bool stopped : {false, true}) {
        for (const float time : {0.5f, 1.5f, 2.2f, 3.0f, 4.5f}) {
            SCOPED_TRACE(time);
            animation = {};
            const auto running = Start();
            for (float now = 0; now <= time; now += 0.1f) At(now);
            if (stopped)
                running.Stop();
            else
                animation.playing = false;
            StepFor(0.05);
            EXPECT_FALSE(running.IsRunning());
            lights.SetColor(LedAddressing::PathLed(8), Off);
            ExpectRest();
        }
    }
}

TEST_F(MeteorTest, AStreetIsDestroyedWithoutAnAnimation) {
    const auto players = save->playerDatas;
    players[0]->curPos = players[1]->curPos = 11;
    EXPECT_THAT(Runner::GetStreetDestroyAffectedPlayerSquares(players, {10, 11, 12}),
                testing::ElementsAre(11));
    const auto running = CoroutineCaller::Instance()->Call(
        Runner::PropertyStreetDestroy(RoleId::JumpFrog, 5, Street(), players, true));
    StepFor(0.5);
    EXPECT_TRUE(running.IsRunning());
    EXPECT_TRUE(StepUntil(20, [&] { return !running.IsRunning(); }, 0.01));
    for (int square = 5; square <= 13; ++square) EXPECT_EQ(Known(square), Off) << square;
    ExpectLog("skipped: no street plots.");
    CoroutineCaller::Instance()->Call(Runner::PropertyStreetDestroy(RoleId::JumpFrog, 5, {}, {}, true));
}

}  // namespace
}  // namespace Zantor
