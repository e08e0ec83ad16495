// Turns and blends as all dice use them. Degrees; a turn about several axes goes z first, then x, then y.
#pragma once
#include <algorithm>
#include <cmath>
#include <glm/gtc/quaternion.hpp>

#include "engine/core/Vectors.h"

namespace Zantor::Dice {

using engine::Quaternion;
using engine::Vector3;

inline constexpr Vector3 Right{1, 0, 0}, Up{0, 1, 0}, Forward{0, 0, 1};
inline const Quaternion NoTurn{1, 0, 0, 0};

inline Quaternion Turn(float degrees, Vector3 axis) {
    return glm::angleAxis(glm::radians(degrees), axis);
}
inline Quaternion Turns(Vector3 degrees) {
    return Turn(degrees.y, Up) * Turn(degrees.x, Right) * Turn(degrees.z, Forward);
}

// None for a vector that is too short to have a direction.
inline Vector3 DirectionOf(Vector3 vector) {
    const float length = glm::length(vector);
    return length < 0.00001f ? Vector3(0) : vector / length;
}

// Looks along forward, with up as far up as it can be.
inline Quaternion LookAlong(Vector3 forward, Vector3 up) {
    const Vector3 z = DirectionOf(forward), x = DirectionOf(glm::cross(up, z));
    return glm::quat_cast(glm::mat3(x, glm::cross(z, x), z));
}

inline float Clamp01(float value) {
    return std::clamp(value, 0.0f, 1.0f);
}
inline float Smooth(float value) {
    const float c = Clamp01(value);
    return c * c * (3 - 2 * c);
}
inline Vector3 Lerp(Vector3 from, Vector3 to, float part) {
    return from + (to - from) * Clamp01(part);
}
inline Quaternion Slerp(Quaternion from, Quaternion to, float part) {
    return glm::normalize(glm::slerp(from, to, Clamp01(part)));
}

// Between two directions, along the shorter way round.
inline Vector3 SlerpDirection(Vector3 from, Vector3 to, float part) {
    const float angle = std::acos(std::clamp(glm::dot(from, to), -1.0f, 1.0f));
    if (std::sin(angle) < 0.001f) return Lerp(from, to, part);
    const float rest = std::sin((1 - Clamp01(part)) * angle), way = std::sin(Clamp01(part) * angle);
    return (from * rest + to * way) / std::sin(angle);
}

}  // namespace Zantor::Dice
