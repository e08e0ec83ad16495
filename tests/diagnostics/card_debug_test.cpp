// What testers can do with players' cards.
#include "diagnostics/Reporter.h"
#include "diagnostics/RuntimeCardDebugTool.h"
#include "diagnostics/RuntimeLedDebugTool.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "game/model/RoleChargeUtil.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

using engine::Input;
using engine::KeyCode;
using Gain = RuntimeCardDebugTool::Gain;

class CardDebugTest : public ModelTest {
protected:
    static constexpr int Devil = 39;

    void Press(KeyCode key) {
        Input::App().PressKey(key);
        Input::App().ReleaseKey(key);
        StepFor(0.05);
    }
    void Tap(engine::Vector2 part, int times) {
        for (int i = 0; i < times; ++i) {
            Input::App().Press(engine::Screen::App().Size() * part);
            Input::App().Release();
            StepFor(0.2);
        }
    }
    PlayerFinanceService& Finance(int seat) { return save->playerDatas[seat]->FinanceService(); }

    RuntimeCardDebugTool& tool = *engine::Scene::App().FindComponent<RuntimeCardDebugTool>();
};

TEST_F(CardDebugTest, AFullHandGivesOneCardForTheNewOne) {
    const Player player = Seat({1, 2})[0];
    Set("maxCardCount", "3");
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, 16), Gain::Added);
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, 16), Gain::Added);
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, 2), Gain::Added);
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, 16), Gain::Replaced);
    EXPECT_EQ(Finance(0).GetCardCount(16), 3);
    EXPECT_EQ(Finance(0).GetCardCount(2), 0);
}

TEST_F(CardDebugTest, ARefusedCardCostsNone) {
    const Player player = Seat({1, 2})[0];
    Finance(1).UpdateCard(Devil, 1, false);
    Set("maxCardCount", "1");
    Finance(0).UpdateCard(16, 1, false);
    tool.TryAddOrReplaceCard(player, Devil);
    EXPECT_EQ(Finance(0).GetCardCount(Devil), 0);
    EXPECT_EQ(Finance(0).GetCardCount(16), 1);
}

TEST_F(CardDebugTest, OnlyTheOwnUltimateCardIsGivenAndOnce) {
    const Player player = Seat({1, 2})[0];
    int own = 0, other = 0;
    for (const CardItem& card : ConfigMgr::Instance()->mCardList->Cards) {
        if (!RoleChargeUtil::IsRoleSkillCard(card.id)) continue;
        (RoleChargeUtil::IsOwnRoleSkillCard(player, card.id) ? own : other) = card.id;
    }
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, other), Gain::Refused);
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, own), Gain::Added);
    EXPECT_EQ(tool.TryAddOrReplaceCard(player, own), Gain::Refused);
    Set("maxCardCount", "1");
    Finance(0).UpdateCard(16, 1, false);
    tool.TryAddOrReplaceCard(player, 2);
    EXPECT_TRUE(Finance(0).HasCard(own));
    EXPECT_TRUE(Finance(0).HasCard(2));
}

TEST_F(CardDebugTest, ItAndTheLightTestExcludeEachOther) {
    RuntimeLedDebugTool::Install();
    auto& lightTest = *engine::Scene::App().FindComponent<RuntimeLedDebugTool>();
    Press(KeyCode::F9);
    EXPECT_TRUE(tool.IsVisible());
    Press(KeyCode::F10);
    EXPECT_FALSE(lightTest.IsVisible());
    EXPECT_THROW(lightTest.SetColor(5, {1, 0, 0}), std::logic_error);
    Press(KeyCode::F9);
    Press(KeyCode::F10);
    EXPECT_TRUE(lightTest.IsVisible());
    Press(KeyCode::F9);
    EXPECT_FALSE(tool.IsVisible());
}

TEST_F(CardDebugTest, TapsOnAButtonAreMeantForTheButton) {
    RuntimeLedDebugTool::Install();
    auto& lightTest = *engine::Scene::App().FindComponent<RuntimeLedDebugTool>();
    auto& canvas = engine::Scene::App().CreateRect("canvas");
    canvas.Add<engine::Canvas>();
    auto& button = engine::Scene::App().CreateRect("gear", &canvas);
    button.GetTransform().Stretch();
    button.Add<engine::Image>();
    button.Add<engine::Button>();
    Tap({0.95f, 0.95f}, 5);
    EXPECT_FALSE(lightTest.IsVisible());
    auto& menu = engine::Scene::App().CreateRect("menu", &canvas);
    menu.GetTransform().Stretch();
    menu.Add<engine::Image>();
    Tap({0.95f, 0.95f}, 5);
    EXPECT_FALSE(lightTest.IsVisible()) << "the first one has opened the menu";
    button.Destroy();
    Tap({0.95f, 0.95f}, 5);
    EXPECT_TRUE(lightTest.IsVisible());
}

TEST_F(CardDebugTest, FiveTapsAtTheLeftEdgeOpenIt) {
    auto& logViewer = engine::Scene::App().Create("Reporter").Add<Reporter>();
    logViewer.DoShow();
    Tap({0.01f, 0.5f}, 5);
    EXPECT_FALSE(tool.IsVisible()) << "they are the log viewer's";
    logViewer.Object().Destroy();
    Tap({0.01f, 0.5f}, 4);
    Tap({0.05f, 0.5f}, 1);
    Tap({0.01f, 0.5f}, 4);
    EXPECT_FALSE(tool.IsVisible());
    Tap({0.01f, 0.5f}, 1);
    EXPECT_TRUE(tool.IsVisible());
}

}  // namespace
}  // namespace Zantor
