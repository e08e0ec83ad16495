// Vectors, rotations, matrices and colours, as everything above the engine names them.
#pragma once
#include <cstdint>
#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>

namespace engine {

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4 = glm::mat4;

// A colour with straight alpha, each channel 0 to 1.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

// An axis-parallel rectangle; y is up, (x, y) its lower left corner.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    float Right() const { return x + width; }
    float Top() const { return y + height; }
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    Vector2 Size() const { return {width, height}; }
    bool Contains(Vector2 point) const {
        return point.x >= x && point.x < Right() && point.y >= y && point.y < Top();
    }
};

}  // namespace engine
