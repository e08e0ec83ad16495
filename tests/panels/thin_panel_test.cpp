#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlotData.h"
#include "PanelTest.h"
#include "samples/PanelSamples.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/cards/UIAddCardAnimParam.h"
#include "ui/panels/cards/UISelectPlotParam.h"
#include "ui/panels/cards/UISelectRoleParam.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class PanelRegistry : public PanelTest {};

// What stands in for a panel never leaves its opener waiting.
TEST_F(PanelRegistry, EveryThinPanelAnswersOnce) {
    const PanelSample sample;
    sample.StartGame();
    ThinPanel::StandInForAll();
    std::vector<std::string> open;
    for (auto& [name, module] : UIPanelMgr::Instance()->Panels()) {
        int answers = 0;
        Panels().ShowPanel(name, Counting(answers));
        EXPECT_EQ(answers, 0) << name;
        StepFor(0.1);
        if (Panels().IsActive(name))
            open.push_back(name);
        else
            EXPECT_EQ(answers, 1) << name;
    }
    for (auto& name : open)
        EXPECT_THAT((std::vector<std::string>{"UIGameLauncher", "UISelectGame", "UIMainUI", "UIErrorTips",
                                              "UISetting", "UIDisconnectBLE"}),
                    testing::Contains(name));
}

// Any panel, built or not, opens in a running game in each of its states and both languages, and logs no
// error.
TEST_F(PanelRegistry, EveryPanelOpensInAGame) {
    const PanelSample sample;
    for (TextLanguage language : {TextLanguage::CN, TextLanguage::EN}) {
        Localization::SetLanguage(language);
        for (auto& [name, module] : UIPanelMgr::Instance()->Panels()) {
            for (const std::string& state : PanelSample::StatesOf(name)) {
                sample.StartGame();
                Panels().ShowPanel(name, sample.For(state));
                EXPECT_TRUE(StepUntil(2, [&] { return Panels().GetPanel(name); })) << state;
                StepFor(0.1);
                Panels().UnLoadAll();
            }
        }
    }
}

TEST_F(PanelRegistry, KnowsEveryPanelAndItsBand) {
    auto& registry = *UIPanelMgr::Instance();
    std::map<PanelDepth, int> counts;
    for (auto& [name, module] : registry.Panels())
        if (name.starts_with("UI")) ++counts[module.depth];
    EXPECT_THAT(counts,
                ElementsAre(std::pair(PanelDepth::Depth_1, 71), std::pair(PanelDepth::Depth_6, 6),
                            std::pair(PanelDepth::Depth_7, 1), std::pair(PanelDepth::Depth_8, 3),
                            std::pair(PanelDepth::Depth_9, 2), std::pair(PanelDepth::Loading, 5),
                            std::pair(PanelDepth::UpdateApp, 1), std::pair(PanelDepth::ErrorTips, 2)));
    EXPECT_EQ(registry.GetPanleModuleData("UIWishCardPresentation")->component->name,
              "UICardSpinePresentation");

    registry.RegisterPanel("FirstPanel", {"FirstPanel", PanelDepth::Loading, nullptr});
    EXPECT_TRUE(HasLogged("FirstPanel has registered!"));
    EXPECT_EQ(registry.GetPanleModuleData("FirstPanel")->depth, PanelDepth::Depth_1);
}

class PanelOpeners : public PanelTest {
protected:
    int closed = 0;
    Action close = [this] { ++closed; };
};

TEST_F(PanelOpeners, GoOnAtOnceWhenNobodyWasHit) {
    UIPanelMgr::ShowBaoZhaPanel("", {}, {}, close);
    EXPECT_EQ(closed, 1);
    EXPECT_FALSE(Panels().IsActive("UIBaoZha"));
    UIPanelMgr::ShowBaoZhaPanel("", {}, {std::make_shared<PlayerData>()}, close);
    EXPECT_TRUE(Panels().IsActive("UIBaoZha"));
    EXPECT_EQ(closed, 1);
    StepFor(1);
    EXPECT_EQ(closed, 2);
}

