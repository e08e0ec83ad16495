// The start-up with something to update: the board's firmware, and the app itself.
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/platform/Device.h"
#include "engine/ui/Text.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/flow/GameLauncher.h"
#include "simulator/Installer.h"
#include "simulator/LocalServer.h"
#include "support/Harness.h"
#include "ui/panels/setup/UIGameLauncher.h"

namespace Zantor {
namespace {

using engine::Files;
using simulator::Installer;
using simulator::LocalServer;

class Release : public engine::EngineTest {
protected:
    Release() {
        // The tests compare what the panel says, so its language has to be fixed before the
        // launcher starts.
        engine::Preferences::SetText(Localization::LanguagePreference, "EN");
        engine::PackageInstaller::Use(installer);
        Files::Write(authorities, server.Certificate());
    }
    // This file lies in the real temporary folder, so nothing else clears it away.
    ~Release() override { Files::Delete(authorities); }

    void Start() { launcher = &engine::Scene::App().Create("GameLauncher").Add<GameLauncher>(); }
    // The platform is set before the launcher exists. The list of servers is named and written
    // just after, before a step can run that would read it. In the package's address, {0} gives
    // way to the version: 1.0.1 is fetched from /1.0.1.apk.
    void StartOnAndroid(const std::string& version, const std::string& nas = "") {
        engine::Device::Settings().platform = "Android";
        server.Put("/version.txt", LocalServer::Ok(version));
        Start();
        launcher->serversFile = engine::JoinPath(Files::MemoryFolder, "servers.json");
        Files::Write(launcher->serversFile, "{\"externalVersionUrl\": \"" + server.Url("/version.txt") +
                                                "\", \"externalApkUrl\": \"" + server.Url("/{0}.apk") +
                                                "\", \"nasBaseUrl\": \"" + nas + "\", \"authorities\": \"" +
                                                authorities + "\"}");
    }
    static UIGameLauncher* Panel() { return GameUIMgr::Instance()->GetPanel<UIGameLauncher>(); }
    // Empty while there is no panel, so that a wait can go on asking before it opens.
    std::string Says(const std::string& name) const {
        auto* panel = Panel();
        return panel ? panel->Object().FindBelow(name)->Get<engine::Text>()->GetText() : "";
    }
    bool Asks(const std::string& title, double limit = 300) {
        const bool asked = StepUntil(limit, [&] {
            std::this_thread::sleep_for(std::chrono::microseconds(200));  // the server needs real time
            // The title is not enough: the button has to be there too, as the tests go on to press
            // it.
            return Says("titleText") == title &&
                   Panel()->Object().FindBelow("btn_upFireware")->IsActiveInHierarchy();
        });
        EXPECT_TRUE(asked) << "it says: " << Says("titleText") << " / " << Says("descText");
        return asked;
    }
    bool Reaches(GameMainProcedure procedure, double limit = 60) {
        return StepUntil(limit, [&] { return GameControlMgr::Instance()->MainProcedure() == procedure; });
    }

