/*
 * Turns status reports into edges, links edges that conflict, and judges later whether a
 * conflicting move may count. ObserveMotion drops old edges, builds the new one inside its gesture
 * and has FindConflicts compare it with the recent ones. EvaluateMove changes nothing in the
 * filter: it reads the links and is asked again with a later time while it says Pending. Gestures
 * link to each other weakly, so a lost link shows up as missing history.
 */
#include "board_link/PieceMotionSyncFilter.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace Zantor {

void PieceMotionSyncFilter::Gesture::Record(std::optional<int> minimum, std::optional<int> maximum,
                                            bool isPutdown) {
    // Both values must be there, with 0 <= minimum <= maximum and maximum above 0; other readings
    // leave the range as it was.
    const bool valid = minimum && maximum && *minimum >= 0 && *maximum > 0 && *maximum >= *minimum;
    // Set even for a bad reading, since EvaluateMove insists on a valid one from the put-down
    // itself.
    if (isPutdown) HasPutdownMagnitude = valid;
    if (!valid) return;
    // The first valid reading replaces the initial zeros, or the minimum would stay 0. Readings
    // 200..700 and then 150..1100 give 150..1100, a Range of 950.
    MinMagnitude = HasMagnitude ? std::min(MinMagnitude, *minimum) : *minimum;
    MaxMagnitude = HasMagnitude ? std::max(MaxMagnitude, *maximum) : *maximum;
    HasMagnitude = true;
}

void PieceMotionSyncFilter::Forget(std::uint32_t id) {
    if (const auto open = pickups.find(id); open != pickups.end()) {
        // Others may still hold this gesture through an edge or a link; the mark makes
        // EvaluateMove refuse it.
        open->second->Valid = false;
        pickups.erase(open);
    }
    std::erase_if(recent, [&](const EdgePtr& edge) { return edge->HardwareId == id; });
}

PieceMotionSyncFilter::EdgePtr PieceMotionSyncFilter::ObserveMotion(std::uint32_t id, int status, double ms,
                                                                    bool eligible, std::optional<int> minimum,
                                                                    std::optional<int> maximum) {
    // An edge exactly WindowMs old stays, as it can still conflict; IsReady likewise asks for more
    // than WindowMs.
    std::erase_if(recent, [&](const EdgePtr& edge) { return ms - edge->Ms > WindowMs; });
    if (!eligible || (status != 0 && status != 1)) {
        statuses.erase(id);
        Forget(id);
        return nullptr;
    }
    const auto [known, isFirst] = statuses.try_emplace(id, status);
    const auto open = pickups.find(id);
    // With no earlier status there is no change to speak of. If the piece is already lifted here,
    // its later put-down has no gesture.
    if (isFirst) return nullptr;
    if (std::exchange(known->second, status) == status) {
        // Reports repeated while the piece is up widen the range of its gesture.
        if (status == 1 && open != pickups.end()) open->second->Record(minimum, maximum, false);
        return nullptr;
    }

    Edge edge;
    edge.HardwareId = id;
    edge.Status = status;
    edge.Ms = ms;
    EdgePtr result;
    if (status == 1) {
        const auto gesture = std::make_shared<Gesture>();
        edge.PickupMs = ms;
        edge.Of = gesture.get();
        gesture->Pickup = std::move(edge);
        gesture->Generation = generation;
        gesture->Record(minimum, maximum, false);
        pickups[id] = gesture;
        gestures.push_back(gesture);
        // Once the oldest gesture has no other holder, links to it expire, and EvaluateMove
        // refuses moves that depend on them.
        if (gestures.size() > KeptGestures) gestures.pop_front();
        // Points at the Pickup inside the gesture but shares ownership of the whole gesture.
        result = EdgePtr(gesture, &gesture->Pickup);
    } else if (open != pickups.end()) {
        // This copy keeps the gesture alive when its entry in pickups is erased on the next line.
        const GesturePtr gesture = open->second;
        pickups.erase(open);
        edge.PickupMs = gesture->Pickup.Ms;
        edge.Of = gesture.get();
        Edge& putdown = gesture->Putdown.emplace(std::move(edge));
        gesture->Record(minimum, maximum, true);
        result = EdgePtr(gesture, &putdown);
    } else {
        // The lift was not seen: Of and PickupMs stay empty, so a conflict with this edge can't be
        // cleared up later.
        result = std::make_shared<Edge>(std::move(edge));
    }
    FindConflicts(result);
    recent.push_back(result);
    return result;
}

void PieceMotionSyncFilter::FindConflicts(const EdgePtr& edge) {
    const auto reject = [](Edge& one, const EdgePtr& peer) {
        // Every conflict is linked, although only the first peer is kept for the report below. A
        // peer without a gesture leaves an empty link, which EvaluateMove takes as missing
        // history.
        one.Conflicts.push_back(peer->Of ? GesturePtr(peer, peer->Of) : nullptr);
        if (std::exchange(one.Rejected, true)) return;
        one.PeerId = peer->HardwareId;
        one.PeerDeltaMs = peer->Ms - one.Ms;
    };
    const auto markIndependent = [](Edge& one, const Edge& peer, auto pickupDelta) {
        one.IndependentPutdown = true;
        one.IndependentPeerId = peer.HardwareId;
        one.IndependentPickupDeltaMs = pickupDelta;
    };
    for (const EdgePtr& other : recent) {
        if (other->HardwareId == edge->HardwareId || other->Status != edge->Status ||
            std::abs(edge->Ms - other->Ms) > WindowMs)
            continue;
        const auto pickup = edge->PickupMs, otherPickup = other->PickupMs;
        // With a window of 100, pieces lifted at 0 and 900 and put down at 1500 and 1530 are
        // independent, as the lifts are 900 apart. If either lift is unknown, the put-downs
        // conflict.
        if (edge->Status == 0 && pickup && otherPickup && std::abs(*pickup - *otherPickup) > WindowMs) {
            const auto delta = *otherPickup - *pickup;
            markIndependent(*edge, *other, delta);
            markIndependent(*other, *edge, -delta);
        } else {
            reject(*edge, other);
            reject(*other, edge);
        }
    }
}

