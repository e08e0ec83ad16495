// What the simulated devices are going to do, and when. Time moves only when it is told to, so the same calls
// give the same game.
#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <random>

namespace simulator {

class Schedule {
public:
    explicit Schedule(std::uint32_t seed) : random_(seed) {}

    double Now() const { return now_; }
    void After(double seconds, std::function<void()> action) {
        actions_.emplace(now_ + seconds, std::move(action));
    }

    // Does everything due until then, each at its own time and in the order it was asked for.
    void AdvanceTo(double time) {
        while (!actions_.empty() && actions_.begin()->first <= time) {
            auto next = actions_.extract(actions_.begin());
            if (next.key() > now_) now_ = next.key();
            next.mapped()();
        }
        if (time > now_) now_ = time;
    }

    // The time of the next action, or the one given when there is none before it.
    double NextBefore(double time) const {
        return actions_.empty() || actions_.begin()->first > time ? time : actions_.begin()->first;
    }

    // 0 up to, not including, the count.
    int Random(int count) { return static_cast<int>(random_() % static_cast<std::uint32_t>(count)); }

private:
    double now_ = 0;
    std::multimap<double, std::function<void()>> actions_;
    std::mt19937 random_;
};

}  // namespace simulator
