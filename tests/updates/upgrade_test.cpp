// The board's firmware is upgraded over a link that breaks, by a board that loses answers and forgets bytes.
#include "board_link/MessageProcessor.h"
#include "devices/BleConnectMgr.h"
#include "engine/core/Files.h"
#include "engine/platform/Device.h"
#include "foundation/Localization.h"
#include "simulator/Simulator.h"
#include "support/GameTest.h"
#include "support/Rounds.h"
#include "updates/BundledFirmware.h"
#include "updates/FirmwareCrc32.h"
#include "updates/FirmwareUpgradeMgr.h"

namespace Zantor {
namespace {

using Protocol::MAIN;
using Protocol::RFHOST;

class FirmwareUpgrade : public GameTest {
protected:
    FirmwareUpgrade() {
        Localization::SetLanguage(TextLanguage::EN);
        std::string error;
        firmware = BundledFirmware::Load(error);
        Do("firmware main 0.9.0.2", "firmware rf 0.9.0.2");
        BleConnectMgr::Instance()->InitConnectBle();
        StepUntil(30, [] { return BleConnectMgr::Instance()->IsConnected(); });
    }
    // The routine works on the manager, whose callback reaches into this fixture, so it is stopped
    // before the members are destroyed.
    ~FirmwareUpgrade() override { running.Stop(); }

    // An empty answer means that the command was understood. A failed one is named, and those
    // after it are still carried out.
    template <class... Commands>
    void Do(Commands... commands) {
        for (const char* command : {commands...}) EXPECT_EQ(phone.Do(command), "") << command;
    }

    void Start() {
        // A routine from an earlier run still uses the old manager, which the next line destroys.
        running.Stop();
        // A new manager for each run starts with a fresh result and fresh counts. What was shown
        // and onShown stay as they are, so a test clears them itself.
        upgrade = std::make_unique<FirmwareUpgradeMgr>(FirmwareCrc32::Calculate,
                                                       [this](float, const std::string& text) {
                                                           shown.push_back(text);
                                                           // The copy keeps the function alive while it runs,
                                                           // since a test may set onShown to null from inside
                                                           // it.
                                                           if (const auto act = onShown) act(text);
                                                       });
        running = MessageProcessor::Instance()->StartRoutine(upgrade->UpgradeBundled(firmware));
    }
    // What went wrong, or nothing.
    std::string Finish(double limit = 2000) {
        EXPECT_TRUE(StepUntil(limit, [this] { return !running.IsRunning(); }));
        // Exactly one of the two must hold: success without an error text, or an error text
        // without success.
        EXPECT_NE(upgrade->Succeeded, !upgrade->Error.empty());
        return upgrade->Error;
    }
    std::string Run() {
        Start();
        return Finish();
    }

    std::string VersionOf(Protocol::DeviceType part) {
        return phone.With([part](simulator::Table& table) {
            const auto& version = table.board.Part(part).firmware;
            return engine::Format("{0}.{1}.{2}.{3}", version.major(), version.minor(), version.patch(),
                                  version.build());
        });
    }
    // Counts the bytes the board itself holds of an image, whatever the app believes it has sent.
    std::size_t Arrived(Protocol::DeviceType part) {
        return phone.With(
            [part](simulator::Table& table) { return table.board.Part(part).transfer.data.size(); });
    }
    std::string Versions() { return VersionOf(MAIN) + " " + VersionOf(RFHOST); }
    // A line counts once, however often the text stands in it.
    std::size_t CountLogged(std::string_view part) const {
        return static_cast<std::size_t>(std::count_if(Logged().begin(), Logged().end(), [&](auto& line) {
            return line.text.find(part) != std::string::npos;
        }));
    }

