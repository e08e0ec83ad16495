// Two smart dice at the simulated table: found, confirmed, thrown, lost and found again.
#include "board_link/MessageProcessor.h"
#include "devices/SpecialDiceMgr.h"
#include "DevicesTest.h"
#include "protocol/board/Zantor.pb.h"

namespace Zantor {
namespace {

// Hears what the game would.
class ReportNotes : public MessageProcessor {
public:
    struct Result {
        int index, face;
        bool operator==(const Result&) const = default;
        auto operator<=>(const Result&) const = default;
    };
    std::vector<Result> results;
    int others = 0;

    void HandleSpecialDiceReport(int index, const Protocol::DiceStatus& report) override {
        if (report.status() == Protocol::DiceStatus::RESOLVED)
            results.push_back({index, static_cast<int>(report.face()) + 1});
        else
            ++others;
    }
};

class SmartDiceTest : public DevicesTest {
protected:
    void SetUp() override {
        notes = dynamic_cast<ReportNotes*>(MessageProcessor::Instance<ReportNotes>().Get());
        ConnectBoard();
        SpecialDiceMgr::StatusChanged.Add([this] { ++changes; });
        SpecialDiceMgr::SetEnabled(true);
    }
    bool StepUntilReady(int count, double limit = 10) {
        return StepUntil(limit, [&] { return SpecialDiceMgr::ReadyCount() == count; });
    }
    // The slot that took the die.
    static int SlotOf(const std::string& name) {
        return SpecialDiceMgr::GetDiceLabel(0) == "1 (" + name + ")" ? 0 : 1;
    }
    void ExpectThrow(int first, int second) {
        notes->results.clear();
        Do("throw " + std::to_string(first) + " " + std::to_string(second));
        StepFor(6);
        std::vector<ReportNotes::Result> expected = {{SlotOf("dice-A17C"), first},
                                                     {SlotOf("dice-B25E"), second}};
        std::ranges::sort(expected);
        std::ranges::sort(notes->results);
        EXPECT_EQ(notes->results, expected);
    }

    ReportNotes* notes = nullptr;
    int changes = 0;
};

TEST_F(SmartDiceTest, ArePairedConfirmedAndThrown) {
    SpecialDiceMgr::BeginSelection();
    const double start = engine::Clock::RealTime();
    ASSERT_TRUE(StepUntilReady(2));
    EXPECT_NEAR(engine::Clock::RealTime() - start, 3, 0.7) << "both at the same time";
    EXPECT_FALSE(SpecialDiceMgr::ContinueSelection()) << "they are not lit yet";
    ASSERT_TRUE(StepUntil(2, [] { return SpecialDiceMgr::CanContinueSelection(); }));
    for (auto& die : phone.View().dice) EXPECT_EQ(die.light, (simulator::Rgb{64, 64, 64}));
    for (auto& row : SpecialDiceMgr::GetDiscoveredDice())
        EXPECT_TRUE(row.Selected && row.Connected && row.LightOn) << row.Name;

    Do("throw 1 1");
    StepFor(6);
    EXPECT_EQ(notes->others, 0) << "nothing counts before the confirmation";

    EXPECT_TRUE(SpecialDiceMgr::ContinueSelection());
    EXPECT_FALSE(SpecialDiceMgr::IsSelectionConfirmed());
    ASSERT_TRUE(StepUntil(2, [] { return SpecialDiceMgr::IsSelectionConfirmed(); }));
    SpecialDiceMgr::EndSelection();
    for (auto& die : phone.View().dice) EXPECT_EQ(die.light, simulator::Rgb{});

    SpecialDiceMgr::PrepareBindingMotion();
    EXPECT_FALSE(SpecialDiceMgr::IsMotionPrepared());
    ASSERT_TRUE(StepUntil(2, [] { return SpecialDiceMgr::IsMotionPrepared(); }));
    ExpectThrow(3, 5);
    ExpectThrow(6, 6);
}

TEST_F(SmartDiceTest, AreLostAndFoundAgain) {
    ASSERT_TRUE(StepUntilReady(2));
    EXPECT_EQ(SpecialDiceMgr::ConnectionStatus(), "蓝牙骰子 2/2");
    const std::string label = SpecialDiceMgr::GetDiceLabel(0);
    changes = 0;

    // Only a break of its link at first, then a while out of reach.
    Do("cut die1");
    ASSERT_TRUE(StepUntilReady(1, 1));
    EXPECT_GT(changes, 0);
    Do("throw 2 2");
    StepFor(0.2);
    EXPECT_TRUE(notes->results.empty());
    ASSERT_TRUE(StepUntilReady(2, 3));
    StepFor(5);

    Do("die1 off");
    StepFor(30);
    EXPECT_EQ(SpecialDiceMgr::ReadyCount(), 1);
    Do("die1 on");
    ASSERT_TRUE(StepUntilReady(2, 5));
    EXPECT_EQ(SpecialDiceMgr::GetDiceLabel(0), label) << "each keeps its place";
    ExpectThrow(4, 1);
}

TEST_F(SmartDiceTest, ADieThatNeverBecameReadyIsLeftAloneForAWhile) {
    SpecialDiceMgr::SetEnabled(false);
    Do("refuse die1 HELLO ERROR_FAIL");
    SpecialDiceMgr::SetEnabled(true);
    ASSERT_TRUE(StepUntilReady(1));
    const double failed = engine::Clock::RealTime();
    Do("refuse die1 none");
    for (auto& row : SpecialDiceMgr::GetDiscoveredDice())
        EXPECT_EQ(row.Available, row.Connected) << row.Name << " " << row.Message;
    ASSERT_TRUE(StepUntilReady(2, 60));
    EXPECT_GT(engine::Clock::RealTime() - failed, 28);
}

TEST_F(SmartDiceTest, FollowTheBoardAndTheMode) {
    ASSERT_TRUE(StepUntilReady(2));
    StepFor(1);
    EXPECT_EQ(SpecialDiceMgr::TryGetBattery(0), 80u);
    EXPECT_EQ(SpecialDiceMgr::TryGetBattery(2), std::nullopt);
    EXPECT_FALSE(SpecialDiceMgr::TryGetLowBattery());
    Do("battery die2 10");
    StepFor(15);
    EXPECT_EQ(SpecialDiceMgr::TryGetLowBattery(), (DiceBattery{SlotOf("dice-B25E"), 10}));

    // Whoever has to explain a throw finds what was said on the way.
    ExpectLog("[Dice][Diagnostics] incident=7 source=direct_ble index=0");
    ExpectLog("[Dice][Diagnostics] incident=7 source=direct_ble index=1");
    SpecialDiceMgr::DumpDiceDiagnostics("7");
    EXPECT_TRUE(HasLogged("EVENT DEVICE_INFO name=dice-A17C model=D6"));

    // The phone's Bluetooth takes everything along; the board comes back first.
    Do("bluetooth off");
    StepFor(1);
    EXPECT_EQ(SpecialDiceMgr::ReadyCount(), 0);
    Do("bluetooth on");
    ASSERT_TRUE(StepUntilConnected());
    ASSERT_TRUE(StepUntilReady(2, 20));

    SpecialDiceMgr::SetEnabled(false);
    EXPECT_EQ(SpecialDiceMgr::ReadyCount(), 0);
    notes->others = 0;
    Do("throw 3 5");
    StepFor(6);
    EXPECT_EQ(notes->others, 0);
    SpecialDiceMgr::SetEnabled(true);
    EXPECT_TRUE(StepUntilReady(2));
}

}  // namespace
}  // namespace Zantor
