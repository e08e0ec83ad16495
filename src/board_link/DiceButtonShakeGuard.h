// Remembers when the board's buttons went up and down. A press shakes the board, and a piece near the button
// may report a short lift: the guard says whether a lift was that near to a press.
#pragma once
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

namespace Zantor {

class DiceButtonShakeGuard {
public:
    // Seconds: how long before and after a press a lift is suspect, and how long a shake lasts at most.
    double GuardBeforeSec = 0.15, GuardAfterSec = 0.4, MaxShakeRollSec = 1.5;

    void ObserveButton(double now) {
        const double keep = std::max(GuardBeforeSec, GuardAfterSec) + MaxShakeRollSec + 5;
        std::erase_if(buttonChanges, [&](double change) { return now - change > keep; });
        buttonChanges.push_back(now);
    }

    // From the nearest change of the buttons to the event; negative when the button came later. The first
    // only knows those that make the event suspect.
    std::optional<double> GuardDelta(double event) const {
        return Nearest(event, -GuardBeforeSec, GuardAfterSec);
    }
    std::optional<double> NearestDelta(double event) const { return Nearest(event, -1e300, 1e300); }

    // --- Nothing in the game calls these: whether a throw that began near a press may only be its shake.
    std::optional<double> SuspectUntil(double rollStart, std::optional<double>& delta) const {
        delta = GuardDelta(rollStart);
        return delta ? std::optional(rollStart + MaxShakeRollSec) : std::nullopt;
    }
    static bool IsShake(std::optional<double> suspectUntil, double now) {
        return suspectUntil && now <= *suspectUntil;
    }
    void Clear() { buttonChanges.clear(); }

private:
    std::optional<double> Nearest(double event, double least, double most) const {
        std::optional<double> nearest;
        for (double change : buttonChanges) {
            const double delta = event - change;
            if (delta < least || delta > most) continue;
            if (!nearest || std::abs(delta) < std::abs(*nearest)) nearest = delta;
        }
        return nearest;
    }

    std::vector<double> buttonChanges;  // in seconds, as they came
};

}  // namespace Zantor
