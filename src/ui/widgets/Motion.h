// Curves that several endless motions follow, and when a value is no longer worth writing.
#pragma once
#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/core/Vectors.h"

namespace Zantor {

// From 0 to 1 in so many seconds, back in as many, and so on.
inline float ThereAndBack(float elapsed, float seconds) {
    const float way = std::fmod(elapsed / seconds, 2.0f);
    return way <= 1 ? way : 2 - way;
}

inline bool NearlyEqual(float a, float b) {
    constexpr float Smallest = 8 * std::numeric_limits<float>::denorm_min();
    return std::abs(a - b) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), Smallest);
}
inline bool Same(engine::Vector2 a, engine::Vector2 b) {
    return glm::dot(a - b, a - b) < 9.9999994e-11f;
}

}  // namespace Zantor
