// Squares rise and fall with their cards: once, whatever becomes of the panel.
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "ui/panels/property/UIPlotChange.h"
#include "ui/widgets/PlotInfoItem.h"

namespace Zantor {
namespace {

// Checks how the panel raises the levels of squares while it shows their cards. The fixture gives
// one player three squares and hands them to the panel in a shared param. The tests open the
// panel, let time pass or close it early, then read the levels and the number of onClose calls.
// The param holds the game's own plot objects, so Levels sees what the panel did to them.
// StartGame has to come first, because the plots are taken from its game.
class PlotChangePanel : public PanelTest {
protected:
    PlotChangePanel() {
        sample.StartGame();
        auto& plots = GameControlMgr::Instance()->PlotMgr();
        for (int square : {10, 11, 12}) {
            auto plot = plots.GetPlotData(square);
            plot->owner = sample.role;
            // Squares 10, 11 and 12 get levels 1, 2 and 3. Before repeats these numbers and After
            // has each one higher, so they must change together.
            plot->level = square - 9;
            param->plots.push_back(plot);
        }
        param->onClose = [this] { ++answers; };
    }

    std::vector<int> Levels() const {
        std::vector<int> levels;
        for (auto& plot : param->plots) levels.push_back(plot->level);
        return levels;
    }
    void Open() { Panels().ShowPanel("UIPlotChange", param); }
    bool StepUntilClosed() {
        return StepUntil(30, [&] { return !Panels().IsActive("UIPlotChange"); });
    }

    PanelSample sample;
    std::shared_ptr<UIPlotChangeParam> param = std::make_shared<UIPlotChangeParam>();
    int answers = 0;
};

const std::vector<int> Before{1, 2, 3}, After{2, 3, 4};

TEST_F(PlotChangePanel, AllRiseTogetherAfterTheyWereSeen) {
    Open();
    // The levels are still old after 1.1 seconds and new after 1.4, so the rise falls between the
    // two.
    StepFor(1.1);
    EXPECT_EQ(Levels(), Before);
    StepFor(0.3);
    EXPECT_EQ(Levels(), After);
    EXPECT_TRUE(StepUntilClosed());
    EXPECT_EQ(Levels(), After);
    EXPECT_EQ(answers, 1);
}

// However the cards are shown, and whenever the panel is closed.
TEST_F(PlotChangePanel, EachChangesOnceWhateverHappens) {
    const std::function<void(UIPlotChangeParam&)> kinds[] = {
        [](auto&) {},
        [](auto& how) { how.playStreetCompletionLedEffect = true; },
        [](auto& how) { how.playStreetUpgradeLedEffect = true; },
        [](auto& how) { how.sequentialUpgradeReveal = true; },
        [](auto& how) {
            how.sequentialUpgradeReveal = how.upgradeLevelsTogether = how.fastSequentialReveal = true;
        },
        [](auto& how) { how.batchLevelLightChanges = true; }};
    for (std::size_t kind = 0; kind < std::size(kinds); ++kind)
        for (double closedAfter : {0.0, 0.9, 1.5, 2.5, 30.0}) {
            SCOPED_TRACE(testing::Message() << "kind " << kind << ", closed after " << closedAfter);
            // Resetting the param drops its list, so the pointers are kept aside. They lead to the
            // same squares, which the round before has raised and which are therefore set back
            // below.
            const auto plots = param->plots;
            *param = UIPlotChangeParam();
            param->plots = plots;
            for (std::size_t i = 0; i < plots.size(); ++i) plots[i]->level = Before[i];
            answers = 0;
            param->onClose = [this] { ++answers; };
            kinds[kind](*param);
            Open();
            // Stops early if the panel closes by itself. For the plain kind, 0.9 lies before the
            // rise and 1.5 after it, going by the test above.
            StepUntil(closedAfter, [&] { return !Panels().IsActive("UIPlotChange"); });
            // May come when the panel has already closed itself; answers must be 1 even then.
            Panels().ClosePanel("UIPlotChange");
            StepFor(0.1);
            EXPECT_EQ(Levels(), After);
            EXPECT_EQ(answers, 1);
        }
}

// Together or one by one.
TEST_F(PlotChangePanel, EachCardHopsWhenItRises) {
    for (const bool oneByOne : {false, true}) {
        for (std::size_t i = 0; i < Before.size(); ++i) param->plots[i]->level = Before[i];
        param->sequentialUpgradeReveal = oneByOne;
        Open();
        // Keeps addresses, so a card that stays up for many steps counts once.
        std::set<const engine::SceneObject*> hopping;
        StepUntil(30, [&] {
            for (auto* item : Panels().GetPanel("UIPlotChange")->Object().GetAllInChildren<PlotInfoItem>())
                if (item->Object().FindBelow("card")->GetTransform().AnchoredPosition().y > 20)
                    hopping.insert(&item->Object());
            return !Panels().IsActive("UIPlotChange");
        });
        EXPECT_EQ(hopping.size(), 3) << (oneByOne ? "one by one" : "together");
    }
}

TEST_F(PlotChangePanel, WaitsForWhoeverRevealsTheCards) {
    bool isOver = false;
    int appeared = 0;
    param->manualPlotReveal = true;
    param->canAutoClose = [&] { return isOver; };
    Open();
    StepFor(5);
    auto* panel = Panels().GetPanel<UIPlotChange>();
    ASSERT_TRUE(panel);
    for (auto& plot : param->plots) panel->AddManualPlotItem(plot, true, 1, [&] { ++appeared; });
    StepFor(2);
    EXPECT_EQ(appeared, 3);
    EXPECT_EQ(Levels(), After);
    // Completing the reveal is not enough: while canAutoClose says no, the panel stays for three
    // more seconds. Once it says yes, the panel is gone within 0.1.
    panel->CompleteManualPlotReveal();
    StepFor(3);
    EXPECT_TRUE(Panels().IsActive("UIPlotChange"));
    isOver = true;
    StepFor(0.1);
    EXPECT_FALSE(Panels().IsActive("UIPlotChange"));
}

}  // namespace
}  // namespace Zantor
