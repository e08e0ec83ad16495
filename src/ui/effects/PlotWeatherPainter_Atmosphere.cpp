// The weather of the alternate pictures.
#include <numbers>

#include "ui/effects/EffectMath.h"
#include "ui/effects/PlotWeatherPainter.h"

namespace Zantor {

using engine::Color;
using engine::Vector2;
using glm::mix;
using Painter = PlotWeatherPainter;

constexpr float Pi = std::numbers::pi_v<float>;

void Painter::DrawAtmosphere() {
    if (artwork.Has(Settings::Cloud)) DrawClouds();
    if (artwork.Has(Settings::Fog)) DrawFog();
    if (artwork.Has(Settings::Wind)) DrawWindStreaks();
    if (artwork.Has(Settings::Wind | Settings::Petals | Settings::Leaves | Settings::Dust)) DrawDrifting();
    DrawWaterSurface();
    if (artwork.Has(Settings::Storm)) DrawLightning();
}

// Each darkens the sky, and the ground below it.
void Painter::DrawClouds() {
    for (int seed = 820; seed < 830; ++seed) {
        const float x = Repeat(0.009f * time + SeededNumber(seed - 19), 1.5f) - 0.25f;
        Disc(At(x, 0.86f + 0.12f * SeededNumber(seed)), Vector2(420, 165) * unit,
             {0.08f, 0.12f, 0.2f, 0.24f * fade});
        Disc(At(x, 0.17f), Vector2(330, 95) * unit, {0.06f, 0.09f, 0.14f, 0.1f * fade});
    }
}

void Painter::DrawFog() {
    for (int seed = 940; seed < 949; ++seed) {
        const float x = Repeat(0.012f * time + SeededNumber(seed - 39), 1.6f) - 0.3f;
        Disc(At(x, 0.24f + 0.28f * SeededNumber(seed)),
             Vector2(510, 85 + 55 * SeededNumber(seed - 940)) * unit, {0.74f, 0.83f, 0.88f, 0.25f * fade});
    }
}

void Painter::DrawWindStreaks() {
    const bool strong = artwork.name == "bg_xianggang" || artwork.name == "bg_mangu";
    for (int i = 0; i < (strong ? 18 : 12); ++i) {
        const float x = Repeat(SeededNumber(i + 3200) + (0.09f + 0.04f * SeededNumber(i + 3100)) * time);
        const float length = (80 + 90 * SeededNumber(i + 3400)) * unit;
        const float alpha = EdgeFade(x) * fade * (strong ? 0.46f : 0.28f);
        const Vector2 head = ArtworkPoint({x, 0.35f + 0.5f * SeededNumber(i + 3300)});
        Ribbon(12, (strong ? 3.0f : 2.0f) * unit, 1, {0.88f, 0.96f, 1, alpha}, [&](float part) {
            const float wave = std::sin(0.6f * time + Pi * part + static_cast<float>(i));
            return head + Vector2(-length * part, 13 * unit * wave);
        });
    }
}

// Petals or leaves that turn over as they fall, or dust.
void Painter::DrawDrifting() {
    const bool petals = artwork.Has(Settings::Petals), flakes = petals || artwork.Has(Settings::Leaves);
    const bool large = artwork.name == "bg_bali";
    const Color color = petals   ? Color{1, 0.66f, 0.78f, 0.8f}
                        : flakes ? Color{1, 0.64f, 0.18f, 0.8f}
                                 : Color{1, 0.94f, 0.75f, 0.38f};
    const Vector2 speed = flakes ? Vector2(0.055f, 0.025f) : Vector2(0.025f, 0.003f);
    const float size = (large ? 11.0f : flakes ? 7.0f : 3.0f) * unit;
    for (int i = 0; i < (large ? 24 : flakes ? 46 : 30); ++i) {
        const auto number = static_cast<float>(i);
        const float x = Repeat(SeededNumber(i + 601) + speed.x * time);
        const float y = Repeat(SeededNumber(i + 661) - speed.y * time);
        const Vector2 place = At(x, y + 0.015f * std::sin(1.3f * time + number));
        const Color shown = color.WithAlpha(color.a * EdgeFade(x) * fade);
        if (!flakes) {
            Disc(place, {2 * size, size}, shown);
            continue;
        }
        SunnyPetal(place, size, 0.4f + 0.6f * std::abs(std::sin(2.7f * time + number)), 2 * time + number,
                   shown, petals);
    }
}

// Every eleven seconds one strikes, always somewhere else.
void Painter::DrawLightning() {
    constexpr float Period = 11, Start = 3, Length = 0.65f;
    const int cycle = static_cast<int>(time / Period);
    const float local = Repeat(time, Period) - Start;
    if (local <= 0 || local >= Length) return;
    const float flash = std::sin(Pi * local / Length) * fade;
    Vector2 from = At(0.2f + 0.4f * SeededNumber(cycle + 1401), 1);
    Disc(from, Vector2(550, 420) * unit, {0.65f, 0.78f, 1, 0.24f * flash});
    for (int k = 0; k < 6; ++k) {
        const Vector2 to =
            from + Vector2((SeededNumber(7 * cycle + 1501 + k) - 0.5f) * 70 * unit, -38 * unit);
        Line(from, to, 12 * unit, {0.55f, 0.72f, 1, 0.13f * flash});
        Line(from, to, 2 * unit, {0.83f, 0.9f, 1, 0.65f * flash});
        from = to;
    }
}

void Painter::DrawRain() {
    for (int i = 0; i < 290; ++i) {
        const float speed = SeededNumber(i + 71);
        const float fall = Repeat(SeededNumber(i + 22) + (0.5f + 0.45f * speed) * time);
        const Vector2 place = At(Repeat(SeededNumber(i + 99) - 0.08f * fall), 1 - fall);
        const float length = (26 + 42 * speed) * unit;
        Line(place, place + Vector2(0.25f * length, length), (1.4f + 1.4f * speed) * unit,
             {0.7f, 0.84f, 1, (0.32f + 0.4f * speed) * EdgeFade(fall) * fade});
    }
    // Where drops hit the ground, rings spread.
    constexpr int Rings = 34, Corners = 12;
    for (int i = 0; i < Rings; ++i) {
        const float age = Repeat(SeededNumber(i + 140) + 0.75f * time), radius = (2 + 17 * age) * unit;
        const Vector2 center = At(SeededNumber(i + 170), mix(0.04f, 0.2f, SeededNumber(i + 210)));
        const auto corner = [&](int k) {
            const float angle = 2 * Pi * static_cast<float>(k) / Corners;
            return center + Vector2(std::cos(angle), 0.26f * std::sin(angle)) * radius;
        };
        for (int k = 0; k < Corners; ++k)
            Line(corner(k), corner(k + 1), unit, {0.72f, 0.85f, 1, (1 - age) * fade * 0.48f});
    }
}

void Painter::DrawSnow() {
    for (int i = 0; i < 210; ++i) {
        const float size = SeededNumber(i + 31), radius = (2.8f + 7.2f * size) * unit;
        const float fall = Repeat(SeededNumber(i + 13) + time * (0.035f + 0.075f * size));
        const float x = Repeat(SeededNumber(i + 57) + 0.012f * time +
                               0.018f * std::sin(0.7f * time + static_cast<float>(i)));
        Disc(
            {mix(area.x + radius, area.Right() - radius, x), mix(area.Top() - radius, area.y + radius, fall)},
            radius, {0.91f, 0.96f, 1, fade * (0.55f + 0.45f * size) * EdgeFade(fall)});
    }
}

void Painter::DrawSun() {
    const Vector2 sun = ArtworkPoint(settings.sunUV);
    const float bright = fade * settings.sunlight, pulse = 0.9f + 0.1f * std::sin(0.9f * time);
    Disc(sun, 560 * unit, {1, 0.76f, 0.3f, 0.27f * bright * pulse});
    Disc(sun, 220 * unit, {1, 0.95f, 0.66f, 0.34f * bright});
    for (int k = 0; k < 4; ++k) {
        const auto number = static_cast<float>(k);
        const float angle = 3.25f + 0.24f * number + 0.018f * std::sin(0.16f * time + number);
        Beam(sun, sun + Vector2(std::cos(angle), std::sin(angle)) * (1200 * unit), 160 * unit,
             {1, 0.94f, 0.73f, bright * (0.12f + 0.015f * std::sin(0.4f * time + number))});
    }
    for (int i = 0; i < 38; ++i) {
        const float rise = Repeat(SeededNumber(401 + i) + 0.015f * time);
        Disc(At(Repeat(SeededNumber(301 + i) + 0.008f * time), rise), (3 + 4 * SeededNumber(501 + i)) * unit,
             {1, 0.92f, 0.6f,
              (0.25f + 0.2f * std::sin(1.4f * time + static_cast<float>(i))) * bright * EdgeFade(rise)});
    }
}

}  // namespace Zantor
