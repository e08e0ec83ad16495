// For tests of the devices: an app beside the simulated table, on the stepped clock.
#pragma once
#include "devices/BleConnectMgr.h"
#include "devices/BlePlatform.h"
#include "foundation/panels/GameUIMgr.h"
#include "simulator/Simulator.h"
#include "support/GameTest.h"
#include "thin_panels/ThinPanel.h"

namespace Zantor {

// The simulated phone, whose answers a test may change.
class TestPhone : public simulator::Simulator {
public:
    using Simulator::Simulator;

    int apiLevel = 33;
    bool hasPlugin = true;
    int permissionRequests = 0;
    std::shared_ptr<engine::BleAdapterCallback> adapter;  // what the plug-in would tell

    int ApiLevel() override { return apiLevel; }
    std::shared_ptr<engine::BleAdapter> MakeAdapter(
        std::shared_ptr<engine::BleAdapterCallback> callback) override {
        adapter = callback;
        return hasPlugin ? Simulator::MakeAdapter(callback) : nullptr;
    }
    void RequestPermissions(const std::vector<std::string>& permissions,
                            PermissionCallbacks callbacks) override {
        ++permissionRequests;
        Simulator::RequestPermissions(permissions, std::move(callbacks));
    }
};

class DevicesTest : public GameTest {
protected:
    using Words = std::vector<std::string>;

    DevicesTest() { ThinPanel::StandInForAll(false); }  // the notice of a lost board stays open

    void Do(const std::string& command) { EXPECT_EQ(phone.Do(command), "") << command; }

    static BleConnectMgr& Board() { return *BleConnectMgr::Instance(); }
    bool StepUntilConnected(double limit = 10) {
        return StepUntil(limit, [] { return Board().IsConnected(); });
    }
    bool StepUntilState(const std::string& state, double limit = 10) {
        return StepUntil(limit, [&] { return Board().ConnectionState() == state; });
    }
    void ConnectBoard() {
        Board().InitConnectBle();
        ASSERT_TRUE(StepUntilConnected());
    }

    TestPhone phone{time};
};

}  // namespace Zantor
