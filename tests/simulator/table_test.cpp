// What people do on the table, and what the board says of it.
#include "AppSide.h"

using namespace Zantor::Protocol;

namespace {

class Hands : public TableTest {
protected:
    // Notifications in short, such as "ButtonEvent 5", without the repeats of standing pieces.
    std::vector<std::string> Told(double seconds) {
        notes->notifications.clear();
        StepFor(seconds);
        std::vector<std::string> told;
        for (const Notification& n : notes->notifications) {
            std::string text = ValueName(n.cmd());
            auto add = [&](auto value) { text += ' ' + std::to_string(value); };
            if (n.has_button_event()) add(n.button_event().state());
            if (n.has_button_events()) text += n.button_events().overflow() ? " overflow" : " batch";
            if (n.has_card_event()) add(n.card_event().cardid());
            if (n.has_charger_status()) {
                const ChargerStatus& charger = n.charger_status();
                text += ' ' + ValueName(charger.state());
                if (charger.has_dev_type()) text += ' ' + ValueName(charger.dev_type());
                if (charger.has_dev_id()) add(charger.dev_id());
                if (charger.has_battery_level()) add(charger.battery_level());
            }
            if (n.has_piece_report()) {
                if (n.piece_report().status() == 0 && n.piece_report().max_magnitude() == 0) continue;
                add(n.piece_report().id()), add(n.piece_report().status());
            }
            told.push_back(text);
        }
        return told;
    }
};

TEST_F(Hands, AreTold) {
    using Lines = std::vector<std::string>;
    struct {
        const char* command;
        double seconds;
        Lines told;
    } cases[] = {
        {"button 2", 1, {"ButtonEvent 2", "ButtonEvent 0"}},
        {"button 1 3", 1, {"ButtonEvent 5", "ButtonEvent 0"}},
        {"overflow", 0.1, {}},
        {"button 1", 1, {"ButtonEvent overflow", "ButtonEvent 0"}},
        {"swipe frog", 1, {"CardEvent 1"}},
        {"swipe 16", 1, {"CardEvent 16"}},
        {"charge duck 60",
         2,
         {"ChargerEvent Detected", "ChargerEvent Connected Piece 1 60", "ChargerEvent Connected Piece 1 64"}},
        {"charge die2 255",
         1,
         {"ChargerEvent None", "ChargerEvent Detected", "ChargerEvent Connected Dice 34 255"}},
        {"charger stall", 2, {"ChargerEvent Stalled"}},
        {"charger short", 2, {"ChargerEvent ShortCircuit"}},
        {"charger ok", 1, {"ChargerEvent Detected", "ChargerEvent Connected Dice 34 255"}},
        {"charge none", 2, {"ChargerEvent None"}},
        {"move duck 0", 1, {"PieceReport 1 1", "PieceReport 1 0"}},
        {"lift duck", 3, {"PieceReport 1 1"}},
        {"charge duck 95", 0.7, {"ChargerEvent Detected", "ChargerEvent Connected Piece 1 95"}},
        {"put duck 3", 1, {"ChargerEvent None", "PieceReport 1 1", "PieceReport 1 0"}},
        {"away duck", 5, {}},
        {"lift duck", 1, {"PieceReport 1 1"}},
        {"away duck", 5, {"PieceReport 1 0"}},
    };
    for (auto& c : cases) {
        Do(c.command);
        EXPECT_EQ(Told(c.seconds), c.told) << c.command;
    }
}

// A piece that stands tells so again and again; the app learns from it which lift is a new one.
TEST_F(Hands, AStandingPieceRepeatsItself) {
    Do("move frog 12");
    StepFor(1);
    notes->notifications.clear();
    StepFor(9);
    EXPECT_GE(notes->notifications.size(), 4u);
    for (auto& n : notes->notifications) {
        EXPECT_EQ(n.piece_report().status(), 0u);
        EXPECT_GT(n.piece_report().battery_level(), 10u);
    }
    EXPECT_EQ(simulator.View().pieces[0].square, 12);
}

TEST_F(Hands, AJoltedNeighbourIsLiftedShortlyAndWeakly) {
    Do("put duck 5");
    Do("put frog 5");
    StepFor(1);
    Do("jolt duck");
    notes->notifications.clear();
    Do("move frog 8");
    double at[2][2] = {};  // by piece and status
    int highest = 0;
    StepUntil(1, [&] {
        for (auto& n : notes->notifications) {
            auto& piece = n.piece_report();
            if (piece.max_magnitude() == 0) continue;
            if (at[piece.id()][piece.status()] == 0)
                at[piece.id()][piece.status()] = engine::Clock::RealTime();
            if (piece.id() == 1) highest = std::max(highest, piece.max_magnitude());
        }
        return false;
    });
    auto [frogDown, frogUp] = at[0];
    auto [duckDown, duckUp] = at[1];
    EXPECT_GT(duckUp, 0);
    EXPECT_LE(std::abs(duckUp - frogUp), 0.15);
    EXPECT_GT(duckDown, duckUp);
    EXPECT_LE(duckDown - duckUp, 0.45);
    EXPECT_GE(frogDown - frogUp, 0.2);
    EXPECT_LE(highest, 350);
}

// However fast a mouse is, the two reports of one move keep their distance.
TEST_F(Hands, AQuickMoveIsToldAsSlowlyAsAHandCouldMakeIt) {
    Do("lift rabbit");
    Do("put rabbit 1");
    StepFor(0.15);
    EXPECT_EQ(notes->notifications.size(), 1u);
    StepFor(0.15);
    EXPECT_EQ(notes->notifications.size(), 2u);
}

TEST_F(Hands, AThrowGoesAsARealOne) {
    std::set<std::uint32_t> rolls;
    for (int round = 0; round < 20; ++round) {
        notes->notifications.clear();
        simulator.With([&](simulator::Table& table) { table.Throw(round % 6 + 1, 0); });
        struct {
            bool rolling = false, released = false, stable = false, resolved = false;
            double last = 0;
            std::uint32_t roll = 0;
        } dice[2];
        std::size_t read = 0;
        ASSERT_TRUE(StepUntil(5, [&] {
            double now = engine::Clock::RealTime();
            for (; read < notes->notifications.size(); ++read) {
                const DiceStatus& status = notes->notifications[read].dice_report();
                auto& die = dice[status.id() == 21 ? 0 : 1];
                if (!die.rolling) {
                    EXPECT_EQ(status.status(), DiceStatus::PRE_CAST);
                    EXPECT_TRUE(status.roll_id() != 0);
                    die.roll = status.roll_id(), die.last = now;
                }
                EXPECT_EQ(status.roll_id(), die.roll);
                EXPECT_LT(now - die.last, 0.5);
                die.rolling = true, die.last = now;
                EXPECT_TRUE(!die.stable || status.status() == DiceStatus::RESOLVED);
                die.stable |= status.status() == DiceStatus::STABILIZED;
                die.released |= status.status() == DiceStatus::RELEASE_CONFIRMED;
                EXPECT_GT(status.battery_level(), 10u);
                if (status.status() != DiceStatus::RESOLVED) {
                    EXPECT_LT(status.face_confidence(), 700);
                    continue;
                }
                EXPECT_TRUE(dice[0].rolling && dice[1].rolling && die.released);
                EXPECT_GE(status.face_confidence(), 700);
                EXPECT_LE(status.face(), 5u);
                if (status.id() == 21) EXPECT_EQ(status.face(), static_cast<unsigned>(round % 6));
                die.resolved = true;
            }
            return dice[0].resolved && dice[1].resolved;
        }));
        EXPECT_TRUE(rolls.insert(dice[0].roll).second);
        StepFor(1);
        EXPECT_EQ(notes->notifications.size(), read) << "dice at rest are still";
    }
}

TEST_F(Hands, ASilentDieStopsInTheMiddle) {
    simulator.Play("throw\n1.2 silence die2");
    StepFor(5);
    bool resolved[2] = {};
    for (auto& n : notes->notifications)
        if (n.dice_report().status() == DiceStatus::RESOLVED) resolved[n.dice_report().id() == 34] = true;
    EXPECT_TRUE(resolved[0]);
    EXPECT_FALSE(resolved[1]);
}

TEST_F(Hands, TheSameSeedGivesTheSameGame) {
    auto play = [&] {
        auto clock = std::make_shared<engine::SteppedTime>();
        simulator::Simulator table(clock, 7);
        auto notes = std::make_shared<BoardNotes>();
        auto adapter = engine::BleAdapter::newInstance(std::make_shared<AdapterNotes>());
        adapter->startScan();
        auto link = adapter->connect(BoardAddress, notes);
        table.Play("1 throw\n4 move frog 3\n5 throw\n8 throw");
        for (int frame = 0; frame < 700; ++frame) {
            clock->Advance(1.0 / 60);
            table.Step();
        }
        std::string all;
        for (auto& n : notes->notifications) all += ToText(n) + '\n';
        return all;
    };
    std::string first = play();
    EXPECT_GT(first.size(), 1000u);
    EXPECT_EQ(first, play());
}

TEST_F(Hands, BadCommandsAreExplained) {
    struct {
        const char* command;
        const char* complaint;
    } cases[] = {
        {"", ""},
        {"# a remark", ""},
        {"dance", "nobody knows \"dance\" here"},
        {"move frog", "something is missing at the end"},
        {"move frog 36", "\"36\" should be a number from 0 to 35"},
        {"move cow 3", "\"cow\" is no piece"},
        {"throw 3 5 6", "\"6\" is too much"},
        {"cut lnk", "\"lnk\" is too much"},
        {"refuse LED_CTRL NONSENSE", "nobody knows the status \"NONSENSE\""},
    };
    for (auto& c : cases) EXPECT_EQ(simulator.Do(c.command), c.complaint) << c.command;
    EXPECT_EQ(simulator.Play("1 dance\n2 button 1"), "1 dance: nobody knows \"dance\" here\n");
    EXPECT_TRUE(simulator.View().connected) << "what is refused doesn't happen";
    StepFor(3);
    EXPECT_EQ(simulator.View().dice[0].place, simulator::Place::Away);
}

}  // namespace
