// A bar for a job of which nobody knows how long it takes: it creeps towards nine tenths, fills up smoothly
// when the job is done, and never goes back.
#pragma once
#include <algorithm>
#include <cmath>

namespace Zantor {

class LoadingProgress {
public:
    float Value() const { return value_; }

    void Advance(float seconds, bool isDone) {
        const float step = std::clamp(seconds, 0.0f, 0.05f);  // a long frame doesn't make it jump
        elapsed_ += step;
        const float target = isDone ? 1 : Pending(elapsed_);
        if (step == 0) return;
        const float goal = target >= value_ ? std::min(target, 1.0f) : value_;
        const float next = Smooth(goal, step);
        if (goal >= 1 && next >= 0.999f) {
            value_ = 1;
            velocity_ = 0;
        } else {
            value_ = std::clamp(next, value_, goal);
        }
    }

    static float Pending(float seconds) { return (1 - std::exp(-std::max(seconds, 0.0f) / 3)) * 0.9f; }

private:
    // Critically damped, in 0.4 s, at most 0.4 in a second.
    float Smooth(float goal, float step) {
        constexpr float Time = 0.4f, MaxSpeed = 0.4f, Pull = 2 / Time;
        const float x = Pull * step, damping = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
        const float distance = std::clamp(value_ - goal, -MaxSpeed * Time, MaxSpeed * Time);
        const float change = (velocity_ + Pull * distance) * step;
        velocity_ = (velocity_ - Pull * change) * damping;
        const float next = value_ - distance + (distance + change) * damping;
        if ((goal > value_) != (next > goal)) return next;
        velocity_ = 0;
        return goal;
    }

    float value_ = 0, velocity_ = 0, elapsed_ = 0;
};

}  // namespace Zantor