TEST_F(PanelOpeners, GiveACardOnceWithoutAMainScreen) {
    std::string order;
    auto param = std::make_shared<UIAddCardAnimParam>();
    param->onClose = [&] { order += " close"; };
    param->onCardCollected = [&] { order += "collected"; };
    for (int i = 0; i < 2; ++i) UIPanelMgr::ShowCardGain(param, 1);
    EXPECT_EQ(order, "collected close");
}

TEST_F(PanelOpeners, ALostBoardReplacesTheError) {
    UIPanelMgr::ShowErrorTips("Bluetooth is off");
    EXPECT_TRUE(Panels().IsActive("UIErrorTips"));
    UIPanelMgr::ShowDisconnectBLE("The board is gone");
    EXPECT_FALSE(Panels().IsActive("UIErrorTips"));
    EXPECT_TRUE(Panels().IsActive("UIDisconnectBLE"));
    UIPanelMgr::ShowDisconnectBLE("", true);
    EXPECT_FALSE(Panels().IsActive("UIDisconnectBLE"));
}

TEST_F(PanelOpeners, MakeAnEventHappenWhenItCan) {
    std::string error;
    EXPECT_FALSE(UIPanelMgr::TryTriggerTestEvent(-5, error));
    EXPECT_EQ(error, "事件ID -5 不存在。");
    Localization::SetLanguage(TextLanguage::EN);
    EXPECT_FALSE(UIPanelMgr::TryTriggerTestEvent(-5, error));
    EXPECT_EQ(error, "Event ID -5 does not exist.");
    EXPECT_FALSE(UIPanelMgr::TryTriggerTestEvent(1, error));
    EXPECT_EQ(error, "Start a game first.");

    PanelSample().StartGame();
    EXPECT_FALSE(UIPanelMgr::TryTriggerTestEvent(1, error));
    EXPECT_EQ(error, "Wait until the player can use a card or roll dice.");
    GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    EXPECT_TRUE(UIPanelMgr::TryTriggerTestEvent(1, error)) << error;
    EXPECT_EQ(GameControlMgr::Instance()->GetCurrentState(), PlayGameProcedure::EnterEventPlot);
}

class PanelAnswers : public PanelTest {};

TEST_F(PanelAnswers, TakeTheFirstChoiceThatIsAllowed) {
    UISelectPlotParam plots;
    for (auto [id, owner, level] : {std::tuple(1, 0, 0), std::tuple(2, 1, 4), std::tuple(3, 1, 2)}) {
        plots.plots.push_back(std::make_shared<PlotData>(id));
        plots.plots.back()->owner = owner;
        plots.plots.back()->level = level;
    }
    std::vector<int> chosen;
    plots.conformSelected = [&](int index) { chosen.push_back(index); };
    plots.Complete();
    plots.isQianFangUp = true;
    plots.Complete();
    plots.isQianFangUp = false;
    plots.isQianFangDown = true;
    plots.Complete();
    EXPECT_THAT(chosen, ElementsAre(0, 2, 1));
}

TEST_F(PanelAnswers, SortSquaresByTheWayToThem) {
    struct {
        int current;
        bool clockwise;
        std::vector<int> expected;
    } cases[] = {
        {10, true, {10, 12, 35, 0, 9, -1}},
        {10, false, {10, 9, 0, 35, 12, -1}},
        {-1, true, {35, 0, 9, 10, 12, -1}},
    };
    for (auto& [current, clockwise, expected] : cases) {
        std::vector<std::shared_ptr<PlotData>> plots{nullptr};
        for (int id : {0, 9, 10, 12, 35}) plots.push_back(std::make_shared<PlotData>(id));
        UISelectPlotParam::SortPlotsByPhysicalDirection(plots, current, clockwise);
        std::vector<int> ids;
        for (auto& plot : plots) ids.push_back(plot ? plot->id : -1);
        EXPECT_EQ(ids, expected) << current << clockwise;
    }
}

}  // namespace
}  // namespace Zantor
