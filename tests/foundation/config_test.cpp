#include "foundation/config/ConfigMgr.h"

#include "foundation/config/GameConst.h"
#include "foundation/save/GameSaveMgr.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using testing::ElementsAre;

class ConfigTest : public engine::EngineTest {
protected:
    ConfigMgr& config = *ConfigMgr::Instance();

    void Load() {
        config.Load();
        ASSERT_TRUE(StepUntil(10, [&] { return config.IsAllConfigLoaded() || config.HasLoadFailed(); }));
    }
};

TEST_F(ConfigTest, LoadsTheTablesOfTheGame) {
    EXPECT_EQ(ConfigMgr::PlotCount, 0);
    EXPECT_EQ(config.GetMisconfigStrValue("startCash"), std::nullopt);
    EXPECT_EQ(config.GetPlotItem(1), nullptr);
    Load();
    EXPECT_TRUE(config.IsAllConfigLoaded());
    EXPECT_EQ(ConfigMgr::PlotCount, 36);
    EXPECT_EQ(config.GetPlotItem(35)->icon, "niuyue");
    EXPECT_EQ(config.GetPlotTypeByPos(27), PlotType::Prison);
    EXPECT_EQ(config.GetRoleItem(4)->icon, "haiketu");
    EXPECT_EQ(config.GetCardItem(1001)->level, 0);
    EXPECT_EQ(config.GetCardItem(56), nullptr);
    EXPECT_EQ(config.GetMoveCardPool().size(), 15u);
    EXPECT_EQ(config.prisonDataConfig.size(), 6u);
    EXPECT_TRUE(config.GetRandomTip());
    EXPECT_EQ(ConfigMgr::GetText("UIMenu.text01"), Localization::GetText("UIMenu.text01"));
}

}  // namespace
}  // namespace Zantor
