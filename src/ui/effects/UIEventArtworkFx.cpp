#include "ui/effects/UIEventArtworkFx.h"

#include <numbers>

#include "engine/core/Clock.h"
#include "engine/ui/Image.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {

ZANTOR_CLASS(UIEventArtworkFx, "UIEventArtworkFx");

namespace {

constexpr int Columns = 8;  // over which the sparkles are spread

float Hash(float x) {
    const float wild = std::sin(12.9898f * x) * 43758.5469f;
    return wild - std::floor(wild);
}

}  // namespace

void UIEventArtworkFx::Play(double delay) {
    auto& sweep = Object().Parent()->GetOrAdd<UIImageSweepLight>();
    sweep.SetPlayOnEnable(false);
    sweep.ConfigureAppearance({254 / 255.0f, 248 / 255.0f, 176 / 255.0f, 80 / 255.0f}, 0.28f, 0.85f, 22,
                              8.387096f, 2.5f);
    sweep.PlaySweepFromProgress(0.12f);
    SetTakesTouches(false);
    playing = true;
    startsAt = engine::Clock::UnscaledTime() + delay;
    MarkVerticesDirty();
}

void UIEventArtworkFx::Stop() {
    playing = false;
    if (auto* sweep = Object().Parent()->Get<UIImageSweepLight>()) sweep->StopSweep();
    MarkVerticesDirty();
}

void UIEventArtworkFx::OnUpdate() {
    if (playing) MarkVerticesDirty();
}

void UIEventArtworkFx::BuildMesh(engine::Mesh& mesh) {
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() - startsAt);
    if (!playing || time < 0) return;
    const engine::Rect rect = GetTransform().LocalRect();
    const float unit = std::min(rect.width / 2.35f, rect.height), shown = std::min(4 * time, 1.0f);
    EffectMesh draw(mesh);
    for (int i = 0; i < SparkleCount; ++i) {
        const float seed = 1.7f + 7.13f * static_cast<float>(i);
        const float phase = Repeat(Hash(seed + 3) + time / (1.15f + 1.15f * Hash(seed)));
        const float twinkle = std::pow(std::max(std::sin(std::numbers::pi_v<float> * phase), 0.0f), 5.0f);
        if (twinkle < 0.015f) continue;
        const float column = (Hash(seed + 5) + static_cast<float>(i % Columns)) / Columns;
        const engine::Vector2 at{rect.x + rect.width * (0.065f + 0.87f * column),
                                 rect.y + rect.height * (0.15f + 0.71f * Hash(seed + 8)) +
                                     unit * std::sin(seed + 0.7f * time) * 0.009f};
        const float size = unit * (0.009f + 0.009f * Hash(seed + 11)) * (0.65f + 0.45f * twinkle);
        const float alpha = shown * twinkle, turn = seed + 0.12f * time;
        const engine::Color core(1, 0.98f, 0.82f, alpha * 0.92f);
        draw.Glow(at, 2.2f * size, {1, 0.82f, 0.35f, alpha * 0.22f}, 8);
        if (i % 3 == 0)
            draw.Glow(at, 0.45f * size, core, 8);
        else
            draw.Star(at, size, 0.18f, core, {std::cos(turn), std::sin(turn)});
    }
}

}  // namespace Zantor
