// Whatever happens to a panel, its opener is answered once: a game that waits for it goes on, and doesn't go
// on twice.
#include "engine/core/Random.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerMgr.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "support/Rounds.h"
#include "ui/panels/cards/UICollectCardParam.h"
#include "ui/panels/cards/UIExchangeCardParam.h"
#include "ui/panels/cards/UIGiveCardParam.h"
#include "ui/panels/property/UICollectMoneyParam.h"
#include "ui/panels/property/UIGiveMoneyParam.h"
#include "ui/panels/property/UIMsgParam.h"
#include "ui/panels/property/UIQiangMaiPlotParam.h"
#include "ui/panels/property/UISpecialExpenseParam.h"
#include "ui/panels/setup/UIGuideSwitchParam.h"
#include "ui/panels/setup/UISelectDiceCountParam.h"

namespace Zantor {
namespace {

// Opens panels in many states, presses buttons at random, closes some of them early and counts how
// often each opener is answered. Listen hooks a counter into whichever callback the parameter has,
// and then time is stepped until the answers are in. Some more time passes before the counts are
// compared with one, so that a second answer is caught as well as a missing one.
class LongAnswers : public PanelTest {
protected:
    // By whichever callback its panel answers; false for one that has none.
    static bool Listen(PanelParam* param, const Action& heard) {
        // Param is deduced from the member pointer, so one lambda serves all parameter types: it
        // tries the cast, sets the callback if it fits and tells whether it did.
        const auto hear = [&]<class Param>(Action Param::* callback) {
            auto* own = dynamic_cast<Param*>(param);
            if (own) own->*callback = heard;
            return own != nullptr;
        };
        // This callback takes an int, so it can't go through hear.
        if (auto* steps = dynamic_cast<UISelectDiceCountParam*>(param)) {
            steps->conformSelected = [heard](int) { heard(); };
            return true;
        }
        // The chain stops at the first type that fits. A message can end by either of its two
        // buttons, so both are set, hence the && within.
        return hear(&ClosingParam::onClose) || hear(&PassExpenseData::OnClose) ||
               hear(&UISpecialExpenseParam::OnClose) || hear(&UIGiveMoneyParam::OnClose) ||
               hear(&UICollectMoneyParam::OnClose) || hear(&UIQiangMaiPlotParam::buyCallback) ||
               (hear(&UIMsgParam::onConfirm) && hear(&UIMsgParam::onCancel)) ||
               hear(&UIExchangeCardParam::OnClose) || hear(&UIGiveCardParam::OnClose) ||
               hear(&UICollectCardParam::OnClose) || hear(&BaoHuZhaoData::OnClose) ||
               hear(&UIGuideSwitchParam::onSelected);
    }
    // Who goes broke is answered with his bankruptcy instead.
    static void MakeRich() {
        // Only ever raises: 300 becomes 20000, while 25000 stays.
        for (auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas())
            player->cash = std::max(player->cash, 20000);
    }
    // Hides the inherited Press and lets no time pass, because it is also called from within the
    // conditions of StepUntil.
    void Press(int button) {
        ClickBoardBtn event;
        event.btnId = button;
        GameEventMgr::BroadcastNow(event);
    }
};

TEST_F(LongAnswers, ComeOnceHoweverAPanelEnds) {
    std::vector<std::string> states;
    for (const char* panel : {"UIBuyPlot",         "UIBuySpecialPlot", "UIUpSpecailPlot", "UIPassExpense",
                              "UISpecialExpense",  "UIGiveMoney",      "UICollectMoney",  "UIPassStart",
                              "UIAssetAllocation", "UIPlotChange",     "UIReward",        "UIGoodTips",
                              "UIBadTips",         "UIAllBadTips",     "UIPriceUp",       "UIMsg",
                              "UIQiangMaiPlot",    "UIPlotDown",       "UILuZhang",       "UIPlotAnim",
                              "UIInvestSettment",  "UIAssetRank"})
        for (auto& state : PanelSample::StatesOf(panel))
            if (!state.ends_with(":broke")) states.push_back(state);

    // A fixed seed, so that a failing round comes again with the same draws.
    engine::RandomGenerator chance(3);
    for (int round = 0; round < Rounds(600); ++round) {
        PanelSample sample;
        sample.role = chance.Range(1, 5);
        // Never the role itself: 2 gives 3, and 4 gives 1.
        sample.other = sample.role % 4 + 1;
        sample.StartGame();
        GuideUtil::SetGuideEnabled(chance.Range(0, 2) == 0);

        std::vector<int> answers;
        std::string story;
        for (int opened = chance.Range(1, 4); opened > 0; --opened) {
            const std::string& state =
                states[static_cast<std::size_t>(chance.Range(0, static_cast<int>(states.size())))];
            const auto param = sample.For(state);
            const std::size_t place = answers.size();
            // The slot is there before the panel is shown, as an answer may come at once. The
            // callback keeps an index, since the vector may move when it grows.
            answers.push_back(0);
            Listen(param.get(), [&answers, place] { ++answers[place]; });
            story += state + " ";
            Panels().ShowPanel(PanelSample::PanelOf(state), param);
            MakeRich();
            for (int step = chance.Range(0, 12); step > 0; --step) {
                StepFor(chance.Range(0.05f, 0.8f));
                // 1 shifted by 0, 1 or 2 is Left, Middle or Right.
                if (chance.Range(0, 3) == 0) Press(1 << chance.Range(0, 3));
            }
            // Two times in three the panel stays, and the next one is opened while it may still be
            // there.
            if (chance.Range(0, 3) > 0) continue;
            story += "closed ";
            Panels().ClosePanel(PanelSample::PanelOf(state));
        }
        // Somebody decides what is still asked.
        int asked = 0;
        const bool isOver = StepUntil(60, [&] {
            // Check 50 presses Right, check 100 Middle, and so on in turn, so that either kind of
            // question gets its button.
            if (++asked % 50 == 0) Press(asked % 100 ? 4 : 2);
            return std::ranges::count(answers, 0) == 0;
        });
        ASSERT_TRUE(isOver) << story << "in round " << round;
        // Time for a second answer to arrive; the wait above ends as soon as no count is 0.
        StepFor(4);
        ASSERT_EQ(std::ranges::count(answers, 1), std::ssize(answers)) << story << "in round " << round;
        // The callbacks refer to this round's answers, so the panels go before the vector does.
        Panels().UnLoadAll();
    }
}

// One panel after the other: looked at for a while, pressed at random, and then left as it stands.
TEST_F(LongAnswers, ComeFromWhateverPanelIsLeft) {
    engine::RandomGenerator chance(5);
    int answers = 0;
    for (auto& [panel, module] : UIPanelMgr::Instance()->Panels())
        for (auto& state : PanelSample::StatesOf(panel)) {
            // The winner's is answered by the question whether to play again.
            if (panel == "UIWin" || state.ends_with(":broke")) continue;
            for (int round = 0; round < Rounds(6); ++round) {
                Panels().UnLoadAll();
                PanelSample sample;
                sample.StartGame();
                GuideUtil::SetGuideEnabled(false);
                const auto param = sample.For(state);
                // Set to 0 after UnLoadAll, so that an answer to the round before isn't counted
                // here.
                answers = 0;
                // Without a callback there is nothing to count, and further rounds of this state
                // would be no different.
                if (!Listen(param.get(), [&] { ++answers; })) break;
                Panels().ShowPanel(panel, param);
                MakeRich();
                std::string story;
                for (int step = chance.Range(0, 9); step > 0; --step) {
                    StepFor(chance.Range(0.02f, 0.9f));
                    if (chance.Range(0, 2) > 0) continue;
                    const int button = 1 << chance.Range(0, 3);
                    story += " " + std::to_string(button);
                    MessageCenterMgr::Instance()->OnClickButton(button);
                }
                // One time in two a panel that is still open is also told to go back, just before
                // it is closed.
                if (Panels().IsActive(panel) && chance.Range(0, 2) == 0) Panels().GetPanel(panel)->OnBack();
                Panels().ClosePanel(panel);
                // What follows from it may ask something, too.
                int asked = 0;
                // The result isn't looked at: if time runs out, answers is still 0 and the check
                // below fails.
                StepUntil(60, [&] {
                    // Check 100 presses Right, check 200 Left, and so on in turn.
                    if (++asked % 100 == 0) Press(asked % 200 ? 4 : 1);
                    return answers > 0;
                });
                StepFor(2);
                ASSERT_EQ(answers, 1) << state << " after" << story;
            }
        }
}

}  // namespace
}  // namespace Zantor
