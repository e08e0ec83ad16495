/*
 * Keeps the latest lines in a bounded queue, each with a running number and two times, and splits
 * them into numbered parts on request. Building the parts changes nothing, so it can be repeated.
 */
#include "devices/DiceDiagnosticHistory.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/core/Format.h"

namespace Zantor {

void DiceDiagnosticHistory::Record(const std::string& message) {
    // The oldest line goes before the new one is added, so the queue stays within Capacity.
    if (_entries.size() >= Capacity) _entries.pop_front();
    const double milliseconds =
        static_cast<double>(engine::Clock::Ticks()) * 1000 / engine::Clock::TicksPerSecond;
    _entries.push_back(engine::Format("#{0} utc={1:O} monoMs={2:F1} {3}", ++_sequence,
                                      engine::Clock::UtcNow(), milliseconds, message));
}

std::vector<std::string> DiceDiagnosticHistory::BuildChunks(const std::string& context) const {
    constexpr std::size_t linesOfPart = 12;
    const std::size_t count = _entries.size();
    // Rounded up: 25 lines give 36 / 12 = 3 parts, and 0 lines are raised to 1.
    const std::size_t parts = std::max<std::size_t>(1, (count + linesOfPart - 1) / linesOfPart);
    std::vector<std::string> chunks;
    for (std::size_t part = 0; part < parts; ++part) {
        // After 100 recorded lines, 96 are retained and 4 are reported as dropped.
        std::string text = engine::Format(
            "[Dice][Diagnostics] {0} part={1}/{2} retained={3} total={4} olderDropped={5}\n", context,
            part + 1, parts, count, _sequence, _sequence - static_cast<long long>(count));
        const std::size_t first = part * linesOfPart;
        for (std::size_t i = first; i < std::min(first + linesOfPart, count); ++i)
            text += (i > first ? "\n" : "") + _entries[i];
        chunks.push_back(std::move(text));
    }
    return chunks;
}

}  // namespace Zantor
