// The phone's permissions, its adapter, and the scanner that the board and the dice share.
#include "DevicesTest.h"

namespace Zantor {
namespace {

using PlatformTest = DevicesTest;
using ScanOwner = BlePlatform::ScanOwner;

TEST_F(PlatformTest, NeedsThePermissionsOfItsAndroid) {
    phone.apiLevel = 30;
    EXPECT_EQ(BleAndroid::RequiredPermissions(), Words{"android.permission.ACCESS_FINE_LOCATION"});
    phone.apiLevel = 31;
    EXPECT_EQ(BleAndroid::RequiredPermissions(),
              (Words{"android.permission.BLUETOOTH_SCAN", "android.permission.BLUETOOTH_CONNECT"}));
}

TEST_F(PlatformTest, AsksThePlayerOnceForAllWhoWait) {
    for (bool grants : {false, true}) {
        Do(grants ? "permission ask" : "permission deny");
        phone.permissionRequests = 0;
        Words answers;
        for (const char* who : {"a", "b"})
            BleAndroid::EnsurePermissions(
                [&answers, who] { answers.push_back(who); },
                [&answers, who](const std::string& reason) { answers.push_back(who + (": " + reason)); });
        StepFor(2);
        EXPECT_EQ(phone.permissionRequests, 1);
        const std::string denied = "Bluetooth permission denied: android.permission.BLUETOOTH_SCAN";
        EXPECT_EQ(answers, grants ? (Words{"a", "b"}) : (Words{"a: " + denied, "b: " + denied}));
    }
}

TEST_F(PlatformTest, AnswersOnlyTheLatestInitialisation) {
    Do("permission ask");
    Words answers;
    auto initialize = [&](const std::string& who) {
        BlePlatform::Initialize([&answers, who] { answers.push_back(who); },
                                [&answers](const std::string& reason) { answers.push_back(reason); });
    };
    const int generation = BlePlatform::Generation();
    initialize("old");
    StepFor(0.5);
    initialize("new");
    EXPECT_FALSE(BlePlatform::IsInitialized());
    StepFor(2);
    EXPECT_EQ(answers, Words{"new"});
    EXPECT_TRUE(BlePlatform::IsInitialized());
    EXPECT_EQ(BlePlatform::Generation(), generation + 2);

    phone.hasPlugin = false;
    initialize("without");
    EXPECT_EQ(answers.back(), "BLE adapter creation failed");
    EXPECT_FALSE(BlePlatform::StartScan({}, {}));
    EXPECT_EQ(BlePlatform::Owner(), ScanOwner::None);
}

TEST_F(PlatformTest, SharesTheScanner) {
    int boardResults = 0, diceResults = 0;
    auto count = [](int& results) { return [&](auto&&...) { ++results; }; };
    EXPECT_FALSE(BlePlatform::StartDiceScan(count(diceResults), {})) << "nothing is initialised";
    ConnectBoard();

    ASSERT_TRUE(BlePlatform::StartDiceScan(count(diceResults), {}));
    BlePlatform::StopScan();
    EXPECT_EQ(BlePlatform::Owner(), ScanOwner::Dice) << "the board's side ends only its own";
    StepFor(1);
    EXPECT_GT(diceResults, 0);

    ASSERT_TRUE(BlePlatform::StartScan(count(boardResults), {}));
    EXPECT_FALSE(BlePlatform::StartDiceScan(count(diceResults), {})) << "the board comes first";
    BlePlatform::StopDiceScan();
    EXPECT_EQ(BlePlatform::Owner(), ScanOwner::Board);
    diceResults = 0;
    StepFor(1);
    EXPECT_GT(boardResults, 0);
    EXPECT_EQ(diceResults, 0);

    // A result that was on its way when the scan ended reaches nobody.
    BlePlatform::StopScan();
    boardResults = 0;
    StepFor(1);
    EXPECT_EQ(boardResults, 0);

    ASSERT_TRUE(BlePlatform::StartDiceScan(count(diceResults), {}));
    Do("bluetooth off");
    Step();
    EXPECT_EQ(BlePlatform::Owner(), ScanOwner::None);
}

TEST_F(PlatformTest, AConnectionThatWasDisposedOfIsHarmless) {
    ConnectBoard();
    auto link = BlePlatform::ConnectToDice("E0:16:3D:72:A1:7C", {});
    ASSERT_TRUE(link);
    StepFor(1);
    EXPECT_EQ(link->getConnectionState(), "CONNECTED");
    link->Dispose();
    EXPECT_EQ(link->getConnectionState(), "INVALID");
    EXPECT_FALSE(link->queueRequestMessage("x"));
    EXPECT_EQ(dynamic_cast<IBleTransportDiagnostics&>(*link).GetTransportDiagnostics(),
              "nativeMetrics=disconnected");
}

}  // namespace
}  // namespace Zantor
