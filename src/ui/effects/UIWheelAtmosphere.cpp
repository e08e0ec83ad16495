/*
 * Draws bulbs, two arcs and twelve stars round the object bound as the wheel, anew in each frame
 * in which it is seen. All of it follows from the unscaled clock, the spinning flag and the moment
 * of the last celebration; no bulb or star has a state of its own. BuildMesh measures the wheel in
 * its own space and passes the result on as a Ring.
 */
#include "ui/effects/UIWheelAtmosphere.h"

#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIWheelAtmosphere, "UIWheelAtmosphere");

using engine::Clock;
using engine::Vector2;

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float CelebrationSeconds = 1.2f, RimRadius = 0.525f;  // of the wheel's width

Vector2 Towards(float angle) {
    return {std::cos(angle), std::sin(angle)};
}

}  // namespace

void UIWheelAtmosphere::Bind(engine::Binder& bind) {
    MeshGraphic::Bind(bind);
    bind("wheel", wheel);
}

void UIWheelAtmosphere::Celebrate() {
    // Only the moment is noted; DrawBulbs works out the flare from it. A second call starts the
    // flare anew.
    celebrationAt = Clock::UnscaledTime();
}

void UIWheelAtmosphere::ResetEffect() {
    spinning = false;
    // Long past: even with the clock at 0, 100 s have gone by, far more than the 1.2 of a flare.
    celebrationAt = -100;
    MarkVerticesDirty();
}

void UIWheelAtmosphere::OnEnabled() {
    MeshGraphic::OnEnabled();
    SetTakesTouches(false);
    ResetEffect();
}

void UIWheelAtmosphere::OnUpdate() {
    if (engine::DrawList::IsSeen(*this)) MarkVerticesDirty();
}

void UIWheelAtmosphere::BuildMesh(engine::Mesh& mesh) {
    const engine::Transform& place = wheel->GetTransform();
    const engine::Rect rect = place.LocalRect();
    // Goes through the world, since the wheel has a transform of its own. If the wheel is turned,
    // the way to its rim turns too, but only its length is used, so the lights don't turn along.
    const auto here = [&](float right) {
        const Vector2 point = rect.Center() + Vector2(right * rect.width, 0);
        return Vector2(GetTransform().ToLocal(place.ToWorld(engine::Vector3(point, 0))));
    };
    const Vector2 center = here(0), way = here(RimRadius) - center;
    const float radius = std::hypot(way.x, way.y);
    if (radius < 1) return;
    const Ring ring{center, radius, radius / 450};

    const auto time = static_cast<float>(Clock::UnscaledTime());
    const float breath = 0.5f + 0.5f * std::sin(1.7f * time);
    EffectMesh draw(mesh);
    DrawBulbs(draw, ring, time, breath);
    DrawArcs(draw, ring, time, breath);
    for (int i = 0; i < 12; ++i) {
        // Steps of this angle spread the stars round the wheel without lining them up.
        constexpr float GoldenAngle = 2.39996f;
        const auto number = static_cast<float>(i);
        const float distance = 1.06f + 0.12f * SeededNumber(i);
        // The cut at 0 keeps a star dark for half of each wave, and the third power makes its
        // flash short: half a wave leaves an eighth.
        const float twinkle = std::max(std::sin(1.5f * time + 2 * number), 0.0f);
        draw.Star(center + Towards(number * GoldenAngle) * radius * distance,
                  ring.unit * (8 + 7 * SeededNumber(i + 50)), 0.24f,
                  {1, 0.91f, 0.5f, 0.8f * twinkle * twinkle * twinkle});
    }
}

void UIWheelAtmosphere::DrawBulbs(EffectMesh& draw, const Ring& ring, float time, float breath) const {
    constexpr int Bulbs = 48, GroupSize = 12;
    const auto since = static_cast<float>(Clock::UnscaledTime() - celebrationAt);
    // Rises from 0 to 1 at 0.6 s and falls back to 0, so the flare neither starts nor ends with a
    // jump.
    const float flare =
        since >= 0 && since < CelebrationSeconds ? std::sin(Pi * since / CelebrationSeconds) : 0;
    const float speed = spinning ? 1.65f : 0.65f, unit = ring.unit;
    for (int i = 0; i < Bulbs; ++i) {
        const auto number = static_cast<float>(i);
        const Vector2 at = ring.center + Towards(2 * Pi * number / Bulbs) * ring.radius;
        // One crest for each 12 bulbs, so four of them fit the 48 without a seam. It runs 0.65 *
        // 12 = 7.8 bulbs a second, and 19.8 while spinning.
        const float wave = std::max(std::sin(Pi * Repeat(number / GroupSize - time * speed)), 0.0f);
        // The flare fills only what the chase leaves dark, so the sum stays within 1: a chase of
        // 0.2 with a flare of 0.5 gives 0.6.
        const float chase = std::pow(wave, 5.0f), lit = chase + flare * (1 - chase);
        const float shown = 0.16f + 0.84f * lit, bulb = unit * (9 + 3 * lit + breath);
        draw.Glow(at, unit * (38 + 8 * breath), {1, 0.57f, 0.05f, 0.75f * shown}, 20);
        draw.Glow(at, unit * 21, {1, 0.84f, 0.25f, shown}, 20);
        draw.Add({.center = at, .radius = {bulb, bulb}, .color = {1, 0.94f, 0.65f, shown}, .rim = 1});
        draw.Glow(at, 0.6f * bulb, {1, 1, 1, shown}, 20);
    }
}

// Bands of light, each brightest in its middle.
void UIWheelAtmosphere::DrawArcs(EffectMesh& draw, const Ring& ring, float time, float breath) const {
    constexpr int Glows = 32;
    constexpr float Length = 0.65f, Distance = 1.035f;
    const float speed = spinning ? 2.5f : 0.8f;
    for (const float start : {0.0f, Pi}) {
        for (int i = 0; i < Glows; ++i) {
            const float part = static_cast<float>(i) / (Glows - 1);
            // The glows trail behind the head of the band over 0.65 radians, and the sine lets
            // both ends fade to nothing.
            draw.Glow(ring.center + Towards(start + time * speed - Length * part) * Distance * ring.radius,
                      ring.unit * 13, {1, 0.88f, 0.38f, (0.22f + 0.1f * breath) * std::sin(Pi * part)}, 20);
        }
    }
}

}  // namespace Zantor
