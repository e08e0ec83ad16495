#include "ui/effects/PlotWeatherPainter.h"

#include <numbers>

#include "ui/effects/EffectMath.h"
#include "ui/effects/UIPlotWaterMask.h"

namespace Zantor {

using glm::mix;
using Painter = PlotWeatherPainter;

constexpr float Pi = std::numbers::pi_v<float>;

engine::Vector2 SunnyWater::Point(float across, float depth, float margin) const {
    depth = std::clamp(depth, 0.0f, 1.0f);
    const float left = mix(leftNear, leftFar, depth) + margin,
                right = mix(rightNear, rightFar, depth) - margin;
    return {mix(left, right, std::clamp(across, 0.0f, 1.0f)), mix(low, high, depth)};
}

static SunnyWater WaterWithin(const UIPlotWaterMask* mask) {
    if (!mask) return {};
    const engine::Rect& all = mask->Bounds();
    return {all.y, all.Top(), all.x, all.Right(), all.x, all.Right()};
}

Painter::PlotWeatherPainter(engine::Mesh& mesh, const engine::Rect& area, const Artwork& artwork, float time)
    : mesh(mesh),
      draw(mesh),
      area(area),
      artwork(artwork),
      settings(artwork.settings),
      sunnyWater(WaterWithin(artwork.water)),
      time(time),
      unit(area.height / 1080),
      fade(SmoothStep(2 * time)) {
    draw.KeepWithin(area);
}

void Painter::DrawWeather() {
    if (!artwork.UsesRegionalLayers()) {
        DrawAtmosphere();
        DrawDistrict();
        DrawArtworkLights();
        if (artwork.Has(Settings::Snow)) DrawSnow();
        if (artwork.Has(Settings::Rain)) DrawRain();
        if (artwork.Has(Settings::Sun)) DrawSun();
        return;
    }
    DrawSunny();
    if (!artwork.alternate) return;
    const float all = fade;
    fade *= 0.65f;
    DrawAtmosphere();
    fade = all;
    if (artwork.Has(Settings::Rain)) DrawRain();
}

float Painter::EdgeFade(float part) {
    return std::clamp(20 * part, 0.0f, 1.0f) * std::clamp(15 * (1 - part), 0.0f, 1.0f);
}

float Painter::Twinkle(float least, float phase) {
    const float bright = std::max(std::sin(phase), 0.0f);
    return least + (1 - least) * bright * bright;
}

// As UIImageCover cuts it.
engine::Vector2 Painter::ArtworkPoint(Vector2 uv) const {
    const float ratio = (area.width / area.height) / (artwork.size.x / artwork.size.y);
    const Vector2 shown(std::min(ratio, 1.0f), std::min(1 / ratio, 1.0f));
    const Vector2 part = (uv - 0.5f) / shown + 0.5f;
    return At(part.x, part.y);
}

void Painter::Disc(Vector2 center, Vector2 radius, const Color& color, int corners) {
    draw.Add({.center = center, .radius = radius, .color = color, .corners = corners});
}

void Painter::OrientedDisc(Vector2 center, Vector2 axis, float along, float across, const Color& color) {
    draw.Add({.center = center, .radius = {along, across}, .color = color, .corners = 16, .axis = axis});
}

void Painter::Cross(Vector2 center, Vector2 reach, float width, const Color& color) {
    for (const Vector2 arm : {Vector2(reach.x, 0), Vector2(0, reach.y)}) {
        Line(center, center + arm, width, color);
        Line(center, center - arm, width, color);
    }
}

// A shaft of light that widens towards its end, and ends before the area does.
void Painter::Beam(Vector2 source, Vector2 end, float width, const Color& color) {
    constexpr int Rows = 20, Columns = 12;
    constexpr float Border = 35;
    const Vector2 way = end - source;
    const float length = glm::length(way);
    const Vector2 side = length > 0.00001f ? Vector2(-way.y, way.x) / length : Vector2(0, 0);
    const int first = draw.Count();
    for (int row = 0; row <= Rows; ++row) {
        const float along = static_cast<float>(row) / Rows;
        const float reach = width * (0.45f + 0.95f * along), swell = std::sin(Pi * along);
        for (int column = 0; column <= Columns; ++column) {
            const float a = 2 * static_cast<float>(column) / Columns - 1;
            const Vector2 point = source + way * along + side * (reach * a);
            const float across = 0.5f + 0.5f * std::cos(Pi * a);
            const Vector2 inside =
                glm::min(point - Vector2(area.x, area.y), Vector2(area.Right(), area.Top()) - point);
            const Vector2 edge = glm::clamp(inside / Border, Vector2(0), Vector2(1));
            draw.Vertex(point, color.WithAlpha(color.a * swell * swell * across * across * edge.x * edge.y));
        }
    }
    draw.JoinRows(first, Columns + 1);
}

void Painter::BubbleRing(Vector2 center, float radius, float width, const Color& color) {
    constexpr int Steps = 64;
    const int first = draw.Count();
    for (int step = 0; step <= Steps; ++step) {
        const float angle = 2 * Pi * static_cast<float>(step % Steps) / Steps;
        const Vector2 out(std::cos(angle), std::sin(angle));
        draw.Vertex(center + out * (radius - width), color.WithAlpha(0));
        draw.Vertex(center + out * radius, color);
        draw.Vertex(center + out * (radius + width), color.WithAlpha(0));
    }
    draw.JoinRows(first, 3);
}

void Painter::Ribbon(int sections, float reach, float power, const Color& color,
                     const std::function<Vector2(float)>& place) {
    const int first = draw.Count();
    for (int section = 0; section <= sections; ++section) {
        const float part = static_cast<float>(section) / static_cast<float>(sections);
        const float bright = std::pow(std::max(std::sin(Pi * part), 0.0f), power);
        const Vector2 point = place(part);
        draw.Vertex(point - Vector2(0, reach), color.WithAlpha(0));
        draw.Vertex(point, color.WithAlpha(color.a * bright));
        draw.Vertex(point + Vector2(0, reach), color.WithAlpha(0));
    }
    draw.JoinRows(first, 3);
}

}  // namespace Zantor
