#include "game/model/GuideUtil.h"
#include "MoveTest.h"

namespace Zantor {
namespace {

class GuideTest : public MoveTest {
protected:
    GuideTest() {
        Seat({Frog, Duck});
        state.curRound = 1;
        GuideUtil::SetGuideEnabled(true);
    }
    static const GuideItem* Step(int id) { return ConfigMgr::Instance()->GetGuideItem(id); }
};

TEST_F(GuideTest, TheFirstThreeStepsHaveTheirMoment) {
    const struct {
        int id, round, seat;
        std::vector<int> done;
        bool now;
    } cases[] = {
        {1, 1, 0, {}, true},  {1, 1, 1, {}, false}, {1, 2, 0, {}, false}, {2, 1, 0, {}, false},
        {2, 1, 0, {1}, true}, {3, 1, 0, {}, false}, {3, 1, 0, {2}, true}, {4, 1, 0, {1, 2, 3}, false},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.id);
        state.curRound = c.round;
        state.curPlayerIndex = c.seat;
        state.completedGuides = c.done;
        EXPECT_EQ(GuideUtil::CheckGuideCondition(Step(c.id)), c.now);
    }
}

TEST_F(GuideTest, OneAtATimeAndOnce) {
    int closed = 0;
    auto close = [&] { ++closed; };
    EXPECT_FALSE(GuideUtil::TryShowGuide(7, close));
    EXPECT_TRUE(GuideUtil::TryShowGuide(4, close));
    EXPECT_EQ(state.curGuideId, 4);
    EXPECT_FALSE(GuideUtil::TryShowGuide(5, close));
    EXPECT_TRUE(StepUntil(1, [&] { return closed == 1; }));
    GuideUtil::CompleteGuide(Step(4));
    EXPECT_FALSE(GuideUtil::TryShowGuide(4, close));
    EXPECT_TRUE(GuideUtil::TryShowGuide(4, close, true));
}

// A saved game that was left in the middle of the first steps must take dice again.
TEST_F(GuideTest, NothingIsHeldUpWithoutTheTutorial) {
    state.curGuideId = 1;
    EXPECT_TRUE(GuideUtil::IsDiceInputBlockedByGuide() && GuideUtil::IsCardInputBlockedByGuide());
    GuideUtil::SetGuideEnabled(false);
    EXPECT_FALSE(GuideUtil::IsDiceInputBlockedByGuide() || GuideUtil::IsCardInputBlockedByGuide());
    GuideUtil::SetGuideEnabled(true);
    control.CurPlayerData()->isBot = true;
    EXPECT_FALSE(GuideUtil::IsDiceInputBlockedByGuide() || GuideUtil::IsRoundIntroductionActive());
    EXPECT_FALSE(GuideUtil::TryShowGuide(4, nullptr));
}

}  // namespace
}  // namespace Zantor