    simulator::Simulator phone{time};
    std::shared_ptr<Installer> installer = std::make_shared<Installer>(phone);
    LocalServer server{"127.0.0.1"};
    // The process number keeps test runs at the same time from sharing the file.
    const std::string authorities =
        std::filesystem::temp_directory_path() / ("zantor_release_" + std::to_string(getpid()) + ".pem");
    GameLauncher* launcher = nullptr;
};

TEST_F(Release, AnOldBoardIsUpgradedAndTheGameGoesOn) {
    phone.Do("firmware main 0.9.0.2");
    phone.Do("firmware rf 0.9.0.2");
    Start();
    ASSERT_TRUE(Asks("Board update"));
    EXPECT_EQ(Says("descText"),
              "RF 0.9.0.2 → 0.9.0.3\nMAIN 0.9.0.2 → 0.9.0.3\nCurrent firmware is compatible");
    Panel()->StartFirmwareUpgrade();
    ASSERT_TRUE(Reaches(GameMainProcedure::CheckGameSave, 200));
    const std::string history =
        Files::Read(engine::JoinPath(Files::MemoryFolder, "firmware-upgrade-history.jsonl"));
    // Two chips were flashed, but the history has one line for the start and one for the success
    // of the whole upgrade.
    EXPECT_EQ(std::count(history.begin(), history.end(), '\n'), 2);
    EXPECT_THAT(history, testing::HasSubstr("started"));
    EXPECT_THAT(history, testing::HasSubstr("succeeded"));
}

TEST_F(Release, WhoWantsItLaterAndPressesTwiceAnswersNothingElse) {
    phone.Do("firmware main 0.9.0.2");
    Start();
    ASSERT_TRUE(Asks("Board update"));
    // The first press puts the update off. The second comes while the game is moving on, and must
    // not be taken as an answer to the next question.
    for (int i = 0; i < 2; ++i) phone.Do("button 3"), StepFor(0.35);
    ASSERT_TRUE(Reaches(GameMainProcedure::CheckGameSave, 1));
    // Leaves time for a late effect of the second press to show.
    StepFor(0.5);
    const auto& choice = GameUIMgr::Instance()->GetPanel("UISelectGame")->Object();
    EXPECT_TRUE(choice.FindBelow("newGame")->Find("frame")->IsActiveSelf()) << "it was chosen at first";
}

TEST_F(Release, ANewerAppIsCheckedAndHandedToTheInstaller) {
    server.Put("/1.0.1.apk",
               LocalServer::Ok(Installer::MakePackage("zantor", "1.0.1", Installer::OwnKey, "app")));
    // The line break at the end is forgiven.
    StartOnAndroid("1.0.1\n");
    ASSERT_TRUE(Asks("App update"));
    Panel()->StartFirmwareUpgrade();
    ASSERT_TRUE(Asks("Install permission required"));
    // Until the permission is given, the installer must not have been handed anything.
    EXPECT_EQ(installer->opened, "");
    // Nothing is pressed in between: the panel has to go on by itself and hand over the package.
    ASSERT_TRUE(Asks("Install App"));
    EXPECT_THAT(installer->opened, testing::EndsWith("release-update.apk"));
}

TEST_F(Release, WhatIsNotOursNeverReachesTheInstaller) {
    const std::string good = Installer::MakePackage("zantor", "1.0.1", Installer::OwnKey, "app");
    // Signed with another key, the wrong version, bytes added at the end, a login page in place of
    // the package, a body shorter than it promised, and no answer at all.
    const std::string answers[] = {
        LocalServer::Ok(Installer::MakePackage("zantor", "1.0.1", "another key", "app")),
        LocalServer::Ok(Installer::MakePackage("zantor", "1.0.2", Installer::OwnKey, "app")),
        LocalServer::Ok(good + "and more"),
        LocalServer::Ok("<html>Please log in</html>"),
        "HTTP/1.1 200 OK\r\nContent-Length: 9999\r\n\r\n" + good,
        "",
    };
    ExpectLog("[Release]");
    server.Put("/1.0.1.apk", answers[0]);
    StartOnAndroid("1.0.1");
    ASSERT_TRUE(Asks("App update"));
    // One launcher goes through them all, so a failure must also leave it able to try again.
    for (auto& answer : answers) {
        server.Put("/1.0.1.apk", answer);
        Panel()->StartFirmwareUpgrade();  // "Update App", later "Retry"
        ASSERT_TRUE(Asks("Download failed")) << answer;
        EXPECT_EQ(installer->opened, "");
        // What was downloaded is deleted too, so no later step can pick it up.
        EXPECT_FALSE(Files::Exists(engine::JoinPath(Files::MemoryFolder, "release-update.apk")));
    }
}

TEST_F(Release, TheSecondServerIsAskedWhenTheFirstGivesWhatIsNotOurs) {
    server.Put("/Zantor_V1.0.1.apk",
               LocalServer::Ok(Installer::MakePackage("zantor", "1.0.1", "another key", "app")));
    ExpectLog("[Release]");
    // With a second base address given, the package is asked for there first, under the name
    // Zantor_V1.0.1.apk. That one is signed with another key, so the launcher has to turn to
    // /1.0.1.apk.
    StartOnAndroid("1.0.1", server.Url(""));
    ASSERT_TRUE(Asks("App update"));
    Panel()->StartFirmwareUpgrade();
    EXPECT_TRUE(StepUntil(300, [&] {
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        return server.Requests().back().starts_with("GET /1.0.1.apk");
    }));
    EXPECT_EQ(Says("titleText"), "App update") << "nothing is checked while it is downloaded";
    // Nothing was put at the second address, so the download fails after both were tried.
    EXPECT_TRUE(Asks("Download failed"));
}

TEST_F(Release, NothingNewerHoldsNobodyUp) {
    const std::string left = engine::JoinPath(Files::MemoryFolder, "release-update.apk");
    Files::Write(left, "half of it");  // its download was killed
    StartOnAndroid("1.0.0");
    EXPECT_TRUE(StepUntil(300, [&] {
        std::this_thread::sleep_for(std::chrono::microseconds(200));
        return GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::CheckGameSave;
    }));
    // The remains of an earlier download are cleared away even when there is no update to fetch.
    EXPECT_FALSE(Files::Exists(left));
}

}  // namespace
}  // namespace Zantor
