/*
 * Lays a moving net of light and twinkling stars over a card, computed afresh from the unscaled
 * time. Attach adds the layer and fixes its colours and its shift in time; after that nothing but
 * the moment last shown is remembered. OnUpdate asks for a mesh at most 30 times a second, and
 * BuildMesh draws the light as a grid of coloured vertices with the stars on top.
 */
#include "ui/effects/UISelectGameArtworkFx.h"

#include "engine/core/Clock.h"
#include "engine/ui/DrawList.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UISelectGameArtworkFx, "UISelectGameArtworkFx");

using engine::Vector2;

namespace {

// The grid has 4949 vertices, each with its own waves, so these numbers set most of the cost of a
// mesh.
constexpr int Rows = 49, Columns = 101;

// Places as shares of the rectangle's width and height, measured from its x and y.
constexpr std::array<Vector2, 12> Stars{{{0.08f, 0.86f},
                                         {0.23f, 0.75f},
                                         {0.47f, 0.9f},
                                         {0.72f, 0.86f},
                                         {0.94f, 0.64f},
                                         {0.08f, 0.25f},
                                         {0.43f, 0.14f},
                                         {0.87f, 0.12f},
                                         {0.29f, 0.36f},
                                         {0.53f, 0.27f},
                                         {0.65f, 0.67f},
                                         {0.83f, 0.45f}}};

// 1 where two waves cancel each other: thin bright lines.
float Gathered(float sharpness, float waves) {
    // With sharpness 4.5 a sum of 0 gives 1, a sum of 0.5 about 0.32, and a sum of 2 practically
    // nothing.
    return std::exp(-sharpness * waves * waves);
}

}  // namespace

void UISelectGameArtworkFx::Attach(engine::SceneObject& card, int index, Vector2 from, Vector2 to) {
    // A card that already has the layer keeps it as it is, even if the index or the corners differ
    // now.
    if (card.GetInChildren<UISelectGameArtworkFx>(true)) return;
    auto& light = AddEffectLayer<UISelectGameArtworkFx>(card, "ArtworkLight", from, to);
    // In seconds, so that neighbouring cards do not move in step.
    light.phaseOffset = 1.37f * static_cast<float>(index);
    // Golden for index 0 and for any other index that is not handled below.
    light.waterColor = {1, 0.78f, 0.24f};
    light.pearlColor = {1, 0.98f, 0.78f};
    if (index == 1) {
        light.waterColor = {0.8f, 0.46f, 1};
        light.pearlColor = {1, 0.84f, 0.98f};
    } else if (index == 2) {
        light.waterColor = {0.25f, 0.82f, 1};
        light.pearlColor = {0.83f, 0.98f, 1};
    }
}

// Four cards at once are much work, and the light is slow.
void UISelectGameArtworkFx::OnUpdate() {
    constexpr int MomentsPerSecond = 30;
    const auto moment = static_cast<long long>(engine::Clock::UnscaledTime() * MomentsPerSecond);
    // The moment is stored before visibility is asked, so a card that comes back into sight waits
    // for the next moment, at most a thirtieth of a second.
    if (std::exchange(shownMoment, moment) != moment && engine::DrawList::IsSeen(*this)) MarkVerticesDirty();
}

void UISelectGameArtworkFx::BuildMesh(engine::Mesh& mesh) {
    const engine::Rect rect = GetTransform().LocalRect();
    // The water divides by the height, so an empty rectangle must not get that far.
    if (rect.width <= 0 || rect.height <= 0) return;
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() + phaseOffset);
    EffectMesh draw(mesh);
    DrawWaterLight(draw, rect, time);
    DrawStars(draw, rect, time);
}

void UISelectGameArtworkFx::DrawWaterLight(EffectMesh& draw, const engine::Rect& rect, float time) const {
    // The waves follow the card's proportions: one twice as wide as high gets twice as many
    // across, instead of stretched ones. Beyond three to one they do stretch.
    const float t = 0.45f * time, stretch = std::clamp(rect.width / rect.height, 1.0f, 3.0f);
    struct Column {
        float u, wide, shift, rise, fade;
    };
    // What depends on the column alone is worked out 101 times here and not once for each vertex.
    std::array<Column, Columns> columns;
    for (int c = 0; c < Columns; ++c) {
        const float u = static_cast<float>(c) / (Columns - 1), wide = stretch * u;
        columns[c] = {u, wide, 0.06f * std::sin(7 * wide - 0.7f * t), 0.105f * std::sin(6 * wide - 0.8f * t),
                      SmoothStep(std::min(u, 1 - u) / 0.045f)};
    }
    const int first = draw.Count();
    for (int r = 0; r < Rows; ++r) {
        const float v = static_cast<float>(r) / (Rows - 1);
        // Half strength up to v 0.48 and full from 0.88 on. The outer 7 percent fade to nothing,
        // as the columns do within 4.5 percent, so the layer shows no hard edge.
        const float strength =
            (0.5f + 0.5f * SmoothStep((v - 0.48f) / 0.4f)) * SmoothStep(std::min(v, 1 - v) / 0.07f);
        const float wave = 0.12f * std::sin(t + 9 * v);
        for (const Column& column : columns) {
            // The bends depend on the other axis as well, which turns a regular pattern into
            // wavering lines.
            const float x = column.wide + wave + column.shift, y = v + column.rise;
            const float faint =
                Gathered(4.5f, std::sin(6.5f * x - 8 * y - 0.6f * t) + std::sin(4 * x + 11 * y + 0.55f * t));
            const float bright = Gathered(5.5f, std::sin(9 * x + t) + std::sin(13 * y - 0.75f * t));
            const float flicker = 0.8f + 0.2f * std::sin(4 * v + t + 3 * column.wide);
            const float alpha = strength * column.fade * (0.24f * faint + 0.36f * bright) * flicker;
            const engine::Color color = Mix(waterColor, pearlColor, 0.35f * faint + 0.65f * bright);
            // The limit matters where both nets meet: 0.24 + 0.36 would give 0.6.
            draw.Vertex({rect.x + column.u * rect.width, rect.y + v * rect.height},
                        color.WithAlpha(std::min(alpha, 0.55f)));
        }
    }
    // Relies on the order above: whole rows of Columns vertices, one after the other.
    draw.JoinRows(first, Columns);
}

// Each twinkles at a pace of its own: a coloured halo, a pearl and a white core.
void UISelectGameArtworkFx::DrawStars(EffectMesh& draw, const engine::Rect& rect, float time) const {
    for (std::size_t i = 0; i < Stars.size(); ++i) {
        const auto number = static_cast<float>(i);
        // The negative half of the wave is cut off, so a star is dark for half of its cycle. The
        // cycles last from about 3.9 seconds for the first star to 2.4 for the last.
        const float wave = std::max(std::sin(time * (1.6f + 0.09f * number) + 2.3f * number), 0.0f);
        const float twinkle = wave * wave;
        const Vector2 at = Vector2(rect.x, rect.y) + Stars[i] * rect.Size();
        // From 1.8 to 4 percent of the shorter side: 5.4 to 12 units on a side of 300.
        const float size = (0.018f + 0.022f * twinkle) * std::min(rect.width, rect.height);
        draw.Star(at, 1.65f * size, 0.23f, waterColor.WithAlpha(0.18f * twinkle));
        draw.Star(at, size, 0.23f, pearlColor.WithAlpha(0.85f * twinkle));
        draw.Star(at, 0.42f * size, 0.23f, {1, 1, 1, twinkle});
    }
}

}  // namespace Zantor
