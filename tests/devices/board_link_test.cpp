// Finding the board, losing it and finding it again.
#include "devices/UIDisconnectBLEParam.h"
#include "DevicesTest.h"
#include "engine/scene/Frame.h"
#include "foundation/Localization.h"
#include "foundation/panels/UIPanelBase.h"
#include "game/flow/GameControlMgr.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {
namespace {

class BoardLinkTest : public DevicesTest {
protected:
    // What the popup of a lost link says; empty while it is closed.
    static std::string Popup() {
        if (!GameUIMgr::Instance()->IsActive("UIDisconnectBLE")) return {};
        auto* panel = GameUIMgr::Instance()->GetPanel("UIDisconnectBLE");
        auto param = std::dynamic_pointer_cast<UIDisconnectBLEParam>(panel->BotParameters());
        return param->Tips + (param->IsExit ? " [exit]" : "");
    }
    static std::string Text(const std::string& key) { return Localization::GetText("BleConnectMgr." + key); }
    static bool HasTip() { return GameUIMgr::Instance()->IsActive("UIErrorTips"); }

    void LoseBoard() {
        Do("board off");
        Do("cut link");
        ASSERT_TRUE(StepUntilState("Reconnecting", 1));
    }
};

TEST_F(BoardLinkTest, FindsALoneBoardInFiveSeconds) {
    const double start = engine::Clock::RealTime();
    ConnectBoard();
    EXPECT_NEAR(engine::Clock::RealTime() - start, 5.6, 0.3);
    EXPECT_EQ(Board().ConnectedBoardAddress(), "C4:7F:0E:51:A2:10");

    std::string answer;
    Board().OnResponseReceived.Add([&](const std::string& bytes) { answer = bytes; });
    Protocol::Request request;
    request.set_id(5);
    request.set_cmd(Protocol::DEVICE_INFO);
    EXPECT_TRUE(Board().SendMessageToBoard(request.SerializeAsString()));
    StepFor(0.5);
    Protocol::Response response;
    ASSERT_TRUE(response.ParseFromString(answer));
    EXPECT_EQ(response.id(), 5);

    // Nothing of a link that was let go is heard any more.
    answer.clear();
    EXPECT_TRUE(Board().SendMessageToBoard(request.SerializeAsString()));
    time->Advance(0.5);
    phone.Step();  // the answer waits in the queue
    Board().Disconnect();
    StepFor(0.5);
    EXPECT_EQ(answer, "");
    EXPECT_FALSE(Board().SendMessageToBoard("x"));
}

TEST_F(BoardLinkTest, TakesTheStrongestOfSeveralBoardsAtOnce) {
    Do("board off");
    Board().InitConnectBle();
    ASSERT_TRUE(StepUntil(5, [] { return Board().HasScanStarted(); }));
    int changes = 0;
    Board().OnBoardDevicesChanged.Add([&] { ++changes; });
    auto hear = [&](const std::string& address, std::optional<std::string> name, int rssi) {
        phone.adapter->onScanResult(address, name, rssi);
        Step();
    };
    hear("1", "dice-A17C", -30);
    hear("2", std::nullopt, -30);
    hear("", "dvzn-nowhere", -30);
    EXPECT_EQ(changes, 0);
    hear("3", "  DVZN-weak\x1B[31m\n", -70);
    EXPECT_EQ(changes, 1);
    hear("3", "  DVZN-weak\x1B[31m\n", -60);
    EXPECT_EQ(changes, 1) << "the signal alone is no news";
    EXPECT_EQ(Board().GetDiscoveredBoardDevices()[0].Name, "DVZN-weak[31m");
    EXPECT_EQ(Board().ConnectionState(), "Scanning");

    hear("4", "kovr-l1 B", -50);
    EXPECT_EQ(Board().ConnectionState(), "Connecting");
    EXPECT_TRUE(HasLogged("自动选择棋盘: kovr-l1 B, 4, RSSI=-50"));
    EXPECT_FALSE(Board().SelectBoardDevice("3")) << "one is being connected";
    for (auto& line : Logged()) EXPECT_EQ(line.text.find('\x1B'), std::string::npos) << line.text;
}

TEST_F(BoardLinkTest, AShortLossShowsNothing) {
    ConnectBoard();
    GameControlMgr::Instance()->SetMainProcedure(GameMainProcedure::PlayGame);
    Do("cut link");
    ASSERT_TRUE(StepUntilState("Reconnecting", 1));
    ASSERT_TRUE(StepUntil(3, [] { return !Popup().empty() || Board().IsConnected(); }));
    EXPECT_EQ(Popup(), "");
    EXPECT_TRUE(HasLogged("attempts=1, popupShown=False"));
    EXPECT_TRUE(HasLogged("linkLosses=1, sinceLastLossSec=n/a, context=PlayGame"));
    StepFor(5);
    EXPECT_EQ(Popup(), "");
}

TEST_F(BoardLinkTest, ALongLossIsCountedAndEndsWithTheWayOut) {
    ConnectBoard();
    StepFor(1);
    LoseBoard();
    const double lost = engine::Clock::RealTime();
    Words shown;
    double firstShown = 0;
    StepUntil(40, [&] {
        const std::string popup = Popup();
        if (!popup.empty() && shown.empty()) firstShown = engine::Clock::RealTime();
        if (!popup.empty() && (shown.empty() || shown.back() != popup)) shown.push_back(popup);
        return false;
    });
    EXPECT_NEAR(firstShown - lost, 3, 0.1);
    Words expected;
    for (int attempt = 1; attempt <= 5; ++attempt)
        expected.push_back(Localization::GetText("BleConnectMgr.text07", attempt));
    expected.push_back(Text("text06") + " [exit]");
    EXPECT_EQ(shown, expected);

    // The phone's Bluetooth, switched off and on, begins the attempts anew.
    Do("board on");
    StepFor(10);
    EXPECT_FALSE(Board().IsConnected());
    Do("bluetooth off");
    StepFor(1);
    Do("bluetooth on");
    ASSERT_TRUE(StepUntilConnected());
    Step();
    EXPECT_EQ(Popup(), "");
}

TEST_F(BoardLinkTest, TheFirmwareUpgradeKeepsTheLinkToItself) {
    ConnectBoard();
    Board().SetFirmwareTransferPriority(true);
    EXPECT_NE(Board().GetTransportDiagnostics().find("priority=high"), std::string::npos);
    LoseBoard();
    EXPECT_EQ(Board().GetTransportDiagnostics(), "nativeMetrics=unavailable, state=Reconnecting");
    StepFor(60);
    EXPECT_EQ(Popup(), "");
    EXPECT_TRUE(HasLogged("[固件升级][传输重连] attempt=7"));

    // While the board restarts it may take even longer.
    Board().BeginFirmwareRestartWait(100);
    Board().SetFirmwareTransferPriority(false);
    StepFor(60);
    EXPECT_EQ(Popup(), "");
    Board().SetFirmwareTransferPriority(true);
    Do("board on");
    ASSERT_TRUE(StepUntilConnected());
    EXPECT_NE(Board().GetTransportDiagnostics().find("priority=high"), std::string::npos) << "asked again";
}

TEST_F(BoardLinkTest, GivesUpAfterThreeFailuresAtFirst) {
    Board().InitConnectBle();
    std::vector<double> waits;
    for (int failure = 1; failure <= 3; ++failure) {
        ASSERT_TRUE(StepUntilState("Connecting", 15));
        Do("board off");
        ASSERT_TRUE(StepUntil(5, [] { return Board().ConnectionState() != "Connecting"; }));
        Do("board on");
        const double failed = engine::Clock::RealTime();
        if (StepUntil(8, [] { return Board().HasScanStarted(); }) && failure < 3)
            waits.push_back(engine::Clock::RealTime() - failed);
    }
    ASSERT_EQ(waits.size(), 2u);
    EXPECT_NEAR(waits[0], 3, 0.1);
    EXPECT_NEAR(waits[1], 5, 0.1);
    StepFor(20);
    EXPECT_EQ(Board().ConnectionState(), "Idle");
    EXPECT_EQ(Popup(), "");
    Board().RestartScan();
    EXPECT_TRUE(StepUntilConnected());
}

TEST_F(BoardLinkTest, BluetoothMayGoOffAtAnyTime) {
    ExpectLog("BLE connection wrapper is null.");
    ExpectLog("扫描失败: code=2, error=Bluetooth is off");
    for (const char* state : {"Scanning", "Connecting", "Connected", "Reconnecting"}) {
        SCOPED_TRACE(state);
        const bool wasConnected = state == std::string("Connected") || state == std::string("Reconnecting");
        Board().InitConnectBle();
        ASSERT_TRUE(StepUntilState(wasConnected ? "Connected" : state));
        if (state == std::string("Scanning")) StepFor(3.5);
        if (state == std::string("Reconnecting")) LoseBoard();
        Do("bluetooth off");
        Step();
        Step();
        EXPECT_EQ(wasConnected ? Popup() : "", wasConnected ? Text("text08") : "");
        EXPECT_TRUE(HasTip() || !Popup().empty());
        StepFor(40);  // longer than anything is tried
        if (wasConnected) EXPECT_TRUE(Popup().starts_with(Text("text08"))) << "it is still off";
        Do("board on");
        Do("bluetooth on");
        ASSERT_TRUE(StepUntilConnected(20));
        StepFor(0.1);
        EXPECT_FALSE(HasTip());
        EXPECT_EQ(Popup(), "");
    }
}

TEST_F(BoardLinkTest, BluetoothIsOffAtTheStart) {
    Do("bluetooth off");
    Board().InitConnectBle();
    Step();
    EXPECT_TRUE(HasTip());
    EXPECT_TRUE(StepUntilConnected()) << "the player turned it on when asked";
}

TEST_F(BoardLinkTest, APermissionMayStillBeGrantedInTheSettings) {
    ExpectLog("蓝牙初始化失败: Bluetooth permission denied: android.permission.BLUETOOTH_SCAN");
    Do("permission never");
    Board().InitConnectBle();
    StepFor(2);
    EXPECT_TRUE(HasTip());
    engine::Frame::TellFocus(false);
    engine::Frame::TellFocus(true);
    StepFor(2);
    EXPECT_EQ(Board().ConnectionState(), "Idle");
    EXPECT_EQ(phone.permissionRequests, 1) << "the player is not asked over and over";

    engine::Frame::TellFocus(false);
    Do("permission granted");
    engine::Frame::TellFocus(true);
    ASSERT_TRUE(StepUntilConnected());
    EXPECT_FALSE(HasTip());
}

TEST_F(BoardLinkTest, AScanThatFailsWaitsForThePlayer) {
    ExpectLog("扫描失败: code=2");
    Do("board off");
    Board().InitConnectBle();
    ASSERT_TRUE(StepUntil(5, [] { return Board().HasScanStarted(); }));
    Do("scan error");
    StepFor(1);
    EXPECT_EQ(Board().ConnectionState(), "Idle");
    Do("board on");
    Board().RestartScan();
    EXPECT_TRUE(StepUntilConnected());
}

}  // namespace
}  // namespace Zantor
