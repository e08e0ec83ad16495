#include "ui/effects/UIWinConfetti.h"

#include "engine/core/Clock.h"
#include "engine/render/Material.h"
#include "engine/render/Shader.h"
#include "engine/scene/SceneObject.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

using engine::Color;
using engine::Vector2;

namespace {

ZANTOR_CLASS(UIWinConfetti, "UIWinConfetti");

constexpr float Pi = glm::pi<float>();
constexpr int Pieces = 128, Ribbons = 72, Sparkles = 26;
constexpr int Sections = 12;  // of a ribbon
constexpr Color Palette[] = {{1, 0.77f, 0.17f, 1}, {1, 0.93f, 0.58f, 1}, {0.4f, 0.83f, 1, 1},
                             {1, 0.48f, 0.55f, 1}, {0.72f, 0.47f, 1, 1}, {0.32f, 1, 0.72f, 1},
                             {1, 0.49f, 0.2f, 1},  {1, 0.46f, 0.83f, 1}};

float Between(float from, float to, float part) {
    return from + (to - from) * part;
}
// There between two fades, of the length of a fall.
float Envelope(float fall, float in, float out) {
    return SmoothStep(fall / in) * (1 - SmoothStep((fall - 1 + out) / out));
}
Vector2 AxisOf(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

// What is drawn without a picture has steps at its edges. Here it fades out in its last pixel: x and y are 0
// in the middle of a shape, and 1 or -1 on its edges.
constexpr const char* SmoothEdges = "UIEffects/SmoothEdges";
const bool registered = engine::Shader::Add(SmoothEdges, R"(
vec4 Paint() {
    vec2 right = dFdx(uv.xy), up = dFdy(uv.xy);
    vec2 pixels = (1.0 - abs(uv.xy)) / max(sqrt(right * right + up * up), 0.0001);
    return vec4(color.rgb, color.a * clamp(min(pixels.x, pixels.y), 0.0, 1.0));
}
)");

// Of the shapes added since, which have a middle and so many corners.
void MarkEdges(engine::Mesh& mesh, int first, int corners) {
    for (int i = first; i < mesh.VertexCount(); ++i)
        mesh.vertices[static_cast<std::size_t>(i)].uv.x = (i - first) % (corners + 1) == 0 ? 0 : 1;
}
// Of the ribbons added since.
void MarkSides(engine::Mesh& mesh, int first) {
    for (int i = first; i < mesh.VertexCount(); ++i) {
        auto& uv = mesh.vertices[static_cast<std::size_t>(i)].uv;
        const int section = (i - first) / 2 % (Sections + 1);
        uv.x = (i - first) % 2 == 0 ? -1 : 1;
        uv.y = static_cast<float>(2 * section - Sections) / Sections;
    }
}

// It hangs down, sways along its length, and is narrow where it shows its edge.
void AddRibbon(EffectMesh& draw, Vector2 center, float length, float halfWidth, float tilt, float phase,
               const Color& color) {
    const int first = draw.Count();
    const float cosine = std::cos(tilt), sine = std::sin(tilt);
    for (int k = 0; k <= Sections; ++k) {
        const float part = static_cast<float>(k) / Sections, turn = 2 * Pi * part + phase;
        const float along = (part - 0.5f) * length, sway = 0.13f * length * std::sin(turn);
        const float half = halfWidth * (0.25f + 0.75f * std::abs(std::cos(0.75f * turn)));
        const float shine = std::clamp(0.3f * std::max(std::cos(turn), 0.0f), 0.0f, 1.0f);
        for (const float side : {-1.0f, 1.0f}) {
            const float across = sway + side * half;
            draw.Vertex(center + Vector2(across * cosine - along * sine, along * cosine + across * sine),
                        Mix(color, {1, 1, 1, color.a}, shine));
        }
    }
    draw.JoinRows(first, 2);
}

}  // namespace

void UIWinConfetti::Play() {
    startedAt = engine::Clock::UnscaledTime();
    if (!Material()) SetMaterial(engine::Material::Create(SmoothEdges));
    SetTakesTouches(false);
    Object().SetActive(true);
    MarkVerticesDirty();
}

void UIWinConfetti::BuildMesh(engine::Mesh& mesh) {
    const engine::Rect all = GetTransform().LocalRect();
    if (all.width <= 0 || all.height <= 0) return;
    const float left = all.x, right = all.x + all.width, bottom = all.y, top = all.y + all.height;
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() - startedAt);
    const float intro = std::clamp(time / 0.3f, 0.0f, 1.0f), slowIntro = std::clamp(2 * time, 0.0f, 1.0f);
    EffectMesh draw(mesh);

    for (int i = 0; i < Pieces; ++i) {
        const auto number = static_cast<float>(i);
        const float period = 3.5f + 2 * SeededNumber(i + 17);
        const float fall = Repeat(time + SeededNumber(i + 31) * period, period) / period,
                    turn = number + 7 * fall;
        const float size = 5 + 5 * SeededNumber(i + 77);
        draw.Add({.center = {Between(left + 20, right - 20, SeededNumber(i + 1)) + 35 * std::sin(turn),
                             Between(top + 25, bottom - 25, fall)},
                  .radius = {size * (0.22f + 0.78f * std::abs(std::cos(number + 14 * fall))), 0.48f * size},
                  .color = Palette[i % 8].WithAlpha(0.85f * intro * Envelope(fall, 0.08f, 0.2f)),
                  .corners = 4,
                  .rim = 1,
                  .axis = AxisOf(turn),
                  .between = true});
    }
    MarkEdges(mesh, 0, 4);
    const int ribbons = draw.Count();
    for (int i = 0; i < Ribbons; ++i) {
        const auto number = static_cast<float>(i);
        const float period = 4.5f + 2.5f * SeededNumber(i + 310);
        const float fall = Repeat(time + SeededNumber(i + 350) * period, period) / period;
        const float phase = number + time * (1.8f + SeededNumber(i + 370));
        AddRibbon(draw,
                  {Between(left + 30, right - 30, (number + 0.5f) / Ribbons) + 30 * std::sin(0.7f * phase),
                   Between(top + 100, bottom - 100, fall)},
                  55 + 60 * SeededNumber(i + 430), 4 + 3 * SeededNumber(i + 470),
                  0.7f * std::sin(0.5f * phase), phase,
                  Palette[(i + 2) % 8].WithAlpha(0.85f * intro * Envelope(fall, 0.06f, 0.15f)));
    }
    MarkSides(mesh, ribbons);
    const int sparkles = draw.Count();
    for (int i = 0; i < Sparkles; ++i) {
        const float swell = Repeat(0.4f * time + SeededNumber(i + 120));
        const float pulse = std::pow(std::sin(Pi * swell), 3.0f);
        draw.Star({Between(left + 35, right - 35, SeededNumber(i + 260)),
                   Between(bottom + 0.25f * all.height, top - 35, SeededNumber(i + 200)) + 24 * swell},
                  7 + 5 * slowIntro * pulse, 0.22f, {1, 0.9f, 0.46f, 0.85f * slowIntro * pulse},
                  AxisOf(0.12f * time + static_cast<float>(i)));
    }
    MarkEdges(mesh, sparkles, 8);
}

}  // namespace Zantor
