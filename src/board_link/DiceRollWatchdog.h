// Watches one throw of two dice and says when it has to be given up: a die fell silent, or the result is
// overdue. It ends only when it is reset, which happens once the result was taken.
//
// Times are seconds of a clock that runs evenly. While it is paused its own time stands still.
#pragma once
#include <array>
#include <optional>
#include <string>

namespace Zantor {

class DiceRollWatchdog {
public:
    static constexpr double SilenceSeconds = 3;         // of a die that has not stopped
    static constexpr double ReleasedResultSeconds = 8;  // after the dice left the hand
    static constexpr double TotalResultSeconds = 30;

    void Begin(double now);
    void Reset() { active = false; }
    void SetPaused(double now, bool paused);

    void Observe(int die, double now);  // it reported something
    void Complete(int die);             // it stopped on a face
    void Release(double now);           // the dice left the hand; only the first time counts

    // Why the throw has to be given up, or none while there is hope.
    std::optional<std::string> TryTimeout(double now) const;

private:
    static bool IsDie(int index) { return index == 0 || index == 1; }
    double Clock(double now) const { return pausedAt.value_or(now) - pausedTotal; }

    std::array<double, 2> lastReport{};
    std::array<bool, 2> completed{};
    double started = 0;
    std::optional<double> released, pausedAt;
    double pausedTotal = 0;
    bool active = false;
};

}  // namespace Zantor
