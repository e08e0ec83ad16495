// Whatever happens to a panel about money and squares, its opener is answered once: a game that waits for it
// goes on, and doesn't go on twice.
#include "diagnostics/PanelSamples.h"
#include "engine/core/Random.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerMgr.h"
#include "PanelTest.h"
#include "support/Rounds.h"
#include "ui/panels/property/UICollectMoneyParam.h"
#include "ui/panels/property/UIGiveMoneyParam.h"
#include "ui/panels/property/UIMsgParam.h"
#include "ui/panels/property/UIQiangMaiPlotParam.h"
#include "ui/panels/property/UISpecialExpenseParam.h"

namespace Zantor {
namespace {

class LongAnswers : public PanelTest {
protected:
    // By whichever callback its panel answers.
    static void Listen(PanelParam& param, const Action& heard) {
        if (auto* closing = dynamic_cast<ClosingParam*>(&param)) closing->onClose = heard;
        if (auto* toll = dynamic_cast<PassExpenseData*>(&param)) toll->OnClose = heard;
        if (auto* tour = dynamic_cast<UISpecialExpenseParam*>(&param)) tour->OnClose = heard;
        if (auto* gift = dynamic_cast<UIGiveMoneyParam*>(&param)) gift->OnClose = heard;
        if (auto* many = dynamic_cast<UICollectMoneyParam*>(&param)) many->OnClose = heard;
        if (auto* purchase = dynamic_cast<UIQiangMaiPlotParam*>(&param)) purchase->buyCallback = heard;
        if (auto* swap = dynamic_cast<UIMsgParam*>(&param)) swap->onConfirm = swap->onCancel = heard;
    }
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

    engine::RandomGenerator chance(3);
    for (int round = 0; round < Rounds(600); ++round) {
        PanelSample sample;
        sample.role = chance.Range(1, 5);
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
            answers.push_back(0);
            Listen(*param, [&answers, place] { ++answers[place]; });
            story += state + " ";
            Panels().ShowPanel(PanelSample::PanelOf(state), param);
            // Who goes broke is answered with his bankruptcy instead.
            for (auto& player : GameControlMgr::Instance()->PlayerMgr().PlayerDatas())
                player->cash = std::max(player->cash, 20000);
            for (int step = chance.Range(0, 12); step > 0; --step) {
                StepFor(chance.Range(0.05f, 0.8f));
                if (chance.Range(0, 3) == 0) Press(1 << chance.Range(0, 3));
            }
            if (chance.Range(0, 3) > 0) continue;
            story += "closed ";
            Panels().ClosePanel(PanelSample::PanelOf(state));
        }
        // Somebody decides what is still asked.
        int asked = 0;
        const bool isOver = StepUntil(60, [&] {
            if (++asked % 50 == 0) Press(asked % 100 ? 4 : 2);
            return std::ranges::count(answers, 0) == 0;
        });
        ASSERT_TRUE(isOver) << story << "in round " << round;
        StepFor(4);
        ASSERT_EQ(std::ranges::count(answers, 1), std::ssize(answers)) << story << "in round " << round;
        Panels().UnLoadAll();
    }
}

}  // namespace
}  // namespace Zantor
