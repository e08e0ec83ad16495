// The developers' settings, over a game at the simulated table.
#include "board_link/TableTest.h"
#include "engine/core/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "engine/ui/TextField.h"
#include "engine/ui/Toggle.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/PrefsName.h"
#include "led/engine/LedAddressing.h"
#include "thin_panels/ThinPanel.h"
#include "ui/panels/setup/UISetting.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {
namespace {

class Settings : public TableTest {
protected:
    Settings() {
        engine::GamePreferences::SetBool(PrefsName::guideCheck, false);
        Connect();
        ThinPanel::StandInForAll(false);
        Begin(2);
        StepFor(3);
        UIPanelMgr::ShowSettingPanel(true);
    }

    static UISetting& Panel() { return *GameUIMgr::Instance()->GetPanel<UISetting>(); }
    void Use(const char* tool, const std::string& first = {}, const std::string& second = {}) {
        Panel().Object().FindBelow("propterLed1")->Get<engine::TextField>()->SetText(first);
        Panel().Object().FindBelow("propterLed2")->Get<engine::TextField>()->SetText(second);
        UIBoardButtonFeedback::Find(&Panel(), tool)->Click();
        StepFor(0.5);
    }
    auto Lamp(int square) {
        return table.View().lamps[static_cast<std::size_t>(LedAddressing::PathLed(square))];
    }
};

TEST_F(Settings, ComeWithAFingerFromTheUpperEdge) {
    Use("Hide");
    EXPECT_FALSE(Panel().IsVisible());
    engine::Screen::App().SetSize({1080, 1920});
    EXPECT_GT(Panel().GetTransform().WorldCorners()[0].y, 1920);  // upright screens see far up
    engine::Screen::App().SetSize({1920, 1080});
    const engine::Vector2 screen = engine::Screen::Of(engine::Scene::App()).Size();
    for (const float below : {100, 5}) {  // from the edge, not from the figures
        engine::Input::App().Press({screen.x / 2, screen.y - below});
        engine::Input::App().Move({screen.x / 2, screen.y / 2});
        engine::Input::App().Release();
        StepFor(0.5);
        EXPECT_EQ(Panel().IsVisible(), below == 5);
    }
    Use("Hide");
    EXPECT_FALSE(Panel().IsVisible());
}

TEST_F(Settings, ShowThemselvesAndWriteOnlyWhatIsChanged) {
    EXPECT_TRUE(Panel().IsVisible());
    EXPECT_TRUE(
        engine::GamePreferences::GetBool(PrefsName::passoOpenCardShop));  // on from the first showing on
    auto* shop = Panel().Object().FindBelow("passoOpenCardShopToggle")->Get<engine::Toggle>();
    EXPECT_TRUE(shop->IsOn());
    shop->SetOn(false);
    EXPECT_FALSE(engine::GamePreferences::GetBool(PrefsName::passoOpenCardShop, true));
    Use("Hide");
    EXPECT_FALSE(Panel().IsVisible());
}

TEST_F(Settings, LightASquareInAnyColourThatCanBeRead) {
    const auto dark = Lamp(20);
    Use("SetPlotColor", "20", "00FF0");
    Use("SetPlotColor", "20x", "00FF00");
    Use("SetLevelColor", "33", "00FF00");
    EXPECT_EQ(Lamp(20), dark);
    EXPECT_TRUE(HasLogged("SetPlotColor参数错误"));
    EXPECT_TRUE(HasLogged("SetLevelColor参数错误"));
    int square = 20;
    Use("SetPlotColor", "19", "00ff00");
    for (const char* color : {"#00FF00", " 0X00ff00 "}) {
        Use("SetPlotColor", " " + std::to_string(square), color);
        EXPECT_EQ(Lamp(square), Lamp(19)) << color;
        EXPECT_NE(Lamp(square), dark) << color;
        ++square;
    }
}

TEST_F(Settings, PlayTheLightsOfTheUltimates) {
    Use("LanDaoZhao");
    EXPECT_TRUE(HasLogged("HackerRabbit ultimate LED test start. start=0, targets=0."));
    Use("FenDaZhao");  // in place of the other
    EXPECT_TRUE(HasLogged("CrazyOctopus ultimate LED test start. targets=8, startCountry=1."));
    Use("StopDaZhaoLedTest");
}

}  // namespace
}  // namespace Zantor
