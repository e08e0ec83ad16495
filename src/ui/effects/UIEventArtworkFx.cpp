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

// The sparkles take a little of the colour beneath them, and end with the picture.
const bool registered = engine::Shader::Add("UIEffects/EventArtworkSparkles", R"(
    vec4 Paint() {
        vec4 picture = Picture(uv.xy);
        return vec4(mix(color.rgb, picture.rgb, 0.15), color.a * picture.a);
    }
)");

// Where the picture can be seen: without the space beside it and its transparent margins.
engine::Rect ShownPart(const engine::Image& image, const engine::Sprite& sprite) {
    const engine::Rect rect = image.DrawnRect();
    const engine::Edges& margins = sprite.TrimmedMargins();
    const engine::Vector2 pixel = rect.Size() / sprite.Size();
    return {rect.x + margins.left * pixel.x, rect.y + margins.bottom * pixel.y,
            rect.width - (margins.left + margins.right) * pixel.x,
            rect.height - (margins.bottom + margins.top) * pixel.y};
}

}  // namespace

void UIEventArtworkFx::OnCreated() {
    MeshGraphic::OnCreated();
    artwork = Object().Parent()->Get<engine::Image>();
    SetTakesTouches(false);
    SetMaterial(engine::Material::Create("UIEffects/EventArtworkSparkles"));
}

void UIEventArtworkFx::Play(double delay) {
    sweep = &artwork->Object().GetOrAdd<UIImageSweepLight>();
    sweep->SetPlayOnEnable(false);
    sweep->ConfigureAppearance({254 / 255.0f, 248 / 255.0f, 176 / 255.0f, 80 / 255.0f}, 0.28f, 0.85f, 22,
                               8.387096f, 2.5f);
    sweep->PlaySweepFromProgress(0.12f);
    playing = true;
    startsAt = engine::Clock::UnscaledTime() + std::max(delay, 0.0);
    MarkAllDirty();
}

void UIEventArtworkFx::Stop() {
    playing = false;
    if (sweep) sweep->StopSweep();
    MarkVerticesDirty();
}

void UIEventArtworkFx::OnUpdate() {
    if (playing) MarkVerticesDirty();
}

void UIEventArtworkFx::OnDisabled() {
    Stop();
    MeshGraphic::OnDisabled();
}

std::shared_ptr<engine::Texture> UIEventArtworkFx::MainTexture() const {
    return artwork ? artwork->MainTexture() : nullptr;
}

void UIEventArtworkFx::BuildMesh(engine::Mesh& mesh) {
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() - startsAt);
    if (!playing || time < 0 || !artwork->IsActiveAndEnabled() || !artwork->ActiveSprite()) return;
    const engine::Sprite& sprite = *artwork->ActiveSprite();
    const engine::Rect rect = ShownPart(*artwork, sprite);
    if (rect.width <= 0 || rect.height <= 0) return;
    const float unit = std::min(rect.width / 2.35f, rect.height),
                shown = std::min(4 * time, 1.0f) * artwork->Color().a;
    EffectMesh draw(mesh);
    draw.LieOn(rect, sprite.Uv());
    for (int i = 0; i < SparkleCount; ++i) {
        const float seed = 1.7f + 7.13f * static_cast<float>(i);
        const float phase = Repeat(Hash(seed + 3) + time / (1.15f + 1.15f * Hash(seed)));
        const float twinkle = std::pow(std::max(std::sin(std::numbers::pi_v<float> * phase), 0.0f), 5.0f);
        if (twinkle < 0.015f) continue;
        const float column = (Hash(seed + 5) + static_cast<float>(i % Columns)) / Columns;
        const engine::Vector2 at{rect.x + rect.width * (0.065f + 0.87f * column),
                                 rect.y + rect.height * (0.15f + 0.71f * Hash(seed + 8)) +
                                     unit * std::sin(seed + 0.7f * time) * 0.009f};
        const float size = unit * (0.022f + 0.018f * Hash(seed + 11)) * (0.65f + 0.45f * twinkle);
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
