// Scanning, links and the phone's own answers, as the plug-in tells them.
#include "AppSide.h"

namespace {

using Words = std::vector<std::string>;

TEST_F(TableTest, AScanFindsTheDiceAndEndsWithOneLateResult) {
    adapter->startScan();
    StepFor(1);
    EXPECT_EQ(adapterNotes->found.count("dvzn-7F0E"), 0u) << "a connected board is silent";
    EXPECT_EQ(adapterNotes->found["dice-A17C"], "E0:16:3D:72:A1:7C");
    EXPECT_GT(adapterNotes->results, 6) << "the same device is heard again and again";

    adapter->stopScan();
    int before = adapterNotes->results;
    StepFor(2);
    EXPECT_EQ(adapterNotes->results, before + 1);

    adapter->startScan();
    Do("scan error");
    StepFor(1);
    EXPECT_EQ(adapterNotes->errors, std::vector<int>{2});
}

TEST_F(TableTest, LinksComeAndGo) {
    Words up = {"CONNECTING", "DISCOVER_SERVICES", "CONNECTED"};
    EXPECT_EQ(notes->states, up);

    // The board is taken: a second link fails.
    auto second = std::make_shared<BoardNotes>();
    adapter->connect(BoardAddress, second);
    StepFor(3);
    EXPECT_EQ(second->states, (Words{"CONNECTING", "DISCONNECTED"}));

    board->disconnect();
    StepFor(1);
    EXPECT_EQ(notes->states.back(), "DISCONNECTED");
    EXPECT_FALSE(board->queueRequestMessage("x"));
    Do("button 1");
    StepFor(1);
    EXPECT_TRUE(notes->notifications.empty());

    // Letting go of a link without a word frees the board as well.
    Connect();
    EXPECT_TRUE(simulator.View().connected);
    board->dispose();
    EXPECT_FALSE(simulator.View().connected);

    Do("board off");
    auto third = std::make_shared<BoardNotes>();
    adapter->connect(BoardAddress, third);
    StepFor(3);
    EXPECT_EQ(third->states.back(), "DISCONNECTED");
    Do("board on");
    Connect();
}

TEST_F(TableTest, BluetoothGoesOffAndOn) {
    Do("bluetooth off");
    StepFor(0.1);
    EXPECT_EQ(notes->states.back(), "DISCONNECTED");
    EXPECT_EQ(adapterNotes->states.back(), 10);
    EXPECT_FALSE(simulator.IsBluetoothEnabled());
    EXPECT_EQ(adapter->connect(BoardAddress, notes), nullptr);

    simulator.AskToEnableBluetooth();
    StepFor(2);
    EXPECT_EQ(adapterNotes->states.back(), 12);
    Connect();
}

TEST_F(TableTest, PermissionsAreAnsweredOnTheFrame) {
    Words granted, denied;
    engine::BlePhone::PermissionCallbacks answers{[&](const std::string& name) { granted.push_back(name); },
                                                  [&](const std::string& name) { denied.push_back(name); },
                                                  {}};
    Do("permission deny");
    EXPECT_FALSE(simulator.HasPermission("a"));
    simulator.RequestPermissions({"a"}, answers);
    StepFor(2);
    EXPECT_EQ(denied, Words{"a"});

    Do("permission ask");
    simulator.RequestPermissions({"a", "b"}, answers);
    StepFor(2);
    EXPECT_EQ(granted, (Words{"a", "b"}));
    EXPECT_TRUE(simulator.HasPermission("a"));
}

TEST_F(TableTest, ASmartDieTalksToTheAppItself) {
    using namespace Dice::Protocol;
    auto die = std::make_shared<DieNotes>();
    auto link = adapter->connectDice("E0:16:3D:72:B2:5E", die);
    StepFor(1);
    auto ask = [&](CmdID command, auto fill) {
        Request request;
        request.set_id(9);
        request.set_cmd(command);
        fill(request);
        die->responses.clear();
        link->queueRequestMessage(request.SerializeAsString());
        StepFor(0.2);
        return die->responses.empty() ? Response() : die->responses.back();
    };
    Response hello = ask(HELLO, [](Request& r) { r.mutable_hello()->set_role(PHONE); });
    EXPECT_EQ(hello.hello().role(), PHONE);
    EXPECT_EQ(hello.hello().state().battery().percent(), 80u);
    EXPECT_EQ(ask(DEVICE_INFO, [](Request&) {}).device_info().name(), "dice-B25E");
    ask(LED_POWER_CTRL, [](Request& r) { r.mutable_led_pwr_ctrl()->set_power_on(true); });
    ask(LED_CTRL, [](Request& r) { r.mutable_led_ctrl()->add_leds(0xFF404040); });
    EXPECT_EQ(simulator.View().dice[1].light, (simulator::Rgb{64, 64, 64}));
    Do("refuse die2 DICE_STATUS ERROR_UNSUPPORTED");
    EXPECT_EQ(ask(DICE_STATUS, [](Request&) {}).status(), ERROR_UNSUPPORTED);

    die->notifications.clear();
    Do("throw 1 4");
    StepFor(4);
    std::vector<int> states;
    for (auto& n : die->notifications)
        if (states.empty() || states.back() != n.dice_report().status())
            states.push_back(n.dice_report().status());
    EXPECT_EQ(states, (std::vector<int>{DiceStatus::HOLD, DiceStatus::ROLL, DiceStatus::RESULT}));
    EXPECT_EQ(die->notifications.back().dice_report().face(), 3u);
}

// The real plug-in calls back from its own threads while the app goes on.
TEST(ThreadsOfThePlugin, CallBackWhileTheAppWorks) {
    simulator::Simulator simulator;
    auto notes = std::make_shared<BoardNotes>();
    auto adapterNotes = std::make_shared<AdapterNotes>();
    auto adapter = engine::BleAdapter::newInstance(adapterNotes);
    adapter->startScan();
    auto board = adapter->connect(BoardAddress, notes);
    auto waitFor = [&](auto condition) {
        for (int i = 0; i < 2000; ++i) {
            if (condition()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return false;
    };
    ASSERT_TRUE(waitFor([&] { return board->getConnectionState() == "CONNECTED"; }));

    Zantor::Protocol::Request request;
    request.set_id(1);
    request.set_cmd(Zantor::Protocol::DEVICE_INFO);
    for (int i = 0; i < 10000; ++i) {
        simulator.With([&](simulator::Table& table) { table.Swipe(i + 1); });
        if (i % 100 == 0) board->queueRequestMessage(request.SerializeAsString());
        if (i % 500 == 0) simulator.View();
    }
    ASSERT_TRUE(waitFor([&] {
        std::lock_guard lock(notes->mutex);
        return notes->notifications.size() >= 10000 && notes->responses.size() == 100;
    }));
    adapter->stopScan();
    board->disconnect();
    ASSERT_TRUE(waitFor([&] {
        std::lock_guard lock(notes->mutex);
        return notes->states.back() == "DISCONNECTED";
    }));
    board->dispose();

    std::lock_guard lock(notes->mutex);
    for (unsigned i = 0; i < 10000; ++i) ASSERT_EQ(notes->notifications[i].card_event().cardid(), i + 1);
}

}  // namespace
