// What moves in the sunny pictures besides their water.
#include <numbers>

#include "ui/effects/EffectMath.h"
#include "ui/effects/PlotWeatherPainter.h"
#include "ui/effects/UIPlotWaterMask.h"

namespace Zantor {

using engine::Color;
using engine::Vector2;
using glm::mix;
using Painter = PlotWeatherPainter;

constexpr float Pi = std::numbers::pi_v<float>;

void Painter::DrawSunny() {
    if (artwork.Has(Settings::Water)) DrawSunnyWater();
    if (settings.sunnyDryHeat) DrawSunnyHeatWarp();
    if (artwork.Has(Settings::Wind)) DrawSunnyGusts();
    if (artwork.Has(Settings::Sun | Settings::Dust)) DrawSunnyMotes();
    if (artwork.name == "bg_mosike" && !artwork.alternate)
        DrawMoscowSnow();
    else if (artwork.Has(Settings::Snow))
        DrawSunnySnow();
    if (settings.sunnyRiverMist) DrawSunnyRiverMist();
    if (artwork.Has(Settings::Petals | Settings::Leaves)) DrawSunnyFoliage();
    if (artwork.name == "bg_xinjiapo") DrawSunnyFountain();
    if (artwork.name == "bg_guangchang") DrawSunnyBubbles();
}

void Painter::DrawSunnyLight() {
    const Vector2 sun = ArtworkPoint(settings.sunUV);
    const Color& light = settings.sunnyLightColor;
    const float strength = mix(0.85f, 1.2f, settings.sunlight) * fade;
    const float bright = (0.88f + 0.12f * std::sin(0.75f * time)) * strength;
    Disc(sun, Vector2(560, 390) * unit, {light.r, 0.94f * light.g, 0.84f * light.b, 0.42f * bright});
    if (settings.sunnyVisibleSun) {
        Disc(sun, 195 * unit, {1, 0.83f, 0.39f, 0.53f * bright});
        Disc(sun, 65 * unit, {1, 0.98f, 0.78f, 0.65f * bright});
    }
    // Shafts fall away from the sun.
    const bool inside = settings.sunnyInterior;
    const Vector2 foot = inside                    ? Vector2(0.75f, 0.09f)
                         : settings.sunUV.x < 0.4f ? Vector2(0.75f, 0.04f)
                                                   : Vector2(0.2f, 0.04f);
    for (int k = 0; k < 4; ++k) {
        const auto number = static_cast<float>(k);
        const float x = foot.x + 0.15f * number + 0.085f * std::sin(0.38f * time + 2.1f * number);
        const float flicker = 0.86f + 0.14f * std::sin(0.9f * time + number);
        Beam(sun, ArtworkPoint({x, foot.y}), (70 + 25 * number) * unit,
             light.WithAlpha(flicker * bright * (inside ? 0.64f : 0.68f)));
    }
}

// Wavy streaks, each with its shadow.
void Painter::DrawSunnyGusts() {
    for (int i = 0; i < 4; ++i) {
        const auto number = static_cast<float>(i);
        const float x = Repeat(SeededNumber(8501 + i) + mix(0.1f, 0.135f, SeededNumber(i)) * time);
        const Vector2 center = At(mix(-0.15f, 1.15f, x), mix(0.42f, 0.9f, SeededNumber(8701 + i)));
        const float length = mix(130.0f, 250.0f, SeededNumber(8601 + i)) * unit;
        const float alpha = EdgeFade(x) * fade * 0.48f;
        const auto place = [&](float part) {
            return center +
                   Vector2(length * (part - 0.5f), 18 * unit * std::sin(0.65f * time + 4.5f * part + number));
        };
        Ribbon(20, 6 * unit, 0.65f, {0.38f, 0.49f, 0.5f, 0.27f * alpha},
               [&](float part) { return place(part) - Vector2(0, 2 * unit); });
        Ribbon(20, 3 * unit, 0.65f, {1, 0.99f, 0.87f, alpha}, place);
    }
}

void Painter::DrawSunnyMotes() {
    for (int i = 0; i < (settings.sunnyInterior ? 60 : 48); ++i) {
        const auto number = static_cast<float>(i);
        const float size = SeededNumber(7001 + i), radius = mix(1.2f, 2.8f, size) * unit;
        const float x = Repeat(SeededNumber(7101 + i) + mix(0.006f, 0.015f, size) * time);
        const float y = Repeat(SeededNumber(7201 + i) + mix(0.008f, 0.019f, size) * time);
        const float glow = 0.82f + 0.18f * std::sin(0.7f * time + 2.3f * number);
        SunnyDisc(At(x, y) + Vector2(9 * unit * std::sin(0.5f * time + number), 0), {radius, 0.7f * radius},
                  {1, 0.98f, 0.9f, mix(0.1f, 0.28f, size) * glow * EdgeFade(x) * EdgeFade(y) * fade});
    }
}

void Painter::DrawSunnySnow() {
    for (int i = 0; i < 68; ++i) {
        const auto number = static_cast<float>(i);
        const float size = SeededNumber(9501 + i), radius = mix(2.4f, 6.0f, size) * unit;
        const float x =
            Repeat(SeededNumber(9601 + i) + 0.006f * time + 0.018f * std::sin(0.5f * time + number));
        const float y = Repeat(SeededNumber(9701 + i) - mix(0.025f, 0.065f, size) * time);
        const Color color{0.9f, 0.97f, 1, mix(0.35f, 0.8f, size) * EdgeFade(x) * EdgeFade(y) * fade};
        for (int k = 0; k < 3; ++k) {
            const float angle = number + static_cast<float>(k) * Pi / 3;
            const Vector2 arm = Vector2(std::cos(angle), std::sin(angle)) * radius;
            Line(At(x, y) - arm, At(x, y) + arm, 1.4f * unit, color);
        }
    }
}

void Painter::DrawSunnyRiverMist() {
    for (int i = 0; i < 5; ++i) {
        const float x = Repeat(SeededNumber(9801 + i) + 0.008f * time);
        Disc(ArtworkPoint(sunnyWater.Point(0.12f + 0.72f * x, 0.86f)), Vector2(190, 22) * unit,
             {0.88f, 0.94f, 1, EdgeFade(x) * fade * 0.12f});
    }
}

void Painter::DrawSunnyFoliage() {
    const bool petal = artwork.Has(Settings::Petals);
    const float drift = settings.sunnyFoliageDrift * time;
    for (int i = 0; i < settings.sunnyFoliageCount; ++i) {
        const auto number = static_cast<float>(i);
        const float kind = SeededNumber(7301 + i);
        const float x = Repeat(SeededNumber(7401 + i) + mix(0.04f, 0.075f, kind) * drift);
        const float y = Repeat(SeededNumber(7501 + i) - mix(0.026f, 0.048f, kind) * drift);
        const Color color = petal ? Color{1, mix(0.36f, 0.75f, kind), mix(0.57f, 0.81f, kind)}
                                  : Mix(settings.sunnyLeafColor, {1, 0.9f, 0.48f, 1}, 0.45f * kind);
        SunnyPetal(At(x, y) + Vector2(0, 19 * unit * std::sin(1.1f * time + number)),
                   (petal ? 11 + 13 * kind : 8 + 11 * kind) * unit,
                   0.45f + 0.55f * std::abs(std::cos(1.5f * time + number)),
                   (kind + 0.6f) * time + 2.4f * number,
                   color.WithAlpha(mix(0.7f, 1.0f, kind) * EdgeFade(x) * EdgeFade(y) * fade), petal);
    }
}

// A petal has the shape of an egg, a leaf that of a lens. Both are lighter in their middle, and narrow when
// they turn over.
void Painter::SunnyPetal(Vector2 center, float size, float flip, float rotation, const Color& color,
                         bool petal) {
    constexpr int Corners = 12;
    const Vector2 axis(std::cos(rotation), std::sin(rotation)), side(-axis.y, axis.x);
    const Color light = Mix(color, {1, 1, 1, color.a}, 0.27f);
    const int first = draw.Count();
    for (int k = 0; k <= Corners; ++k) {
        const float angle = 2 * Pi * static_cast<float>(k) / Corners;
        const float cosine = std::cos(angle), sine = std::sin(angle);
        const float width = petal ? 0.55f * (0.7f + 0.3f * cosine) : 0.42f * std::abs(sine);
        const Vector2 rim = center + (axis * cosine + side * (sine * width * flip)) * size;
        const Vector2 outwards = glm::normalize(axis * (0.3f * cosine) + side * sine);
        draw.Vertex(center, light);
        draw.Vertex(rim, color.WithAlpha(0.78f * color.a));
        draw.Vertex(rim + outwards * (1.5f * unit), color.WithAlpha(0));
    }
    draw.JoinRows(first, 3);
}

void Painter::DrawSunnyFountain() {
    constexpr int Drops = 44;
    for (int i = 0; i < Drops; ++i) {
        const auto number = static_cast<float>(i);
        const float part = Repeat(0.48f * time + number / Drops);
        const Vector2 sway(0.002f * part * std::sin(time + 3.7f * number), 0);
        SunnyDisc(ArtworkPoint(FountainPoint(part) + sway), Vector2(4, 7) * unit,
                  {0.93f, 0.99f, 1, EdgeFade(part) * fade * 0.95f});
    }
}

void Painter::DrawSunnyBubbles() {
    if (!artwork.water) return;
    const int start = draw.Count();
    for (int i = 0; i < 16; ++i) {
        const float rise = Repeat(SeededNumber(8101 + i) + mix(0.1f, 0.15f, SeededNumber(8001 + i)) * time);
        const Vector2 uv = sunnyWater.Point(mix(0.15f, 0.85f, SeededNumber(8201 + i)), 0.15f + 0.7f * rise);
        if (artwork.water->Sample(uv) < 0.2f) continue;
        const Vector2 place = ArtworkPoint(uv);
        const float radius = mix(9.0f, 23.0f, SeededNumber(8301 + i)) * unit;
        const float alpha = EdgeFade(rise) * fade * 0.78f;
        BubbleRing(place, radius, 2 * unit, {0.83f, 0.98f, 1, alpha});
        Disc(place + Vector2(-0.3f, 0.4f) * radius, 0.2f * radius, {1, 1, 1, alpha});
    }
    MarkSunnyWaterVertices(start);
}

}  // namespace Zantor
