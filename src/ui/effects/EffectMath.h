// What drawn effects compute with. Their particles take no random numbers but seeded ones: the same moment
// always gives the same picture, and nothing has to be kept for each particle.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>

#include "engine/core/Vectors.h"

namespace Zantor {

// From 0 to 1, the same for the same seed.
inline float SeededNumber(int seed) {
    const float wild = std::sin(static_cast<float>(seed) * 127.1f) * 43758.5453f;
    return std::clamp(wild - std::floor(wild), 0.0f, 1.0f);
}

// From 0 at 0 to 1 at 1, starting and stopping gently; held beyond.
inline float SmoothStep(float x) {
    x = std::clamp(x, 0.0f, 1.0f);
    return x * x * (3 - 2 * x);
}

// What is left of x when whole lengths are taken away: rises from 0 to the length, again and again.
inline float Repeat(float x, float length = 1) {
    return std::clamp(x - length * std::floor(x / length), 0.0f, length);
}

inline engine::Color Mix(const engine::Color& a, const engine::Color& b, float share) {
    return {a.r + (b.r - a.r) * share, a.g + (b.g - a.g) * share, a.b + (b.b - a.b) * share,
            a.a + (b.a - a.a) * share};
}

// Where the copies of a shape lie that together look like one soft shadow of it, for a softness of 1. They
// come in pairs on opposite sides, spread as a blur would spread them.
const std::array<engine::Vector2, 24>& ShadowCopies();
// How opaque each of them is, so that all together are as opaque as this.
float ShadowCopyAlpha(float opacity);

}  // namespace Zantor
