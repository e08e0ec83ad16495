/*
 * Plays a short flash over a card: a golden glow at its foot and 28 rising stars. Play finds or
 * makes the layer and notes the time; from then on the whole picture follows from the time passed,
 * so BuildMesh keeps nothing between frames. OnUpdate asks for a new mesh in each frame until
 * Duration is over, then switches the object off.
 */
#include "ui/effects/UIPlotUpgradeFx.h"

#include <numbers>

#include "engine/core/Clock.h"
#include "ui/effects/EffectLayer.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotUpgradeFx, "UIPlotUpgradeFx");

using engine::Vector2;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

}  // namespace

void UIPlotUpgradeFx::Play(engine::SceneObject& card) {
    auto* flash = card.GetInChildren<UIPlotUpgradeFx>(true);
    if (!flash) flash = &AddEffectLayer<UIPlotUpgradeFx>(card, "UpgradeParticles");
    // Set before the object is switched on, or OnUpdate could still see the time of an earlier
    // flash and end this one at once.
    flash->startedAt = engine::Clock::UnscaledTime();
    flash->Object().SetActive(true);
    flash->MarkVerticesDirty();
}

void UIPlotUpgradeFx::Stop(engine::SceneObject& card) {
    if (auto* flash = card.GetInChildren<UIPlotUpgradeFx>(true)) flash->Object().SetActive(false);
}

void UIPlotUpgradeFx::OnUpdate() {
    if (engine::Clock::UnscaledTime() - startedAt >= Duration)
        Object().SetActive(false);
    else
        MarkVerticesDirty();
}

void UIPlotUpgradeFx::BuildMesh(engine::Mesh& mesh) {
    const engine::Rect rect = GetTransform().LocalRect();
    if (rect.width <= 0 || rect.height <= 0) return;
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() - startedAt);
    const float progress = std::clamp(time / Duration, 0.0f, 1.0f);

    EffectMesh draw(mesh);
    // One rise and fall within the first 55 percent: brightest at progress 0.275, about 0.26
    // seconds in, and gone at 0.55.
    const float swell = std::sin(Pi * std::min(progress / 0.55f, 1.0f));
    draw.Add({.center = {rect.Center().x, rect.y + 0.16f * rect.height},
              .radius = {0.6f * rect.width, 0.22f * rect.height},
              .color = {1, 0.78f, 0.2f, 0.3f * swell}});
    DrawStars(draw, rect, progress);
}

// In five waves, along both edges and through the middle.
void UIPlotUpgradeFx::DrawStars(EffectMesh& draw, const engine::Rect& rect, float progress) const {
    for (int i = 0; i < 28; ++i) {
        const auto number = static_cast<float>(i);
        // The waves start 0.035 apart and live for 0.8 of the flash. The last begins at 0.14 and
        // ends at 0.94, so no star is cut off.
        const float life = (progress - 0.035f * static_cast<float>(i % 5)) / 0.8f;
        if (life <= 0 || life >= 1) continue;
        // Steps of the golden ratio scatter the stars without chance, so each keeps its own spread
        // from frame to frame.
        const float spread = Repeat(number * 0.618034f), fade = std::sin(Pi * life);
        const float edge = i % 2 == 0 ? 0.02f : 0.98f;
        // Every third star starts between 0.12 and 0.88 of the width, the others at the left edge
        // if even, at the right if odd. The sine lets them sway by up to 0.045.
        const float across =
            (i % 3 == 0 ? 0.12f + 0.76f * spread : edge) + 0.045f * std::sin(number + 4 * life);
        const float up = 0.08f + 0.26f * spread + life * (0.58f + 0.2f * spread);
        const Vector2 at{rect.x + rect.width * across, rect.y + rect.height * up};
        const float size =
            std::min(rect.width, rect.height) * (0.012f + 0.015f * spread) * (0.7f + 0.3f * fade);
        draw.Glow(at, 2.8f * size, {1, 0.7f, 0.12f, 0.4f * fade});
        draw.Star(at, size, 0.22f, {1, 0.92f, 0.55f, fade});
    }
}

}  // namespace Zantor
