// Tells a player's move from a motion that several pieces share.
//
// The board reports each piece by itself. A change of a piece is an edge: a lift or a put-down; both together
// are its gesture. Edges of different pieces within the window of each other conflict, and whoever wants to
// act on a conflicting edge asks EvaluateMove: the move counts only if its gesture clearly dominates the one
// other piece's, which was merely jolted. What can't be known any more is refused, never guessed.
//
// Times are milliseconds on any one clock that runs evenly.
#pragma once
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Zantor {

class PieceMotionSyncFilter {
public:
    struct Gesture;

    struct Edge {
        std::uint32_t HardwareId = 0;
        int Status = 0;  // 1 lifted, 0 put down
        double Ms = 0;
        // The first edge of another piece that it conflicts with.
        bool Rejected = false;
        std::uint32_t PeerId = 0;
        double PeerDeltaMs = 0;
        std::optional<double> PickupMs;  // of the gesture; none when the lift was not seen
        // Put down together with another piece that was lifted at quite another time: no conflict.
        bool IndependentPutdown = false;
        std::uint32_t IndependentPeerId = 0;
        double IndependentPickupDeltaMs = 0;

        Gesture* Of = nullptr;                          // the gesture that this edge is a part of
        std::vector<std::weak_ptr<Gesture>> Conflicts;  // of the edges in conflict; empty for one without
    };
    // Whoever holds an edge holds its gesture, too.
    using EdgePtr = std::shared_ptr<Edge>;

    struct Gesture {
        Edge Pickup;
        std::optional<Edge> Putdown;
        int Generation = 0;
        bool Valid = true;  // the piece was not lost sight of
        bool HasMagnitude = false, HasPutdownMagnitude = false;
        int MinMagnitude = 0, MaxMagnitude = 0;

        std::int64_t Range() const { return std::int64_t{MaxMagnitude} - MinMagnitude; }
        void Record(std::optional<int> minimum, std::optional<int> maximum, bool isPutdown);
    };

    enum class MoveDecision { Ready, Pending, Rejected, Recovered };
    struct MoveEvidence {
        EdgePtr ConflictEdge;
        std::uint32_t PeerId = 0;
        double PeerDeltaMs = 0;
        std::int64_t CurrentRange = 0, PeerRange = 0;
        double PeerDurationMs = 0;
        std::string Reason;
    };

    explicit PieceMotionSyncFilter(double windowMs) : WindowMs(windowMs) {}

    double WindowMs;
    // What makes a gesture dominate: its own range, and how little and briefly the other piece moved.
    int MinMoveRange = 800;
    int MaxPeerRange = 350;
    double MinRangeRatio = 3;
    double MaxPeerDurationMs = 450;
    double PeerCompletionWaitMs = 300;  // how much later the other piece may be put down

    // One report. A piece that is not eligible, or has no such status, is forgotten: its next report only
    // says where it stands. Gives the edge, if there is one.
    EdgePtr ObserveMotion(std::uint32_t id, int status, double ms, bool eligible,
                          std::optional<int> minimum = {}, std::optional<int> maximum = {});

    MoveDecision EvaluateMove(const EdgePtr& pickup, const EdgePtr& putdown, double now,
                              MoveEvidence& evidence) const;
    // Old enough that no conflict can turn up any more.
    bool IsReady(const EdgePtr& edge, double now) const { return edge && now - edge->Ms > WindowMs; }

    void PieceRemovedFromCharger(std::uint32_t id);  // it counts as standing
    void Clear();

private:
    using GesturePtr = std::shared_ptr<Gesture>;
    static constexpr std::size_t KeptGestures = 64;  // far more than a move can be in conflict with

    void Forget(std::uint32_t id);
    void FindConflicts(const EdgePtr& edge);
    bool IsKnown(const Gesture& gesture) const { return gesture.Valid && gesture.Generation == generation; }

    std::map<std::uint32_t, int> statuses;
    std::map<std::uint32_t, GesturePtr> pickups;  // the open gesture of each lifted piece
    std::vector<EdgePtr> recent;                  // younger than the window, oldest first
    std::deque<GesturePtr> gestures;              // keeps the other side of a conflict alive
    int generation = 0;                           // raised by Clear: older gestures prove nothing
};

}  // namespace Zantor
