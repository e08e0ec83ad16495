// Whole matches through the real panels, by people who press whatever button they feel like.
#include "engine/core/Format.h"
#include "flow/Match.h"
#include "game/model/GuideUtil.h"
#include "support/Rounds.h"

namespace Zantor {
namespace {

// Plays seeded matches frame by frame and presses buttons meanwhile, watching that no turn lasts
// too long. The first test uses the real panels and random presses, and checks the books whenever
// the turn changes. The second plays each seed twice, without and with a set of screens, and
// compares what Books() wrote down turn by turn. Both recognise a new turn by a number made of
// round and player, and go back to the game selection after a match so that the next can begin.
class LongPanelMatch : public FlowTest {
protected:
    LongPanelMatch() { ThinPanel::StandInForAll(false); }

    std::string OpenPanels() const {
        std::string names;
        for (auto* panel : GameUIMgr::Instance()->GetAllActivePanel()) names += panel->Object().Name() + " ";
        return names;
    }
    static bool IsAsked() {
        for (const char* panel : {"UIBuyPlot", "UIBuySpecialPlot", "UIUpSpecailPlot", "UIAssetAllocation"})
            if (GameUIMgr::Instance()->IsActive(panel)) return true;
        return false;
    }
    // Who has what.
    std::string Books() const {
        std::string all = std::to_string(Data().curRound);
        for (auto& player : control.PlayerMgr().PlayerDatas())
            all += engine::Format(" | {0}: {1}+{2} at {3},", player->roleId, player->cash, player->invest,
                                  player->curPos);
        for (auto& plot : control.PlotMgr().PlotDatas())
            if (plot->owner) all += engine::Format(" {0}:{1}.{2}", plot->id, plot->owner, plot->level);
        return all;
    }
};

TEST_F(LongPanelMatch, EveryMatchComesToItsEnd) {
    // Separate from engine::Random, which is seeded anew for each match, so the presses don't use
    // up the numbers drawn there.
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
            // Round 3 with player 2 gives 32. A change of either one starts the clock for a
            // hanging turn again.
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
        // A failure inside CheckBooks doesn't name the match, so this adds the seed before the
        // test stops.
        EXPECT_FALSE(HasFailure()) << "seed " << seed;
        if (HasFailure()) return;
        control.ReturnToGameSelection();
        GameUIMgr::Instance()->ClosePanel("UISelectGame");
    }
}

// Who buys, pays and builds on the screen has the same purse and the same squares after each turn as he would
// have without it.
TEST_F(LongPanelMatch, ScreensChangeNothingAboutMoneyAndSquares) {
    const std::vector<std::string> screens{
        "UIBuyPlot",        "UIBuySpecialPlot", "UIUpSpecailPlot",   "UIPassExpense",
        "UISpecialExpense", "UIPassStart",      "UIAssetAllocation", "UIPlotChange",
        "UIReward",         "UIGiveMoney",      "UIGoBroke",         "UIPriceUp",
        "UIBadTips",        "UIGoodTips",       "UIAllBadTips",      "UIEventGenerate"};
    GuideUtil::SetGuideEnabled(false);
    const int matches = Rounds(100);
    for (int seed = 0; seed < matches; ++seed) {
        // Index 0 holds the match without the screens, index 1 the one with them, chosen by the
        // bool itself.
        std::vector<std::string> books[2];
        for (const bool shown : {false, true}) {
            GameUIMgr::Instance()->UnLoadAll();
            ThinPanel::StandInForAllBut(shown ? screens : std::vector<std::string>());
            // Both runs start from the same seed. If a screen drew from engine::Random, the later
            // draws would shift and the books would part.
            engine::Random::Seed(seed);
            Begin(2 + seed % 3);
            int turn = -1;
            double asked = 0, since = 0;
            while (!HasEnded()) {
                Act();
                // Without a screen everybody takes what he can afford; so he presses yes, and then no.
                asked = IsAsked() ? asked + Frame : 0;
                // A question open for 1.0 s gets button 1, one still open at 2.0 s gets button 4.
                // The count falls to 0 as soon as no question is open.
                if (asked > 0.5) MessageCenterMgr::Instance()->OnClickButton(asked < 1.5 ? 1 : 4);
                Step(Frame);
                since += Frame;
                const int now = Data().curRound * 10 + Data().curPlayerIndex;
                if (std::exchange(turn, now) != now) {
                    since = 0;
                    books[shown].push_back(Books());
                }
                ASSERT_LT(since, 120) << "seed " << seed << " hangs behind " << OpenPanels();
            }
            control.ReturnToGameSelection();
        }
        // The common turns are compared before the lengths, so a difference is reported at the
        // turn where it first appears and not merely as a different count.
        for (std::size_t turn = 0; turn < std::min(books[0].size(), books[1].size()); ++turn)
            ASSERT_EQ(books[0][turn], books[1][turn]) << "seed " << seed << ", turn " << turn;
        ASSERT_EQ(books[0].size(), books[1].size()) << "seed " << seed;
    }
}

}  // namespace
}  // namespace Zantor
