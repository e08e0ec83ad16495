/*
 * Finds the value among keys sorted by time, either blended towards the next key or held from the
 * last one.
 */
#include "engine/animation/Keys.h"

#include <algorithm>

namespace engine {

Vector4 ValueAt(std::span<const Key> keys, float time) {
    // The next key is strictly later than time, so the divisor below is above zero, and of keys
    // that share a time the last one counts.
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return next->value;
    const Key& last = *(next - 1);
    if (next == keys.end()) return last.value;
    return last.value +
           (next->value - last.value) * Ease::At(next->ease, (time - last.time) / (next->time - last.time));
}

Vector4 StepAt(std::span<const Key> keys, float time) {
    const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    return next == keys.begin() ? next->value : (next - 1)->value;
}

}  // namespace engine