    simulator::Simulator phone{time};
    std::shared_ptr<const BundledFirmware> firmware;
    std::unique_ptr<FirmwareUpgradeMgr> upgrade;
    engine::RoutineHandle running;
    std::vector<std::string> shown;
    std::function<void(const std::string&)> onShown;
};

TEST_F(FirmwareUpgrade, BringsBothControllersToTheNewVersion) {
    engine::Device::SetFrameRate(30);
    Start();
    // Looked at before the clock is stepped: the rate must go up as soon as the routine starts,
    // and line up with the old 30 again once it has ended.
    EXPECT_EQ(engine::Device::FrameRate(), 60);
    EXPECT_EQ(Finish(), "");
    EXPECT_EQ(engine::Device::FrameRate(), 30);
    EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");
    EXPECT_THAT(shown, testing::IsSupersetOf({"RF host: checking...", "RF host: 100% written",
                                              "Main board: check passed. Restarting...",
                                              "Everything is up to date!"}));

    // The first run's texts speak of what was written, so they have to go before the second run
    // can be seen to write nothing.
    shown.clear();
    EXPECT_EQ(Run(), "");
    EXPECT_TRUE(HasLogged("实际刷写板卡数=0"));
    EXPECT_THAT(shown, testing::Not(testing::Contains(testing::HasSubstr("written"))));
}

TEST_F(FirmwareUpgrade, GoesOnWhereAnEarlierRunWasKilled) {
    const std::string memory = engine::JoinPath(engine::Files::MemoryFolder, "board.json");
    phone.With([&](simulator::Table& table) { table.board.KeepIn(memory); });
    Start();
    // The RF host is upgraded first, so by the time the main board has 3000 bytes the RF host
    // already runs build 3.
    ASSERT_TRUE(StepUntil(60, [this] { return Arrived(MAIN) >= 3000; }));
    running.Stop();
    EXPECT_TRUE(HasLogged("board=Main, completed=False"));
    // Read after the stop, as the exact count may lie above 3000 and the next run must go on from
    // just this byte.
    const std::size_t before = Arrived(MAIN);

    simulator::Schedule schedule(1);
    // A second board reads the same file, so what it holds is what would outlast a loss of power.
    simulator::Board again(schedule);
    again.KeepIn(memory);
    EXPECT_EQ(again.Part(MAIN).transfer.data.size(), before);
    EXPECT_EQ(again.Part(RFHOST).firmware.build(), 3u);

    EXPECT_EQ(Run(), "");
    EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");
    EXPECT_TRUE(
        HasLogged(engine::Format("开始写入 board=Main, offset={0}/{1}", before, firmware->Main.size())));
}

TEST_F(FirmwareUpgrade, BelievesTheBoardAndNotItself) {
    Start();
    ASSERT_TRUE(StepUntil(60, [this] { return Arrived(RFHOST) >= 1000; }));
    Do("lose 1");  // the bytes arrive, their receipt doesn't
    // Each trouble waits until the log shows that the app has met the one before, so that they are
    // dealt with one by one.
    ASSERT_TRUE(StepUntil(60, [this] { return HasLogged("重试状态确认"); }));
    // Now the board's count differs from the app's, and the upgrade must go on from the board's.
    Do("forget rf 500");
    ASSERT_TRUE(StepUntil(60, [this] { return HasLogged("按设备偏移续传"); }));
    Do("restart rf late");
    EXPECT_EQ(Finish(), "");
    EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");
}

TEST_F(FirmwareUpgrade, SurvivesTenLostLinksForEachImageButNotEleven) {
    const auto cutTenTimes = [this](Protocol::DeviceType part) {
        for (int i = 1; i <= 10; ++i) {
            // At least one new byte must arrive before each cut, so that every cut hits a transfer
            // that has got going again.
            const std::size_t before = Arrived(part);
            ASSERT_TRUE(StepUntil(
                200, [&] { return BleConnectMgr::Instance()->IsConnected() && Arrived(part) > before; }));
            Do("cut link");
            // Without this wait the next round could take the link that is just breaking for the
            // new one.
            ASSERT_TRUE(StepUntil(200, [] { return !BleConnectMgr::Instance()->IsConnected(); }));
        }
    };
    Start();
    cutTenTimes(RFHOST);
    // Cuts made from here on count for the main board. Twenty in all are survived, since each
    // image has ten of its own.
    ASSERT_TRUE(StepUntil(200, [this] { return VersionOf(RFHOST) == "0.9.0.3"; }));
    cutTenTimes(MAIN);
    const std::size_t before = Arrived(MAIN);
    ASSERT_TRUE(StepUntil(200, [&] { return Arrived(MAIN) > before; }));
    // The eleventh cut for the same image ends the run, and its error is announced before it
    // happens.
    ExpectLog("失败: Main board: the transfer stopped");
    Do("cut link");
    EXPECT_THAT(Finish(), testing::HasSubstr("Main board: the transfer stopped at"));
    // Half an image changes nothing: the main board keeps its old version, while the RF host,
    // already done, keeps the new one.
    EXPECT_EQ(Versions(), "0.9.0.2 0.9.0.3");
    StepUntil(60, [] { return BleConnectMgr::Instance()->IsConnected(); });
    EXPECT_EQ(Run(), "");
}

TEST_F(FirmwareUpgrade, SaysWhatIsWrongWithABoard) {
    // Each case is a command that makes trouble, a part of the error it must lead to, and the
    // command that undoes it. All of them strike the RF host, which comes first, so the main board
    // stays untouched too.
    const struct {
        const char *trouble, *error, *remedy;
    } cases[] = {
        {"mac rf none", "Missing device identity", "mac rf C4:7F:0E:51:A2:11"},
        {"refuse DEVICE_INFO ERROR_BUSY", "RF host: no version reported.", "refuse none"},
        {"lose 1", "RF host: no version reported.", "lose 0"},
        {"refuse DFU_START ERROR_BUSY", "RF host: the update could not start (ErrorBusy).", "refuse none"},
        {"refuse DFU_WRITE ERROR_DFU_OFFSET", "RF host: the transfer stopped at 0 of 5005 bytes.",
         "refuse none"},
        {"refuse DFU_EXECUTE ERROR_FAIL", "RF host: the new firmware was refused (ErrorFail).",
         "refuse none"},
        {"restart rf old", "RF host: version 0.9.0.3 did not come up after the restart.", "lose 0"},
    };
    ExpectLog("[固件升级]");
    for (auto& [trouble, error, remedy] : cases) {
        Do("firmware rf 0.9.0.2", trouble);
        EXPECT_THAT(Run(), testing::HasSubstr(error)) << trouble;
        EXPECT_EQ(Versions(), "0.9.0.2 0.9.0.2") << trouble;
        Do(remedy);
    }
    // With every trouble undone the same board takes the upgrade, so none of the failures has left
    // it stuck.
    EXPECT_EQ(Run(), "");
    EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");
}

TEST_F(FirmwareUpgrade, NeverFlashesAnotherBoard) {
    ExpectLog("Device changed during upgrade");
    Start();
    // The log names the image once it has been chosen; the other identity then turns up before the
    // first byte is written.
    ASSERT_TRUE(StepUntil(60, [this] { return HasLogged("内置 rfhost-0.9.0.3.bin"); }));
    Do("mac rf C4:7F:0E:51:A2:99");
    EXPECT_THAT(Finish(), testing::StartsWith("Device changed"));
    EXPECT_EQ(Arrived(RFHOST), 0u);
}

TEST_F(FirmwareUpgrade, TellsTheBoardAgainToRestartWhenTheLinkWasDown) {
    Start();
    onShown = [this](const std::string& text) {
        if (text != "Main board: check passed. Restarting...") return;
        // Cleared before the cut, so that the link breaks once and the repeated restart gets
        // through.
        onShown = nullptr;
        Do("cut link");
    };
    EXPECT_EQ(Finish(), "");
    // One for the RF host and two for the main board, whose first one fell into the cut.
    EXPECT_EQ(CountLogged("发送命令 cmd=DfuExecute"), 3u);
    EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");
}

TEST_F(FirmwareUpgrade, GivesABoardNinetySecondsInWhichTheAppDoesNotStandStill) {
    std::size_t restarts = 0;
    // Waits for the next restart in the whole log. The count runs on through both upgrades: the RF
    // host and the main board are 1 and 2, the main board alone is 3.
    const auto restart = [&] {
        ++restarts;
        return StepUntil(200, [&] { return CountLogged("等待重启确认 board=") == restarts; });
    };
    Start();
    // Either pause would use up the ninety seconds if it counted: 600 does so by itself, and 88
    // with the 10 that follow makes 98. As one single step it is time in which the app stood
    // still.
    for (const double still : {600, 88}) {
        ASSERT_TRUE(restart());
        Do("board off");
        Step(still);
        StepFor(10);
        Do("board on");
    }
    EXPECT_EQ(Finish(), "");
    EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");

    // The RF host stays up to date, so this run has one restart, and the board is off for good
    // after it.
    Do("firmware main 0.9.0.2");
    Start();
    ASSERT_TRUE(restart());
    Do("board off");
    const double began = engine::Clock::RealTime();
    ExpectLog("did not come up after the restart");
    EXPECT_NE(Finish(), "");
    EXPECT_NEAR(engine::Clock::RealTime() - began, 90, 3);
}

// People carry the board away, switch the app off and on again, and the air is full of other radios.
TEST_F(FirmwareUpgrade, LongTroubleNeverBreaksABoardOrClaimsWhatIsNotTrue) {
    ExpectLog("");
    int succeeded = 0, failed = 0;
    const int rounds = Rounds(200);
    for (int seed = 0; seed < rounds; ++seed) {
        // The seed names the round and decides all its chances, so a failed round can be found
        // again.
        SCOPED_TRACE(seed);
        std::mt19937 chance(static_cast<unsigned>(seed));
        Do("firmware main 0.9.0.2", "firmware rf 0.9.0.2");
        Start();
        for (double passed = 0; passed < 1500 && running.IsRunning();) {
            const double pause = std::uniform_real_distribution(0.1, 6.0)(chance);
            StepUntil(pause, [this] { return !running.IsRunning(); });
            // Adds the whole pause even if the run ended within it; the loop stops then anyway.
            passed += pause;
            // Eight of twelve numbers make trouble and the other four undo refusals and losses, so
            // that some runs can get through.
            switch (chance() % 12) {
                case 0:
                    Do("lose 1");
                    break;
                case 1:
                    Do("forget rf 300");
                    break;
                case 2:
                    Do("forget main 700");
                    break;
                case 3:
                    Do("cut link");
                    break;
                case 4:
                    Do("refuse DFU_WRITE ERROR_BUSY");
                    break;
                case 5:
                    Do("restart main late");
                    break;
                case 6:
                    Do("restart rf old");
                    break;
                case 7:
                    // The app is killed in one of 48 turns on average.
                    if (chance() % 4 == 0) running.Stop();
                    break;
                default:
                    Do("refuse none", "lose 0");
            }
        }
        // Read before the next Run() replaces the manager. A run that was killed or is still going
        // counts by what it claims so far.
        const bool claims = upgrade->Succeeded;
        (claims ? succeeded : failed)++;
        // A run that claims nothing may leave either version behind, so just the claim of success
        // is checked.
        if (claims) EXPECT_EQ(Versions(), "0.9.0.3 0.9.0.3");

        // Whatever happened, the board answers, and can be upgraded when it is left in peace.
        Do("refuse none", "lose 0");
        phone.With([](simulator::Table& table) {
            // A restart with the old firmware may have been ordered without having happened yet,
            // and would spoil the run in peace.
            for (auto part : {MAIN, RFHOST}) table.board.Part(part).keepsOldFirmware = false;
        });
        StepFor(10);
        ASSERT_TRUE(StepUntil(120, [] { return BleConnectMgr::Instance()->IsConnected(); }));
        ASSERT_EQ(Run(), "");
        ASSERT_EQ(Versions(), "0.9.0.3 0.9.0.3");
    }
    // Both ends must occur, or the troubles were too hard or too mild to test one of them.
    EXPECT_GT(succeeded, 0);
    EXPECT_GT(failed, 0);
}

}  // namespace
}  // namespace Zantor
