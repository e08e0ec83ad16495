// Moscow has a winter of its own: fine snow far away, crystals that turn, soft flakes close by. Every eleven
// seconds a gust drives all of it to the right.
#include <numbers>

#include "ui/effects/EffectMath.h"
#include "ui/effects/PlotWeatherPainter.h"

namespace Zantor {

using engine::Color;
using engine::Vector2;
using glm::mix;
using Painter = PlotWeatherPainter;

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float MoscowGustPeriod = 11, MoscowGustStart = 5.5f, MoscowGustLength = 4;
constexpr Color MoscowSnow{0.9f, 0.95f, 1, 1}, MoscowGlint{1, 0.97f, 0.86f, 1};

static float GustPart(float time) {
    return std::clamp((Repeat(time, MoscowGustPeriod) - MoscowGustStart) / MoscowGustLength, 0.0f, 1.0f);
}

float Painter::MoscowGust(float time) {
    const float strength = std::sin(Pi * GustPart(time));
    return strength * strength;
}

// The integral of the gusts: nothing jumps when one begins or ends.
float Painter::MoscowGustDistance(float time) {
    const float cycle = std::floor(time / MoscowGustPeriod), part = GustPart(time);
    return MoscowGustLength * (0.5f * cycle + 0.5f * part - std::sin(2 * Pi * part) / (4 * Pi));
}

float Painter::MoscowEdge(float part) {
    return std::clamp(14 * part, 0.0f, 1.0f) * std::clamp(14 * (1 - part), 0.0f, 1.0f);
}

static Vector2 Direction(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

// Falls from above the area to below it, over and over.
static float Falling(int seed, float way) {
    return Repeat(SeededNumber(seed) - way, 1.15f) - 0.075f;
}
static float Drifting(int seed, float way) {
    return Repeat(SeededNumber(seed) + way, 1.2f) - 0.1f;
}

void Painter::DrawMoscowSnow() {
    const float gust = MoscowGust(time), gustDistance = MoscowGustDistance(time);
    DrawMoscowAir(gust, gustDistance);
    DrawMoscowGroundGlints();
    DrawMoscowFarSnow(gustDistance);
    DrawMoscowCrystals(gust, gustDistance);
    DrawMoscowSpindrift(gust, gustDistance);
    DrawMoscowBokeh(gust, gustDistance);
}

void Painter::DrawMoscowAir(float gust, float gustDistance) {
    for (int i = 0; i < 5; ++i) {
        const float x = Repeat(SeededNumber(11001 + i) + 0.004f * time);
        const float thick = 0.75f + 0.25f * std::sin(0.35f * time + 1.7f * static_cast<float>(i));
        Disc(At(x, 0.86f + 0.08f * SeededNumber(11011 + i)), Vector2(420, 110) * unit,
             {0.86f, 0.92f, 1, 0.055f * fade * MoscowEdge(x) * thick});
    }
    if (gust <= 0.01f) return;
    for (int i = 0; i < 3; ++i) {
        const auto number = static_cast<float>(i);
        const float x = Repeat(0.2f * gustDistance + SeededNumber(11101 + i), 1.3f) - 0.15f;
        Disc(At(x, 0.38f + 0.14f * number), Vector2(560, 120 + 20 * number) * unit,
             {0.92f, 0.96f, 1, 0.1f * fade * gust * MoscowEdge(x)});
    }
}

void Painter::DrawMoscowGroundGlints() {
    for (int i = 0; i < 28; ++i) {
        const float phase = mix(1.1f, 1.7f, SeededNumber(11201 + i)) * time + 3.1f * static_cast<float>(i);
        const float glint = std::pow(std::max(std::sin(phase), 0.0f), 30.0f);
        if (glint < 0.03f) continue;
        const Vector2 place =
            At(mix(0.04f, 0.96f, SeededNumber(11211 + i)), mix(0.04f, 0.26f, SeededNumber(11221 + i)));
        const Color color = MoscowGlint.WithAlpha(0.85f * glint * fade);
        Cross(place, Vector2(1, 0.7f) * (mix(6.0f, 12.0f, SeededNumber(11231 + i)) * unit), 1.2f * unit,
              color);
        SunnyDisc(place, Vector2(3 * unit), color);
    }
}

void Painter::DrawMoscowFarSnow(float gustDistance) {
    for (int i = 0; i < 150; ++i) {
        const float size = SeededNumber(11301 + i);
        const float x = Drifting(11311 + i, 0.05f * gustDistance + 0.004f * time) +
                        0.006f * std::sin(0.6f * time + 1.3f * static_cast<float>(i));
        const float y = Falling(11321 + i, mix(0.03f, 0.05f, size) * time);
        const float alpha = mix(0.22f, 0.45f, size) * MoscowEdge(x) * MoscowEdge(y) * fade;
        if (alpha > 0.002f)
            SunnyDisc(At(x, y), Vector2(mix(1.6f, 3.0f, size) * unit), MoscowSnow.WithAlpha(alpha));
    }
}

void Painter::DrawMoscowCrystals(float gust, float gustDistance) {
    for (int i = 0; i < 64; ++i) {
        const auto number = static_cast<float>(i);
        const float size = SeededNumber(11401 + i), radius = mix(5.0f, 9.5f, size) * unit;
        const float x = Drifting(11411 + i, 0.09f * gustDistance + 0.008f * time) +
                        0.012f * std::sin((0.7f + 0.4f * size) * time + 2.1f * number);
        const float y = Falling(11421 + i, mix(0.055f, 0.085f, size) * time);
        const float alpha = mix(0.55f, 0.85f, size) * MoscowEdge(x) * MoscowEdge(y) * fade;
        if (alpha <= 0.002f) continue;
        const Vector2 place = At(x, y);
        const float spin = (i % 2 ? -1.0f : 1.0f) * mix(0.4f, 1.1f, SeededNumber(11431 + i));
        const float turn = number + (1 + gust) * spin * time;
        const Color color = MoscowSnow.WithAlpha(alpha);
        SunnyDisc(place, Vector2(1.7f * radius), color.WithAlpha(0.16f * alpha));
        for (int arm = 0; arm < 6; ++arm) {
            const float angle = turn + static_cast<float>(arm) * Pi / 3;
            Line(place, place + Direction(angle) * radius, 1.3f * unit, color);
            if (i % 4 != 0) continue;
            const Vector2 fork = place + Direction(angle) * (0.58f * radius);
            for (const float side : {-Pi / 3, Pi / 3})
                Line(fork, fork + Direction(angle + side) * (0.32f * radius), unit,
                     color.WithAlpha(0.8f * alpha));
        }
        SunnyDisc(place, Vector2(0.4f * radius), {1, 1, 1, 0.7f * alpha});
        const float sparkle = std::pow(std::max(std::sin(1.7f * time + 2.9f * number), 0.0f), 24.0f);
        if (sparkle <= 0.04f) continue;
        const Color light = MoscowGlint.WithAlpha(0.9f * sparkle * fade);
        Cross(place, Vector2(1, 0.8f) * (3.2f * radius), unit, light);
        SunnyDisc(place, Vector2(radius), light.WithAlpha(0.6f * light.a));
    }
}

// Snow that the wind blows off the ground.
void Painter::DrawMoscowSpindrift(float gust, float gustDistance) {
    for (int i = 0; i < 18; ++i) {
        const float x = Repeat(0.24f * gustDistance + 0.025f * time + SeededNumber(11501 + i), 1.4f) - 0.2f;
        const float alpha = (0.04f + 0.2f * gust) * std::clamp(6 * x, 0.0f, 1.0f) *
                            std::clamp(6 * (1 - x), 0.0f, 1.0f) * fade;
        if (alpha <= 0.002f) continue;
        const float sway = 0.01f * std::sin(0.9f * time + 1.9f * static_cast<float>(i));
        OrientedDisc(At(x, mix(0.03f, 0.2f, SeededNumber(11511 + i)) + sway), Direction(0.06f),
                     (1 + 0.5f * gust) * mix(160.0f, 320.0f, SeededNumber(11521 + i)) * unit,
                     mix(10.0f, 22.0f, SeededNumber(11531 + i)) * unit, {0.94f, 0.97f, 1, alpha});
    }
}

// Flakes too close to be sharp, drawn out along their way.
void Painter::DrawMoscowBokeh(float gust, float gustDistance) {
    for (int i = 0; i < 16; ++i) {
        const float size = SeededNumber(11601 + i), speed = mix(0.11f, 0.16f, size);
        const float x = Drifting(11611 + i, 0.16f * gustDistance + 0.015f * time) +
                        0.02f * std::sin(0.5f * time + 2.7f * static_cast<float>(i));
        const float y = Falling(11621 + i, speed * time);
        const float alpha = mix(0.16f, 0.28f, size) * MoscowEdge(x) * MoscowEdge(y) * fade;
        if (alpha <= 0.002f) continue;
        const float radius = mix(14.0f, 30.0f, size) * unit, along = (1 + 1.4f * gust) * radius;
        const Vector2 axis =
            glm::normalize(Vector2((0.015f + 0.16f * gust) * area.width / area.height, -speed));
        OrientedDisc(At(x, y), axis, along, radius, {0.93f, 0.96f, 1, alpha});
        OrientedDisc(At(x, y), axis, 0.45f * along, 0.45f * radius, {1, 1, 1, 0.9f * alpha});
    }
}

}  // namespace Zantor
