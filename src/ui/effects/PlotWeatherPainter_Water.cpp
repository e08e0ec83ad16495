// Living water in the sunny pictures. A grid draws the picture's own water again, with waves and bands of
// light in it; ripples and glints lie on top. The shader keeps all of it off the land
// ("UIEffects/PlotWater").
#include <numbers>

#include "ui/effects/EffectMath.h"
#include "ui/effects/PlotWeatherPainter.h"
#include "ui/effects/UIPlotWaterMask.h"

namespace Zantor {

using engine::Color;
using engine::Vector2;
using engine::Vector4;
using glm::mix;
using Painter = PlotWeatherPainter;
using enum PlotWeatherSettings::SunnyWaterKind;

// What the third texture coordinate says to the shader; 0 is a plain shape.
constexpr float WaterGrid = 1, HeatGrid = 2, OnWater = 3;

Vector2 Painter::TextureUv(Vector2 place) const {
    const Vector2 low = ArtworkPoint({0, 0}), high = ArtworkPoint({1, 1});
    const Vector2 part = glm::clamp((place - low) / (high - low), Vector2(0), Vector2(1));
    return Vector2(artwork.uv.x, artwork.uv.y) + artwork.uv.Size() * part;
}

void Painter::MarkSunnyWaterVertices(int start) {
    for (int i = start; i < draw.Count(); ++i) {
        engine::Vertex& vertex = mesh.vertices[i];
        if (vertex.uv.z < 0.5f) vertex.uv = Vector4(TextureUv(vertex.position), OnWater, 0);
    }
}

void Painter::DrawSunnyWater() {
    if (!artwork.water) return;
    const int start = draw.Count();
    AddWarp(33, WaterGrid, [&](float across, float depth) { return sunnyWater.Point(across, depth); });
    DrawSunnyRipples();
    DrawSunnyGlints();
    MarkSunnyWaterVertices(start);
}

// Hot air over the ground, at the right of the picture.
void Painter::DrawSunnyHeatWarp() {
    if (!artwork.water) return;
    AddWarp(17, HeatGrid,
            [](float across, float depth) { return Vector2(0.73f + 0.25f * across, 0.06f + 0.39f * depth); });
}

void Painter::AddWarp(int columns, float mode, const std::function<Vector2(float, float)>& place) {
    constexpr int Rows = 13;
    const int first = draw.Count();
    for (int row = 0; row < Rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const float depth = static_cast<float>(row) / (Rows - 1);
            const float across = static_cast<float>(column) / static_cast<float>(columns - 1);
            const float shown = EdgeFade(depth) * EdgeFade(across) * fade;
            draw.Vertex(ArtworkPoint(place(across, depth)), artwork.color.WithAlpha(artwork.color.a * shown));
            engine::Vertex& vertex = mesh.vertices.back();
            vertex.uv = Vector4(TextureUv(vertex.position), mode, depth);
        }
    draw.JoinRows(first, columns);
}

// Short wavy lines that come closer, each a lit crest over its dark underside.
void Painter::DrawSunnyRipples() {
    const auto kind = settings.sunnyWaterKind;
    const float speed = kind == Harbour ? 0.105f : 0.065f;
    for (int i = 0; i < (kind == Pool ? 20 : kind == Distant ? 7 : 16); ++i) {
        const auto number = static_cast<float>(i);
        const float depth = Repeat(SeededNumber(9201 + i) - speed * time);
        const float alpha = (0.68f + 0.22f * std::sin(1.6f * time + number)) * EdgeFade(depth) * fade;
        const float thickness = mix(kind == Distant ? 1.5f : 4.5f, 1.2f, depth) * unit;
        const float center = mix(0.2f, 0.8f, SeededNumber(9301 + i)), reach = mix(0.24f, 0.1f, depth);
        const auto place = [&](float part) {
            const float sway = 0.008f * std::sin(0.7f * time + number + 5 * part);
            return ArtworkPoint(sunnyWater.Point(center + reach * (2 * part - 1), depth + sway));
        };
        const float warm = SeededNumber(9401 + i);
        Ribbon(18, thickness, 1, {0.06f, 0.28f, 0.38f, 0.36f * alpha},
               [&](float part) { return place(part) - Vector2(0, 1.1f * thickness); });
        Ribbon(18, thickness, 1,
               {mix(0.83f, 1.0f, warm), mix(0.99f, 0.96f, warm), mix(1.0f, 0.7f, warm), alpha}, place);
    }
}

void Painter::DrawSunnyGlints() {
    const bool far = artwork.name == "bg_aomen" || artwork.name == "bg_qidian";
    for (int i = 0; i < (far ? 48 : 118); ++i) {
        const auto number = static_cast<float>(i);
        const float depth = mix(0.04f, 0.96f, SeededNumber(7701 + i));
        Vector2 uv = sunnyWater.Point(mix(0.04f, 0.96f, SeededNumber(7801 + i)), depth);
        uv.x += 0.0015f * std::sin(1.1f * time + number);
        if (artwork.water->Sample(uv) < 0.2f) continue;
        const float phase = mix(1.05f, 1.75f, SeededNumber(i)) * time + 2.1f * number;
        const float alpha = EdgeFade(depth) * Twinkle(0.28f, phase) * fade * 0.95f;
        const float warm = SeededNumber(7901 + i),
                    length = mix(32.0f, 11.0f, depth) * (far ? 0.4f : 1) * unit;
        const Color color{mix(0.76f, 1.0f, warm), mix(0.97f, 0.94f, warm), mix(1.0f, 0.65f, warm), alpha};
        const Vector2 place = ArtworkPoint(uv);
        SunnyDisc(place, {1.8f * length, 8 * unit}, color.WithAlpha(0.32f * alpha));
        SunnyDisc(place, {length, 3.5f * unit}, color);
        if (i % 9 == 0) SunnyDisc(place, Vector2(2.4f, 10) * unit, {1, 1, 0.94f, Twinkle(0, phase) * alpha});
    }
}

}  // namespace Zantor
