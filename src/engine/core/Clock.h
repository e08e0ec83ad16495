// The one source of time. Game time is scaled and can stand still; unscaled time runs with the frames; real
// time is read at the call. Tests replace the source and step it.
#pragma once
#include <atomic>
#include <cstdint>
#include <memory>

#include "engine/core/Date.h"

namespace engine {

class TimeSource {
public:
    virtual ~TimeSource() = default;
    virtual std::int64_t Nanoseconds() = 0;  // monotonic
    virtual std::int64_t UtcTicks() = 0;     // 100 ns since 1970-01-01 UTC
    virtual int LocalOffsetMinutes() = 0;    // local time minus UTC
};

// Stands still until it is told to go on.
class SteppedTime : public TimeSource {
public:
    explicit SteppedTime(std::int64_t utcSeconds = 1767225600) : utcTicks_(utcSeconds * 10'000'000) {}
    void Advance(double seconds);
    std::int64_t Nanoseconds() override { return nanoseconds_; }
    std::int64_t UtcTicks() override { return utcTicks_ + nanoseconds_ / 100; }
    int LocalOffsetMinutes() override { return 480; }

private:
    std::atomic<std::int64_t> nanoseconds_ = 0;  // other threads read the time, too
    std::int64_t utcTicks_;
};

class Clock {
public:
    // Without a source, the machine's own time.
    static void Use(std::shared_ptr<TimeSource> source);

    // Called once at the start of a frame.
    static void BeginFrame();

    static std::uint64_t Frame();
    static double Time();  // game seconds since the start
    static float Delta();  // game seconds of this frame
    static double UnscaledTime();
    static float UnscaledDelta();
    static float Scale();
    static void SetScale(float scale);

    static double RealTime();  // seconds since the start, at the call
    static constexpr std::int64_t TicksPerSecond = 1'000'000'000;
    static std::int64_t Ticks();

    static std::int64_t UtcTicks();  // 100 ns since 1970
    static std::int64_t UnixSeconds();
    static int LocalOffsetMinutes();
    static Date UtcNow();
    static Date LocalNow();
};

}  // namespace engine
