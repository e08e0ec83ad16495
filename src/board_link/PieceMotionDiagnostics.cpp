/*
 * Numbers and times each raw report, compares its status with the last one kept for that id, and
 * writes key=value lines to the log. Raw does the counting and remembering and hands back a Stamp;
 * LogRaw needs that Stamp to decide whether there is a line to write, and sends it through Event.
 */
#include "board_link/PieceMotionDiagnostics.h"

#include "engine/core/Clock.h"
#include "engine/core/Log.h"

namespace Zantor {

using engine::Clock;
using engine::Format;

PieceMotionDiagnostics::PieceMotionDiagnostics() : start_(Clock::Ticks()) {}

double PieceMotionDiagnostics::NowMs() const {
    return static_cast<double>(Clock::Ticks() - start_) * 1000 / Clock::TicksPerSecond;
}

std::string PieceMotionDiagnostics::F(double value) {
    return Format("{0:F3}", value);
}

PieceMotionDiagnostics::Stamp PieceMotionDiagnostics::Raw(const Protocol::PieceStatus& report) {
    Stamp stamp;
    // Unchanged reports use up a number too, so gaps between logged edges show how many were left
    // out.
    stamp.Sequence = ++sequence;
    stamp.Ms = NowMs();
    const auto [known, isFirst] = statuses.try_emplace(report.id(), 0);
    stamp.Known = !isFirst;
    stamp.Previous = std::exchange(known->second, report.status());
    // A new id starts with a stored 0, so a first report of status 0 would look unchanged without
    // isFirst.
    stamp.Changed = isFirst || stamp.Previous != report.status();
    return stamp;
}

void PieceMotionDiagnostics::LogRaw(const Protocol::PieceStatus& report, int index,
                                    const Stamp& stamp) const {
    if (!stamp.Changed) return;
    const std::string previous = stamp.Known ? std::to_string(stamp.Previous) : "unknown";
    Event("edge", stamp.Sequence, report.id(),
          Format("index={0}; previous={1}; status={2}; ", index, previous, report.status()) +
              Format("receivedMs={0}; battery={1}; durationRaw={2}; ", F(stamp.Ms), report.battery_level(),
                     report.duration()) +
              Format("vibrationRaw={0}; minMagnitudeRaw={1}; maxMagnitudeRaw={2}", report.cur_vibration(),
                     report.min_magnitude(), report.max_magnitude()));
}

void PieceMotionDiagnostics::Event(const std::string& kind, std::int64_t sequence, std::int64_t hardwareId,
                                   const std::string& detail) const {
    // monoMs is read while writing, receivedMs in Raw, so the two may differ.
    engine::LogInfo("[PieceMotion] time={0:O}; monoMs={1}; event={2}; seq={3}; hardwareId={4}; {5}",
                    Clock::LocalNow(), F(NowMs()), kind, sequence, hardwareId, detail);
}

}  // namespace Zantor
