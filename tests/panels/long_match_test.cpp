// Whole matches through the real panels, by people who press whatever button they feel like.
#include "flow/Match.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

class LongPanelMatch : public FlowTest {
protected:
    LongPanelMatch() { ThinPanel::StandInForAll(false); }

    std::string OpenPanels() const {
        std::string names;
        for (auto* panel : GameUIMgr::Instance()->GetAllActivePanel()) names += panel->Object().Name() + " ";
        return names;
    }
};

TEST_F(LongPanelMatch, EveryMatchComesToItsEnd) {
    engine::RandomGenerator chance(7);
    const int matches = Rounds(100);
    for (int seed = 0; seed < matches; ++seed) {
        engine::Random::Seed(seed);
        Begin(2 + seed % 3);
        int turn = -1;
        double since = 0;
        while (!HasEnded()) {
            Act();
            if (chance.Range(0, 5) == 0) MessageCenterMgr::Instance()->OnClickButton(1 << chance.Range(0, 3));
            Step(Frame);
            since += Frame;
            const int now = Data().curRound * 10 + Data().curPlayerIndex;
            if (now != turn) {
                turn = now;
                since = 0;
                CheckBooks();
            }
            ASSERT_LT(since, 300) << "seed " << seed << ": round " << Data().curRound << " hangs in "
                                  << engine::EnumName(control.GetCurrentState()) << " behind "
                                  << OpenPanels();
        }
        EXPECT_FALSE(HasFailure()) << "seed " << seed;
        if (HasFailure()) return;
        control.ReturnToGameSelection();
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
    }
}

}  // namespace
}  // namespace Zantor