// The order of the questions decides which reason is told.
PieceMotionSyncFilter::MoveDecision PieceMotionSyncFilter::EvaluateMove(const EdgePtr& pickup,
                                                                        const EdgePtr& putdown, double now,
                                                                        MoveEvidence& evidence) const {
    using enum MoveDecision;
    evidence = {};
    const EdgePtr conflict = pickup && pickup->Rejected     ? pickup
                             : putdown && putdown->Rejected ? putdown
                                                            : nullptr;
    // Ready means only that no conflict has been recorded so far; IsReady tells whether one can
    // still turn up.
    if (!conflict) return Ready;
    evidence.ConflictEdge = conflict;
    evidence.PeerId = conflict->PeerId;
    evidence.PeerDeltaMs = conflict->PeerDeltaMs;
    // Reason is set ahead of each test, so whichever return is taken leaves the matching one in
    // the evidence.
    evidence.Reason = "observe_sync_window";
    // Until the window has passed, further pieces may join the conflict. This also rules out a
    // null pickup before it is dereferenced below.
    if (!IsReady(pickup, now) || (putdown && !IsReady(putdown, now))) return Pending;

    evidence.Reason = "incomplete_gesture_history";
    const Gesture* own = pickup->Of;
    if (!own || !IsKnown(*own) || (putdown && putdown->Of != own)) return Rejected;

    // Everything that is in conflict with this gesture, directly or through others.
    std::set<const Gesture*> linked{own};
    std::vector<const Gesture*> open{own};
    const Gesture* peer = nullptr;
    while (!open.empty()) {
        const Gesture* gesture = open.back();
        open.pop_back();
        for (const Edge* edge : {&gesture->Pickup, gesture->Putdown ? &*gesture->Putdown : nullptr}) {
            if (!edge) continue;
            for (const auto& link : edge->Conflicts) {
                const auto other = link.lock();
                // One link that is expired, forgotten or from before Clear leaves the group
                // incomplete, so the move is refused.
                if (!other || !IsKnown(*other)) return Rejected;
                if (linked.insert(other.get()).second) open.push_back(peer = other.get());
            }
        }
        // Links are followed through others: if A conflicts with B and B with C, A is refused even
        // when A and C are far apart.
        if (linked.size() > 2) {
            evidence.Reason = "multiple_sync_gestures";
            return Rejected;
        }
    }
    if (!peer || peer->Pickup.HardwareId == pickup->HardwareId) return Rejected;

    evidence.PeerId = peer->Pickup.HardwareId;
    // From here the evidence compares the two lifts, even if the conflict arose at the put-downs.
    evidence.PeerDeltaMs = peer->Pickup.Ms - pickup->Ms;
    evidence.Reason = "await_current_putdown";
    if (!putdown) return Pending;

    evidence.Reason = "peer_completion_timeout";
    // With a put-down at 2000 and a wait of 300, the peer has until 2300. It may also have come
    // down earlier.
    const double latest = putdown->Ms + PeerCompletionWaitMs;
    if (!peer->Putdown) return now <= latest ? Pending : Rejected;
    if (peer->Putdown->Ms > latest) return Rejected;

    evidence.Reason = "observe_peer_putdown";
    // The peer's put-down must outlast the window too, as it could still link a third gesture.
    if (now - peer->Putdown->Ms <= WindowMs) return Pending;

    evidence.CurrentRange = own->Range();
    evidence.PeerRange = peer->Range();
    evidence.PeerDurationMs = peer->Putdown->Ms - peer->Pickup.Ms;
    evidence.Reason = "missing_or_invalid_magnitude";
    if (!own->HasPutdownMagnitude || !peer->HasPutdownMagnitude) return Rejected;

    evidence.Reason = "sync_motion_not_distinct";
    const auto current = static_cast<double>(evidence.CurrentRange);
    // With the default limits, a range of 1000 beats a peer's 300 (3 * 300 = 900) but not 350
    // (1050). Multiplying instead of dividing lets a peer range of 0 pass.
    if (evidence.CurrentRange < MinMoveRange || evidence.PeerRange > MaxPeerRange ||
        MinRangeRatio * static_cast<double>(evidence.PeerRange) > current || evidence.PeerDurationMs < 0 ||
        evidence.PeerDurationMs > MaxPeerDurationMs)
        return Rejected;

    evidence.Reason = "dominant_player_gesture";
    return Recovered;
}

void PieceMotionSyncFilter::PieceRemovedFromCharger(std::uint32_t id) {
    Forget(id);
    // With 0 stored, the next report of status 1 is a lift at once instead of a mere starting
    // point.
    statuses[id] = 0;
}

void PieceMotionSyncFilter::Clear() {
    statuses.clear();
    pickups.clear();
    recent.clear();
    gestures.clear();
    // Callers may still hold edges from before; their gestures now fail IsKnown.
    ++generation;
}

}  // namespace Zantor
