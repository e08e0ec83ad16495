/*
 * Fills its rectangle with six slow glows at the sides, rising dust and twinkling stars, drawn
 * anew in each frame in which it is seen. No speck or star is stored: BuildMesh works out its
 * place and brightness from its number and the time since ResetEffect. This needs SeededNumber to
 * give the same value for the same number in every frame.
 */
#include "ui/effects/UIWheelBackgroundFx.h"

#include <array>
#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIWheelBackgroundFx, "UIWheelBackgroundFx");

using engine::Color;
using engine::Vector2;

namespace {

constexpr int DustCount = 108, StarCount = 36;

constexpr int Corners = 16;
// The last point repeats the first, so that the strip of the haze closes into a full circle.
const std::array<Vector2, Corners + 1> Around = [] {
    std::array<Vector2, Corners + 1> made;
    for (int i = 0; i <= Corners; ++i) {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / Corners;
        made[static_cast<std::size_t>(i)] = {std::cos(angle), std::sin(angle)};
    }
    return made;
}();

// A bright core, and a far wider haze.
void Glow(EffectMesh& draw, Vector2 center, float radius, const Color& color) {
    // Serves as the size of the core, as its rim and as the alpha where the haze begins, so that
    // the two meet. With a radius of 100 and an alpha of 0.8, the haze runs from 35 with 0.28 out
    // to 100 with 0.
    constexpr float Core = 0.35f;
    const Color between = color.WithAlpha(Core * color.a), gone = color.WithAlpha(0);
    draw.Add({.center = center,
              .radius = Vector2(radius, radius) * Core,
              .color = color,
              .corners = Corners,
              .rim = Core});
    // Taken after the core was added, since the rows of the haze, an inner and an outer point
    // each, begin here.
    const int first = draw.Count();
    for (const Vector2& direction : Around) {
        draw.Vertex(center + direction * (Core * radius), between);
        draw.Vertex(center + direction * radius, gone);
    }
    draw.JoinRows(first, 2);
}

}  // namespace

void UIWheelBackgroundFx::ResetEffect() {
    startedAt = engine::Clock::UnscaledTime();
    MarkVerticesDirty();
}

void UIWheelBackgroundFx::OnEnabled() {
    MeshGraphic::OnEnabled();
    SetTakesTouches(false);
    ResetEffect();
}

void UIWheelBackgroundFx::OnUpdate() {
    if (engine::DrawList::IsSeen(*this)) MarkVerticesDirty();
}

void UIWheelBackgroundFx::BuildMesh(engine::Mesh& mesh) {
    const engine::Rect rect = GetTransform().LocalRect();
    if (rect.width <= 0 || rect.height <= 0) return;
    // The smaller ratio serves both directions, so spots stay round: a rectangle of 1920 by 2160
    // gives 1, not 2.
    const float unit = std::min(rect.width / 1920, rect.height / 1080);
    // Subtracted as doubles and only then narrowed, so that a high clock doesn't cost the fine
    // steps.
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() - startedAt);
    const auto point = [&](float x, float y) {
        return Vector2(rect.x, rect.y) + rect.Size() * Vector2(x, y);
    };
    EffectMesh draw(mesh);

    for (int i = 0; i < 6; ++i) {
        const int row = i / 2;
        const float pulse = 0.5f + 0.5f * std::sin(0.7f * time + 1.9f * static_cast<float>(i));
        Glow(draw, point(i % 2 == 0 ? 0.07f : 0.93f, 0.16f + 0.32f * static_cast<float>(row)),
             unit * (180 + 45 * pulse), {1, 0.68f, 0.18f, 0.07f + 0.035f * pulse});
    }
    for (int i = 0; i < DustCount; ++i) {
        // Each property draws from a range of numbers of its own, here from 1, 140, 260 and 380
        // on, so that none follows another. More than 120 specks would make the ranges overlap.
        const float seed = SeededNumber(i + 1);
        // A seeded speed of 0.5 gives 0.0265 of the height a second, a rise of about 38 s.
        const float height = Repeat(seed + time * (0.018f + 0.017f * SeededNumber(i + 140)));
        // Fades in over the lowest 0.16 and out over the highest 0.2, which hides the leap from
        // the top back to the bottom.
        const float envelope = SmoothStep(height / 0.16f) * (1 - SmoothStep((height - 0.8f) / 0.2f));
        const float alpha = envelope * (0.65f + 0.35f * std::sin(1.8f * time + 30 * seed));
        const float sway = 0.009f * std::sin(0.3f * time + static_cast<float>(i));
        const Vector2 at = point(0.025f + 0.95f * SeededNumber(i + 260) + sway, 0.04f + 0.92f * height);
        const float radius = unit * (1.1f + 2.1f * SeededNumber(i + 380));
        if (i % 8 == 0) Glow(draw, at, 9 * radius, {1, 0.76f, 0.24f, 0.13f * alpha});
        Glow(draw, at, 4.5f * radius, {1, 0.66f, 0.12f, 0.23f * alpha});
        Glow(draw, at, radius, {1, 0.94f, 0.63f, 0.85f * alpha});
    }
    for (int i = 0; i < StarCount; ++i) {
        const auto number = static_cast<float>(i);
        const float wave =
            std::max(std::sin(time * (1.1f + 0.7f * SeededNumber(i + 730)) + 2.4f * number), 0.0f);
        // The fourth power makes the flash short: half a wave leaves a sixteenth. The band keeps
        // the stars near the sides, even numbers left and odd ones right.
        const float twinkle = wave * wave * wave * wave, band = 0.025f + 0.22f * SeededNumber(i + 510);
        const Vector2 drift(std::sin(0.22f * time + number), std::sin(0.32f * time + 2 * number));
        const Vector2 at =
            point(i % 2 == 0 ? band : 1 - band, 0.07f + 0.87f * SeededNumber(i + 620)) + drift * (7 * unit);
        const float size = unit * (10 + 9 * SeededNumber(i + 840)) * (0.65f + 0.35f * twinkle);
        Glow(draw, at, 3.2f * size, {1, 0.67f, 0.1f, 0.22f * twinkle});
        draw.Star(at, size, 0.16f, {1, 0.92f, 0.56f, 0.9f * twinkle});
        Glow(draw, at, 0.25f * size, {1, 1, 0.9f, twinkle});
    }
}

}  // namespace Zantor
