#include "board_link/DiceRollWatchdog.h"

#include "engine/core/Format.h"

namespace Zantor {

void DiceRollWatchdog::Begin(double now) {
    *this = {};
    started = now;
    lastReport = {now, now};
    active = true;
}

void DiceRollWatchdog::SetPaused(double now, bool paused) {
    if (!active || paused == pausedAt.has_value()) return;
    if (paused) {
        pausedAt = now;
    } else {
        pausedTotal += now - *pausedAt;
        pausedAt.reset();
    }
}

void DiceRollWatchdog::Observe(int die, double now) {
    if (active && IsDie(die)) lastReport[static_cast<std::size_t>(die)] = Clock(now);
}

void DiceRollWatchdog::Complete(int die) {
    if (IsDie(die)) completed[static_cast<std::size_t>(die)] = true;
}

void DiceRollWatchdog::Release(double now) {
    if (active && !released) released = Clock(now);
}

std::optional<std::string> DiceRollWatchdog::TryTimeout(double now) const {
    if (!active || pausedAt) return {};
    const double time = Clock(now);
    for (std::size_t die = 0; die < 2; ++die) {
        const double silence = time - lastReport[die];
        if (!completed[die] && silence >= SilenceSeconds)
            return engine::Format("骰子{0}无有效上报，等待={1:F1}秒", die, silence);
    }
    const double total = time - started;
    if (total < TotalResultSeconds && !(released && time - *released >= ReleasedResultSeconds)) return {};
    return engine::Format("持续上报但结果未到齐，本轮等待={0:F1}秒，脱手后等待=", total) +
           (released ? engine::Format("{0:F1}秒", time - *released) : "尚未脱手");
}

}  // namespace Zantor
