/*
 * Draws a fountain of sparks and a single burst of rays round another object, as a function of the
 * time since Show. BuildMesh first takes the object's middle and size into its own space and
 * leaves them in middle and radius, which both drawing methods read. OnUpdate renews the mesh in
 * every frame and hides the effect once the object is gone or inactive.
 */
#include "ui/effects/UIRentHouseGlow.h"

#include <numbers>

#include "engine/core/Clock.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIRentHouseGlow, "UIRentHouseGlow");

using engine::Vector2;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

void Dot(EffectMesh& draw, Vector2 center, float radius, const engine::Color& tint) {
    draw.Glow(center, radius, tint, 10);
}

void Star(EffectMesh& draw, Vector2 center, float size, float rotation, const engine::Color& tint) {
    draw.Add({.center = center,
              .radius = {size, size},
              .color = tint,
              .corners = 8,
              .rim = 0.8f,
              .notch = 0.19f,
              .axis = {std::cos(rotation), std::sin(rotation)}});
}

}  // namespace

// A second call moves the effect to the new target and starts it over, rays included.
void UIRentHouseGlow::Show(engine::SceneObject& target) {
    house = &target;
    startedAt = engine::Clock::UnscaledTime();
    SetTakesTouches(false);
    SetMaskable(false);
    Object().SetActive(true);
    MarkVerticesDirty();
}

void UIRentHouseGlow::Hide() {
    // Cleared first, so that BuildMesh draws nothing even if a mesh is still asked for.
    house = nullptr;
    Object().SetActive(false);
}

void UIRentHouseGlow::OnUpdate() {
    if (house && house->IsActiveInHierarchy())
        MarkVerticesDirty();
    else
        Hide();
}

void UIRentHouseGlow::BuildMesh(engine::Mesh& mesh) {
    if (!house) return;
    const engine::Transform& place = house->GetTransform();
    const engine::Rect rect = place.LocalRect();
    const auto here = [&](Vector2 point) {
        // The house may lie elsewhere in the scene with another scale, so points go through world
        // space.
        return Vector2(GetTransform().ToLocal(place.ToWorld(engine::Vector3(point, 0))));
    };
    middle = here(rect.Center());
    const Vector2 edge = here({rect.x + rect.width, rect.Center().y});
    // Half the width of the house as seen here, kept between 55 and 110 so that tiny and huge
    // pictures get a usable burst.
    radius = std::clamp(std::hypot(edge.x - middle.x, edge.y - middle.y), 55.0f, 110.0f);

    EffectMesh draw(mesh);
    const auto time = static_cast<float>(engine::Clock::UnscaledTime() - startedAt);
    DrawSparks(draw, time);
    DrawRays(draw, time);
}

// They leave the house one after the other, sway, and after a pause rise again.
void UIRentHouseGlow::DrawSparks(EffectMesh& draw, float time) const {
    constexpr float GoldenAngle = 2.3999629f;
    for (int i = 0; i < 32; ++i) {
        const float age = time - 0.012f * static_cast<float>(i);
        // Each spark starts 0.012 seconds after the one before, so if this one has not begun, the
        // later ones have not either.
        if (age < 0) break;
        const auto kind = static_cast<float>(i % 4);
        // Four kinds live 0.78 to 1.05 seconds and then rest for 0.2. For kind 0 at age 0.9, u is
        // 0.9 / 0.78, over 1: it is in its pause.
        const float life = 0.78f + 0.09f * kind, u = Repeat(age, life + 0.2f) / life;
        if (u >= 1) continue;
        const float angle = GoldenAngle * static_cast<float>(i);
        // The distance from the middle grows quickly at first and slowly later, from 0.65 to 1.5
        // times the radius.
        const float way = 0.65f + 0.85f * (1 - (1 - u) * (1 - u));
        const Vector2 at{middle.x + radius * std::cos(angle) * way + u * 9 * std::sin(angle + 2 * Pi * u),
                         middle.y + 0.65f * radius * std::sin(angle) * way + 85 * u};
        const float size = (kind + 6) * (1 - 0.35f * u);
        // Appears within the first 12 percent of its life, stays below 0.52 and reaches 0 at the
        // end, so the jump back to the start is not seen.
        const float fade = SmoothStep(u / 0.12f) * (1 - (0.48f + 0.52f * SmoothStep(u)));
        const float alpha = (0.85f + 0.15f * std::sin(angle + 12 * u)) * fade;
        // Every third spark is nearly white, the others are golden.
        const engine::Color color(1, i % 3 ? 0.79f : 1, i % 3 ? 0.18f : 0.9f, alpha);
        Dot(draw, at, size * 2.4f, color.WithAlpha(alpha * 0.38f));
        Dot(draw, at, size, color);
        Dot(draw, at, size * 0.4f, {1, 1, 0.94f, alpha});
        if (i % 4 == 0) Star(draw, at, size * 1.65f, angle + 0.6f * u, {1, 0.98f, 0.76f, alpha});
    }
}

void UIRentHouseGlow::DrawRays(EffectMesh& draw, float time) const {
    for (int j = 0; j < 12; ++j) {
        // Three groups start 0.025 seconds apart and take 0.7 seconds. Time is not wrapped here,
        // so the rays come once for each Show.
        const float v = (time - 0.025f * static_cast<float>(j % 3)) / 0.7f;
        if (v < 0 || v >= 1) continue;
        const float angle = 2 * Pi * static_cast<float>(j) / 12 + 0.17f;
        const Vector2 direction{std::cos(angle), std::sin(angle)};
        const float shown = SmoothStep(v), way = 0.6f + 1.1f * (1 - (1 - v) * (1 - v) * (1 - v));
        const Vector2 head = middle + Vector2(radius * direction.x * way, 0.72f * radius * direction.y * way);
        const float size = (j % 3 == 0 ? 17.0f : 11.0f) * (1 - 0.45f * v);
        // Zero at both ends and greatest halfway: 0.1 * 0.5 * 0.65 * 0.5, about 0.016.
        const float alpha = 0.1f * shown * 0.65f * (1 - shown);
        // The tail is drawn from its far end, and the dots get stronger towards the head: factors
        // 0.12, 0.24 and 0.36.
        for (int back = 3; back >= 1; --back)
            Dot(draw, head - direction * (7.0f * static_cast<float>(back)), size * 0.45f,
                {1, 0.75f, 0.18f, alpha * 0.12f * static_cast<float>(4 - back)});
        Dot(draw, head, size * 1.8f, {1, 0.78f, 0.2f, alpha * 0.38f});
        Star(draw, head, size, angle + 0.8f * v, {1, 0.96f, 0.7f, alpha});
        Dot(draw, head, size * 0.3f, {1, 1, 1, alpha});
    }
}

}  // namespace Zantor
