#include "devices/BleConnectMgr.h"
#include "engine/core/Preferences.h"
#include "foundation/assets/SharedChineseFont.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelBase.h"
#include "foundation/PrefsName.h"
#include "foundation/save/GameSaveMgr.h"
#include "foundation/StartupLoadingScreen.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/GameLauncher.h"
#include "simulator/Simulator.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

class LauncherTest : public engine::EngineTest {
protected:
    simulator::Simulator phone{time};

    GameControlMgr& control = *GameControlMgr::Instance();
    GameLauncher& launcher = engine::Scene::App().Create("GameLauncher").Add<GameLauncher>();

    bool Reaches(GameMainProcedure procedure, double limit = 30) {
        return StepUntil(limit, [&] { return control.MainProcedure() == procedure; });
    }
};

TEST_F(LauncherTest, GoesStepByStepToTheSelectionOfAGame) {
    auto ui = GameUIMgr::Instance();
    const auto* startup = engine::Scene::App().FindComponent<StartupLoadingScreen>();
    ASSERT_TRUE(startup);
    EXPECT_TRUE(startup->Object().FindBelow("Artwork")) << "the first picture";
    ASSERT_TRUE(Reaches(GameMainProcedure::LoadConfig));
    ASSERT_TRUE(Reaches(GameMainProcedure::BleInit));
    EXPECT_TRUE(ui->IsActive("UIGameLauncher"));
    EXPECT_EQ(engine::Scene::App().FindComponent<StartupLoadingScreen>(), nullptr);
    ASSERT_TRUE(Reaches(GameMainProcedure::CheckGameSave));
    EXPECT_TRUE(BleConnectMgr::Instance()->IsConnected());
    EXPECT_FALSE(ui->IsActive("UIGameLauncher"));
    EXPECT_TRUE(ui->IsActive("UISelectGame"));

    control.NewGame();
    EXPECT_EQ(control.MainProcedure(), GameMainProcedure::BindDice);
    control.ReturnToGameSelection();
    control.NewRobotGame(7);
    EXPECT_EQ(control.GameControlData()->robotCount, 3);
}

TEST_F(LauncherTest, WaitsForABoardAsLongAsItTakes) {
    phone.Do("board off");
    ASSERT_TRUE(Reaches(GameMainProcedure::BleInit));
    StepFor(70, 0.1);
    EXPECT_EQ(control.MainProcedure(), GameMainProcedure::BleInit);
    const auto& exit =
        *GameUIMgr::Instance()->GetPanel("UIGameLauncher")->Object().FindBelow("btn_upFireware");
    EXPECT_TRUE(exit.IsActiveSelf());
    phone.Do("bluetooth off");
    StepFor(1);
    phone.Do("bluetooth on");
    StepFor(1);
    EXPECT_FALSE(exit.IsActiveSelf()) << "the search begins anew";
    phone.Do("board on");
    EXPECT_TRUE(Reaches(GameMainProcedure::CheckGameSave, 60));
}

TEST_F(LauncherTest, TheStrictDiceCheckIsSwitchedOffOnlyOnce) {
    using engine::GamePreferences;
    EXPECT_FALSE(GamePreferences::GetBool(PrefsName::diceExactStateCheck, true));
    GamePreferences::SetBool(PrefsName::diceExactStateCheck, true);
    engine::Scene::App().Create("next start").Add<GameLauncher>();
    EXPECT_TRUE(GamePreferences::GetBool(PrefsName::diceExactStateCheck, false));
}

TEST_F(LauncherTest, NamesVersionsAndDevices) {
    EXPECT_EQ(GameLauncher::FormatVersion(nullptr), "未知");
    Protocol::Version version;
    version.set_minor(9);
    version.set_build(3);
    EXPECT_EQ(GameLauncher::FormatVersion(&version), "0.9.0.3");
    EXPECT_EQ(GameLauncher::GetDeviceTypeName(Protocol::MAIN), "棋盘主板");
}

}  // namespace
}  // namespace Zantor
