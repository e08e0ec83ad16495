// Properties that change hands by force, and the octopus's tentacles.
#include "foundation/CoroutineCaller.h"
#include "game/model/PlotData.h"
#include "led/engine/LedAddressing.h"
#include "led/LedTest.h"

namespace Zantor {
namespace {

using Runner = LedSequenceRunner;
using Change = CrazyOctopusTentacleLedChangeType;

class TakeoverTest : public LedTest {
protected:
    TakeoverTest() { Seat({RoleId::JumpFrog, RoleId::BombDuck}); }

    static RGBColor Known(int led) { return LedStateStore::Instance().GetColor(led); }
    std::vector<RGBColor> Property(int square) {
        std::vector<RGBColor> colors = {Known(LedAddressing::PropertyOwnerLed(square))};
        for (const int led : LedAddressing::PropertyLevelLeds(square)) colors.push_back(Known(led));
        return colors;
    }
    void Own(int square, int role, int level) {
        plots.GetPlotData(square)->owner = role;
        plots.GetPlotData(square)->level = level;
    }
    CrazyOctopusTentacleLedTarget Reach(int square, Change change = Change::None, int from = 0, int to = 0) {
        const auto plot = plots.GetPlotData(square);
        return {plot, plot->Config()->contry, plot->owner, from, to, change};
    }

    const RGBColor frog = LedColorPalette::Player::ByRoleId(RoleId::JumpFrog);
    const RGBColor duck = LedColorPalette::Player::ByRoleId(RoleId::BombDuck);
};

TEST_F(TakeoverTest, ASquareTakesTheColourOfItsNewOwner) {
    Own(3, RoleId::BombDuck, 2);
    const auto running =
        CoroutineCaller::Instance()->Call(Runner::QiangMaiUseCard(3, RoleId::JumpFrog, RoleId::BombDuck, 2));
    EXPECT_THAT(Property(3), testing::ElementsAre(frog, frog, frog, Off, Off)) << "at first the old one's";
    EXPECT_TRUE(StepUntil(10, [&] { return !running.IsRunning(); }, 0.01));
    EXPECT_THAT(Property(3), testing::ElementsAre(duck, duck, duck, Off, Off));
    EXPECT_EQ(Known(3), Off);

    // Stopped anywhere, it leaves the same.
    for (double after = 0.1; after < 4; after += 0.3) {
        const auto stopped = CoroutineCaller::Instance()->Call(
            Runner::QiangMaiUseCard(3, RoleId::JumpFrog, RoleId::BombDuck, 2));
        StepFor(after, 0.02);
        stopped.Stop();
        EXPECT_THAT(Property(3), testing::ElementsAre(duck, duck, duck, Off, Off)) << after;
        EXPECT_EQ(Known(3), Off) << after;
    }
}

TEST_F(TakeoverTest, NobodyTakesFromNobody) {
    ExpectLog("[灯效][强买卡] 跳过");
    Sent();
    CoroutineCaller::Instance()->Call(Runner::QiangMaiUseCard(3, 0, RoleId::BombDuck, 2));
    EXPECT_TRUE(Sent().empty());
}

TEST_F(TakeoverTest, TentaclesGoRoundTheBoardFromTheOctopus) {
    EXPECT_EQ(Runner::GetClockwiseStreetOffset(7, 2), 3);
    EXPECT_EQ(Runner::GetClockwiseStreetOffset(3, 3), 0);
    EXPECT_EQ(Runner::GetClockwiseStreetOffset(0, 5), 8);
    EXPECT_EQ(Runner::GetClockwiseStreetOffset(4, 9), 8);

    Own(5, RoleId::JumpFrog, 2);
    std::vector<int> reached;
    auto withoutOwner = Reach(10, Change::Upgrade, 0, 1);
    const auto running = CoroutineCaller::Instance()->Call(Runner::CrazyOctopusTentacles(
        {Reach(6), Reach(33), Reach(5, Change::Upgrade, 1, 2), withoutOwner, Reach(28)}, 7,
        [&](auto& target) { reached.push_back(target.Plot->id); }));
    EXPECT_EQ(Known(28), (RGBColor{255, 79, 203}));
    EXPECT_TRUE(StepUntil(20, [&] { return !running.IsRunning(); }, 0.01));
    EXPECT_THAT(reached, testing::ElementsAre(28, 33, 5, 6));
    EXPECT_THAT(Property(5), testing::ElementsAre(frog, frog, frog, Off, Off));
    for (const int square : reached) EXPECT_EQ(Known(square), Off);
}

}  // namespace
}  // namespace Zantor
