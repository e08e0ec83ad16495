// Values at certain times, and the ways between them: what skeletons and animators are written with.
#pragma once
#include <span>

#include "engine/animation/Ease.h"
#include "engine/core/Vectors.h"

namespace engine {

struct Key {
    float time = 0;
    Vector4 value{0};
    Ease::Kind ease = Ease::InOutSine;  // how it is reached from the key before
};

// Keys are in the order of their times, and there is at least one. Before the first and after the last the
// value stays.
Vector4 ValueAt(std::span<const Key> keys, float time);
// The value of the last key that was reached.
Vector4 StepAt(std::span<const Key> keys, float time);

}  // namespace engine
