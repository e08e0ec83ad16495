// The plug-in's own threads call back while the app goes on.
#include <chrono>
#include <thread>

#include "DevicesTest.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {
namespace {

class ThreadsOfTheDevices : public GameTest {
protected:
    // The phone lives in real time, the app's clock is stepped.
    bool WaitFor(const std::function<bool()>& condition) {
        for (int i = 0; i < 4000; ++i) {
            if (condition()) return true;
            Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return false;
    }

    TestPhone phone;
};

TEST_F(ThreadsOfTheDevices, EveryNotificationComesOnceAndInOrder) {
    BleConnectMgr& board = *BleConnectMgr::Instance();
    board.InitConnectBle();
    ASSERT_TRUE(WaitFor([&] { return board.IsConnected(); }));

    unsigned next = 1, wrong = 0;
    board.onNotificationReceived.Add([&](const std::string& bytes) {
        Protocol::Notification notification;
        if (!notification.ParseFromString(bytes) || notification.card_event().cardid() != next++) ++wrong;
    });
    for (int card = 1; card <= 1000; ++card) {
        phone.With([&](simulator::Table& table) { table.Swipe(card); });
        if (card % 50 == 0) Step();
    }
    EXPECT_TRUE(WaitFor([&] { return next > 1000; }));
    EXPECT_EQ(wrong, 0u);

    phone.Do("bluetooth off");
    EXPECT_TRUE(WaitFor([&] { return !board.IsConnected(); }));
    phone.Do("bluetooth on");
    EXPECT_TRUE(WaitFor([&] { return board.IsConnected(); }));
}

}  // namespace
}  // namespace Zantor
