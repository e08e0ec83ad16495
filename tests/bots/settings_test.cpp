// What bots are tuned with, and what they write into the log.
#include "bots/BotLog.h"
#include "bots/BotStrategySettings.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "support/ModelTest.h"

namespace Zantor {
namespace {

class BotSettingsTest : public ModelTest {
protected:
    static void Serve(const std::string& text) {
        const std::string file = engine::Files::MemoryFolder + std::string("/settings.json");
        engine::Files::Write(file, text);
        engine::Catalogue::AddFile("BotStrategySettings", engine::AssetKind::Text, file);
    }
};

TEST_F(BotSettingsTest, FileIsReadOnceAndKeepsWhatItLeavesOut) {
    Serve(R"({"panelReadSeconds": 0.1, "safetyRiskQuantile": 7})");
    BotStrategySettings& settings = BotStrategySettings::Current();
    EXPECT_FLOAT_EQ(settings.panelReadSeconds, 0.1f);
    EXPECT_FLOAT_EQ(settings.diceRollSeconds, 1.8f);
    EXPECT_EQ(settings.RiskQuantile(), 1);
    settings.safetyRiskQuantile = std::nanf("");
    EXPECT_FLOAT_EQ(settings.RiskQuantile(), 0.8f);
    EXPECT_EQ(&BotStrategySettings::Current(), &settings);
}

TEST_F(BotSettingsTest, BrokenFileMeansTheDefaults) {
    ExpectLog("stateThinkSeconds");
    Serve(R"({"enableLogs": false, "stateThinkSeconds": 1e300})");
    EXPECT_FLOAT_EQ(BotStrategySettings::Current().stateThinkSeconds, 1.2f);
    EXPECT_TRUE(BotStrategySettings::Current().enableLogs);
}

TEST_F(BotSettingsTest, LogNamesRoleCardAndOffer) {
    const auto player = Seat({3})[0];
    player->cash = 900;
    BotLog::Purchase(player, "买地（地块4）", 350, false);
    EXPECT_TRUE(HasLogged("[机器人][疯章鱼] 放弃买地（地块4）：花费350，现金900，保留"));
    EXPECT_EQ(BotLog::Card(999), "卡999");
    player->roleId = 5;
    BotLog::Write(player, "?");
    EXPECT_TRUE(HasLogged("[机器人][未知角色] ?"));

    BotStrategySettings::Current().enableLogs = false;
    BotLog::Write(player, "quiet");
    BotLog::Purchase(player, "quiet", 1, true);
    EXPECT_FALSE(HasLogged("quiet"));
}

}  // namespace
}  // namespace Zantor
