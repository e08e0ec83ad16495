// Which lifts and put-downs are a player's move, and which only a shake. Times are milliseconds.
#include "board_link/DiceButtonShakeGuard.h"
#include "board_link/PieceMotionSyncFilter.h"

namespace Zantor {
namespace {

using Filter = PieceMotionSyncFilter;
using enum Filter::MoveDecision;

// Only ids. The filter learns which piece is the player's from the edges that are handed to
// EvaluateMove.
constexpr unsigned Own = 1, Peer = 2, Third = 3;

struct Motion {
    double ms;
    unsigned piece;
    int status;
    int least = 0, most = 0;  // how strongly it was moved
};

// Three pieces stand on the board; then this happens.
struct Scene {
    // Lifts up to 150 ms apart count as made together.
    Filter filter{150};
    // Empty until the filter has returned such an edge. A missing put-down means that the piece is
    // still in the hand.
    Filter::EdgePtr pickup, putdown;  // of the player's own piece

    // The filter gives no edge for the first report of a piece, so all three have to be seen
    // standing before the first motion.
    explicit Scene(std::vector<Motion> motions) {
        for (unsigned piece : {Own, Peer, Third}) filter.ObserveMotion(piece, 0, 0, true);
        for (auto& motion : motions) Observe(motion);
    }
    // Feeds the motion to the filter and keeps the newest edge of the player's piece, by status as
    // lift or put-down. Edges of other pieces are not kept here, but the filter has seen them.
    void Observe(const Motion& motion) {
        const auto edge =
            filter.ObserveMotion(motion.piece, motion.status, motion.ms, true, motion.least, motion.most);
        if (motion.piece == Own && edge) (motion.status == 1 ? pickup : putdown) = edge;
    }
    Filter::MoveDecision At(double now) { return filter.EvaluateMove(pickup, putdown, now, evidence); }
    // Filled by At, so Reason has to be read after it.
    Filter::MoveEvidence evidence;
};

// A move made together with another piece is recovered only if it clearly stands out. 900 beside
// 300 does, but 899 is less than three times as strong; 799 is too weak even beside 100; and a
// neighbour moved with 351 spoils even 2000.
TEST(PieceFilter, DecidesByTheWholeGestureOfBothPieces) {
    struct Case {
        const char* name;
        std::vector<Motion> motions;
        double now;
        Filter::MoveDecision decision;
        std::string reason;
    };
    // The player lifts at 1000 and puts down at 1400; the neighbour is jolted along with it.
    const auto jolted = [](int own, int peer, double peerDown, double peerUp = 1050) {
        // Keeps the motions in order of time. With 900, 300 and 1450 the own piece rises at 1000
        // and the neighbour at 1050, then they come down at 1400 and 1450; with 1200 the neighbour
        // comes down first. A lift carries only half the strength, so a filter that looked at
        // lifts alone would see 450 instead of 900.
        return std::vector<Motion>{
            {1000, Own, 1, 0, own / 2},
            {peerUp, Peer, 1, 0, peer / 2},
            {std::min(1400., peerDown), peerDown < 1400 ? Peer : Own, 0, 0, peerDown < 1400 ? peer : own},
            {std::max(1400., peerDown), peerDown < 1400 ? Own : Peer, 0, 0, peerDown < 1400 ? own : peer}};
    };
    // The pairs sit on both sides of a limit. Lifts at 1000 and 1150 are together, at 1150.1
    // apart. A neighbour still up is awaited until 300 ms after the player's put-down: pending at
    // 1700, rejected at 1701. One that came down at 1450 is watched for another 150 ms, so the
    // decision falls at 1601 and not at 1600. A neighbour up from 1050 to 1500 may be a jolt, to
    // 1501 it is not. Put-downs close together don't matter if the lifts were 200 ms apart.
    const std::vector<Case> cases = {
        {"alone", {{1000, Own, 1, 0, 900}, {1400, Own, 0, 0, 900}}, 1401, Ready, ""},
        {"lifted together", {{1000, Own, 1}, {1150, Peer, 1}}, 1150, Pending, "observe_sync_window"},
        {"lifted one after the other", {{1000, Own, 1}, {1150.1, Peer, 1}}, 1300, Ready, ""},
        {"still in the hand", {{1000, Own, 1}, {1050, Peer, 1}}, 1300, Pending, "await_current_putdown"},
        {"the neighbour stays up",
         {{1000, Own, 1}, {1050, Peer, 1}, {1400, Own, 0, 0, 900}},
         1700,
         Pending,
         "peer_completion_timeout"},
        {"and up",
         {{1000, Own, 1}, {1050, Peer, 1}, {1400, Own, 0, 0, 900}},
         1701,
         Rejected,
         "peer_completion_timeout"},
        {"the neighbour has just come down", jolted(900, 300, 1450), 1600, Pending, "observe_peer_putdown"},
        {"a clear move beside a jolt", jolted(900, 300, 1450), 1601, Recovered, "dominant_player_gesture"},
        {"too weak", jolted(799, 100, 1450), 1601, Rejected, "sync_motion_not_distinct"},
        {"not three times as strong", jolted(899, 300, 1450), 1601, Rejected, "sync_motion_not_distinct"},
        {"the neighbour moved strongly", jolted(2000, 351, 1450), 1601, Rejected, "sync_motion_not_distinct"},
        {"the neighbour was up for 450", jolted(900, 300, 1500), 1700, Recovered, "dominant_player_gesture"},
        {"and for 451", jolted(900, 300, 1501), 1700, Rejected, "sync_motion_not_distinct"},
        {"the neighbour came down first", jolted(900, 300, 1200), 1601, Recovered, "dominant_player_gesture"},
        {"nothing is known of its strength", jolted(900, 0, 1450), 1601, Rejected,
         "missing_or_invalid_magnitude"},
        {"three pieces",
         {{1000, Own, 1}, {1050, Peer, 1}, {1060, Third, 1}, {1400, Own, 0, 0, 900}},
         1601,
         Rejected,
         "multiple_sync_gestures"},
        {"put down together, lifted apart",
         {{1000, Peer, 1}, {1200, Own, 1}, {1500, Own, 0}, {1600, Peer, 0}},
         1800,
         Ready,
         ""},
        {"put down together, lifted together",
         {{1000, Peer, 1}, {1100, Own, 1}, {1500, Own, 0}, {1600, Peer, 0}},
         1601,
         Pending,
         "observe_sync_window"},
    };
    for (auto& c : cases) {
        // A new scene for each case, since the filter remembers gestures.
        Scene scene(c.motions);
        EXPECT_EQ(scene.At(c.now), c.decision) << c.name;
        EXPECT_EQ(scene.evidence.Reason, c.reason) << c.name;
    }
}

TEST(PieceFilter, TrustsNoGestureWhosePieceWasLostSightOf) {
    const std::vector<Motion> together = {{1000, Own, 1, 0, 900}, {1050, Peer, 1, 0, 300}};
    // Four ways to break off a gesture: everything is forgotten, the neighbour comes off the
    // charger, it is reported as lying there, or its status is neither 0 nor 1.
    const std::vector<std::function<void(Filter&)>> losses = {
        [](Filter& filter) { filter.Clear(); },
        [](Filter& filter) { filter.PieceRemovedFromCharger(Peer); },
        [](Filter& filter) { filter.ObserveMotion(Peer, 1, 1100, false); },  // it lies on the charger
        [](Filter& filter) { filter.ObserveMotion(Peer, 7, 1100, true); },
    };
    for (auto& lose : losses) {
        Scene scene(together);
        lose(scene.filter);
        // With an unbroken history the same two lifts would still be pending at 1300, waiting for
        // the put-down.
        EXPECT_EQ(scene.At(1300), Rejected);
        EXPECT_EQ(scene.evidence.Reason, "incomplete_gesture_history");
    }
}

// A put-down whose lift was not seen conflicts with every other put-down.
TEST(PieceFilter, GivesNoEdgeForTheFirstReport) {
    Scene scene({{1000, Own, 1, 0, 900}});
    // Not one of the three pieces that the scene has put on the board, so nothing is known of it.
    const unsigned unseen = 9;
    // It may have been up for long, so the report sets its state but is no lift.
    EXPECT_FALSE(scene.filter.ObserveMotion(unseen, 1, 1010, true));
    EXPECT_TRUE(scene.filter.ObserveMotion(unseen, 0, 1350, true));
    scene.Observe({1400, Own, 0, 0, 900});
    // The own put-down at 1400 is only 50 ms after the other one. With no lift known for that
    // piece, the two gestures can't be compared, and the move is refused.
    EXPECT_EQ(scene.At(1700), Rejected);
    scene.filter.PieceRemovedFromCharger(unseen);
    EXPECT_TRUE(scene.filter.ObserveMotion(unseen, 1, 2100, true)) << "off the charger it counts as standing";
}

TEST(PieceFilter, KnowsLiftsNearAButton) {
    DiceButtonShakeGuard guard;
    // This guard counts in seconds, unlike the filter above.
    guard.GuardAfterSec = 0.35;
    guard.ObserveButton(10);
    guard.ObserveButton(10.3);
    // 99 stands for no guarded button near the event.
    const auto delta = [&](double event) { return guard.GuardDelta(event).value_or(99); };
    // The nearer button decides: 10.2 is 0.1 before the second and 0.2 after the first, and a lift
    // before its button gives a negative number.
    EXPECT_NEAR(delta(10.2), -0.1, 1e-9);
    EXPECT_NEAR(delta(10.5), 0.2, 1e-9);
    // 0.2 before the first button is already too early to be guarded, though 0.2 after a button is
    // not too late. NearestDelta below still tells the distance, as it knows no such limit.
    EXPECT_EQ(delta(9.8), 99);
    EXPECT_NEAR(guard.NearestDelta(9.8).value(), -0.2, 1e-9);
}

}  // namespace
}  // namespace Zantor
