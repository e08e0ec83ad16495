// The tutorial in the first turn of a game at the simulated table, and the window it cuts into the dark.
#include "board_link/TableTest.h"
#include "engine/core/Lists.h"
#include "engine/render/Sprite.h"
#include "game/model/GuideUtil.h"
#include "ui/panels/setup/UIGuide.h"
#include "ui/panels/ThinPanel.h"
#include "ui/widgets/UIGuideHoleMask.h"

namespace Zantor {
namespace {

class Tutorial : public TableTest {
protected:
    Tutorial() {
        ThinPanel::StandInForAll(false);
        GuideUtil::SetGuideEnabled(true);
        Connect();
    }
    static bool IsOpen() { return GameUIMgr::Instance()->IsActive("UIGuide"); }
    bool AwaitStep(int step) {
        return StepUntil(60, [&] { return IsOpen() && Data().curGuideId == step; });
    }
    bool HasDone(int step) const { return engine::Contains(Data().completedGuides, step); }
};

TEST_F(Tutorial, LeadsThroughTheFirstTurn) {
    QuickStart(2, 0, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
    for (int seat = 0; seat < 2; ++seat) Do("stand " + Piece(seat) + " 0");
    ASSERT_TRUE(AwaitStep(1));
    Do("throw 1 2");  // too early
    Do("button 2");
    ASSERT_TRUE(AwaitStep(2));
    EXPECT_TRUE(HasDone(1));
    ASSERT_TRUE(StepUntil(60, [] { return !IsOpen(); }));
    EXPECT_TRUE(HasDone(2));
    ASSERT_TRUE(StepUntilState(State::WaitUsePropOrThrowDice));
    StepFor(3);

    Do("throw 2 3");
    StepFor(5);
    if (Now() != State::WaitMovePiece) Do("button 2");  // the frog may ask where to jump
    ASSERT_TRUE(AwaitStep(3));
    MoveCurrentPiece();
    ASSERT_TRUE(StepUntil(20, [this] { return HasDone(3); }));

    ASSERT_TRUE(StepUntil(20, [] { return GameUIMgr::Instance()->IsActive("UIBuyPlot"); }));
    StepFor(2);
    Do("button 1");
    ASSERT_TRUE(AwaitStep(4));
    Do("button 1");  // still speaking
    StepFor(1);
    EXPECT_TRUE(IsOpen());
    ASSERT_TRUE(StepUntil(90, [&] {
        Do("button 3");
        StepFor(1);
        return HasDone(4);
    }));
    EXPECT_TRUE(StepUntil(30, [&] { return Data().curPlayerIndex == 1; }));
}

TEST_F(Tutorial, LeavesBotsAlone) {
    QuickStart(0, 4, {std::begin(simulator::DieHardwareIds), std::end(simulator::DieHardwareIds)});
    for (int i = 0; i < 60; ++i) {
        StepFor(1);
        ASSERT_FALSE(IsOpen());
    }
}

// A frame of 100 pixels, clear from 10 to 89, with round corners of 12.
TEST(GuideHoleMask, FindsTheClearMiddleOfAFrame) {
    std::vector<std::uint8_t> pixels(100 * 100 * 4, 255);
    for (int y = 10; y < 90; ++y)
        for (int x = 10; x < 90; ++x) {
            const int inX = std::min(x - 10, 89 - x), inY = std::min(y - 10, 89 - y);
            if (inX + inY >= 12) pixels[(y * 100 + x) * 4 + 3] = 0;
        }
    const auto frame = engine::Sprite::FromTexture(engine::Texture::FromPixels(100, 100, pixels));
    const auto middle = UIGuideHoleMask::MiddleOf(*frame);
    ASSERT_TRUE(middle);
    EXPECT_NEAR(glm::distance(middle->rect.Center(), engine::Vector2(0.5f)), 0, 1e-5);
    EXPECT_NEAR(glm::distance(middle->rect.Size(), engine::Vector2(0.8f)), 0, 1e-5);
    EXPECT_EQ(middle->radius, engine::Vector2(0.12f));

    const std::vector<std::uint8_t> full(100 * 100 * 4, 255);
    EXPECT_FALSE(
        UIGuideHoleMask::MiddleOf(*engine::Sprite::FromTexture(engine::Texture::FromPixels(100, 100, full))));
}

}  // namespace
}  // namespace Zantor
