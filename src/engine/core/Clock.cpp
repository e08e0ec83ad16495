#include "engine/core/Clock.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <ctime>

namespace engine {
namespace {

class MachineTime : public TimeSource {
public:
    std::int64_t Nanoseconds() override {
        return std::chrono::duration_cast<std::chrono::nanoseconds>(
                   std::chrono::steady_clock::now().time_since_epoch())
            .count();
    }
    std::int64_t UtcTicks() override {
        return std::chrono::duration_cast<std::chrono::nanoseconds>(
                   std::chrono::system_clock::now().time_since_epoch())
                   .count() /
               100;
    }
    int LocalOffsetMinutes() override {
        std::time_t now = std::time(nullptr);
        std::tm local{};
        localtime_r(&now, &local);
        return static_cast<int>(local.tm_gmtoff / 60);
    }
};

// A frame never counts for more than this, so that a pause of the process is no leap of the game.
constexpr double LongestFrame = 1.0 / 3;

struct State {
    std::shared_ptr<TimeSource> source = std::make_shared<MachineTime>();
    bool stepped = false;
    std::int64_t start = source->Nanoseconds();
    std::int64_t lastFrame = start;
    std::uint64_t frame = 0;
    double time = 0, unscaledTime = 0;
    float delta = 0, unscaledDelta = 0, scale = 1;
};

State& The() {
    static State state;
    return state;
}

}  // namespace

void SteppedTime::Advance(double seconds) {
    nanoseconds_ += std::llround(seconds * 1e9);
}

void Clock::Use(std::shared_ptr<TimeSource> source) {
    State fresh;
    if (source) {
        fresh.source = std::move(source);
        fresh.stepped = true;
        fresh.start = fresh.lastFrame = fresh.source->Nanoseconds();
    }
    The() = std::move(fresh);
}

void Clock::BeginFrame() {
    auto& state = The();
    std::int64_t now = state.source->Nanoseconds();
    double passed = static_cast<double>(now - state.lastFrame) / 1e9;
    if (!state.stepped) passed = std::min(passed, LongestFrame);
    state.lastFrame = now;
    ++state.frame;
    state.unscaledDelta = static_cast<float>(passed);
    state.unscaledTime += passed;
    state.delta = static_cast<float>(passed * state.scale);
    state.time += passed * state.scale;
}

std::uint64_t Clock::Frame() {
    return The().frame;
}
double Clock::Time() {
    return The().time;
}
float Clock::Delta() {
    return The().delta;
}
double Clock::UnscaledTime() {
    return The().unscaledTime;
}
float Clock::UnscaledDelta() {
    return The().unscaledDelta;
}
float Clock::Scale() {
    return The().scale;
}
void Clock::SetScale(float scale) {
    The().scale = std::max(scale, 0.0f);
}
double Clock::RealTime() {
    return static_cast<double>(The().source->Nanoseconds() - The().start) / 1e9;
}
std::int64_t Clock::Ticks() {
    return The().source->Nanoseconds();
}
std::int64_t Clock::UtcTicks() {
    return The().source->UtcTicks();
}
std::int64_t Clock::UnixSeconds() {
    return The().source->UtcTicks() / 10'000'000;
}
int Clock::LocalOffsetMinutes() {
    return The().source->LocalOffsetMinutes();
}
Date Clock::UtcNow() {
    return {UtcTicks(), std::nullopt};
}
Date Clock::LocalNow() {
    return {UtcTicks(), LocalOffsetMinutes()};
}

}  // namespace engine
