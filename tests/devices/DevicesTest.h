// For tests of the devices: an app beside the simulated table, on the stepped clock.
#pragma once
#include "devices/BleConnectMgr.h"
#include "devices/BlePlatform.h"
#include "foundation/panels/GameUIMgr.h"
#include "simulator/Simulator.h"
#include "support/GameTest.h"

namespace Zantor {

class DevicesTest : public GameTest {
protected:
    using Words = std::vector<std::string>;

    void Do(const std::string& command) { EXPECT_EQ(simulator.Do(command), "") << command; }

    static BleConnectMgr& Board() { return *BleConnectMgr::Instance(); }
    bool ConnectBoard() {
        Board().InitConnectBle();
        return StepUntil(10, [] { return Board().IsConnected(); });
    }
    static bool IsOpen(const std::string& panel) { return GameUIMgr::Instance()->IsActive(panel); }

    simulator::Simulator simulator{time};
};

}  // namespace Zantor
