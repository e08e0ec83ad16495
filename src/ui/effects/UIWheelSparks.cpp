#include "ui/effects/UIWheelSparks.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/scene/SceneObject.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIWheelSparks, "UIWheelSparks");

using engine::Clock;
using engine::Color;
using engine::Random;
using engine::Vector2;

namespace {

float Within(Vector2 range) {
    return Random::Range(range.x, range.y);
}

void AddGlow(EffectMesh& draw, Vector2 center, Vector2 direction, float length, float width,
             const Color& color) {
    draw.Add({.center = center, .radius = {length, width}, .color = color, .corners = 8, .axis = direction});
}

}  // namespace

void UIWheelSparks::Bind(engine::Binder& bind) {
    MeshGraphic::Bind(bind);
    bind("pointer", pointer);
    bind("contactPoint", contactPoint);
    bind("contactOffset", contactOffset);
    bind("emissionRate", emissionRate);
    bind("speedRange", speedRange);
    bind("lifetimeRange", lifetimeRange);
    bind("sizeRange", sizeRange);
    bind("spreadAngle", spreadAngle);
    bind("gravity", gravity);
    bind("trailLength", trailLength);
    bind("contactGlowSize", contactGlowSize);
    bind("hotColor", hotColor);
    bind("emberColor", emberColor);
}

void UIWheelSparks::SetSpinStrength(float value) {
    strength = std::clamp(value, 0.0f, 1.0f);
}

void UIWheelSparks::Stop(bool clearImmediately) {
    strength = emissionRemainder = 0;
    if (clearImmediately) count = 0;
    MarkVerticesDirty();
}

void UIWheelSparks::OnDisabled() {
    Stop(true);
    MeshGraphic::OnDisabled();
}

void UIWheelSparks::OnLateUpdate() {
    if (strength <= 0 && count == 0) return;
    const engine::Transform& place = pointer->GetTransform();
    const engine::Rect rect = place.LocalRect();
    const Vector2 begin = Vector2(rect.x, rect.y) + rect.Size() * contactPoint + contactOffset;
    contact = Vector2(GetTransform().ToLocal(place.ToWorld({begin, 0})));

    // After a hitch they go on where they were.
    const auto seconds = std::min(static_cast<float>(Clock::Delta()), 0.05f);
    for (int i = count - 1; i >= 0; --i) {
        Spark& spark = sparks[static_cast<std::size_t>(i)];
        spark.age += seconds;
        if (spark.age >= spark.lifetime) {
            spark = sparks[static_cast<std::size_t>(--count)];
            continue;
        }
        spark.velocity.y -= gravity * seconds;
        spark.position += spark.velocity * seconds;
    }
    emissionRemainder += seconds * emissionRate * strength;
    const float whole = std::floor(emissionRemainder);
    emissionRemainder -= whole;
    for (int left = std::min(static_cast<int>(whole), Capacity - count); left > 0; --left) Emit();
    MarkVerticesDirty();
}

void UIWheelSparks::Emit() {
    const float angle = Random::Range(-spreadAngle, spreadAngle) * std::numbers::pi_v<float> / 180;
    const float side = Random::Range(0.0f, 1.0f) < 0.5f ? -1.0f : 1.0f;
    const Vector2 jitter = Random::InsideUnitCircle() * 3.0f;
    const float speed = Within(speedRange) * (0.4f + 0.6f * strength);
    Spark& spark = sparks[static_cast<std::size_t>(count++)];
    spark = {contact + jitter, Vector2(side * std::cos(angle), std::sin(angle)) * speed, 0,
             std::max(Within(lifetimeRange), 0.05f), std::max(Within(sizeRange), 0.1f)};
}

void UIWheelSparks::BuildMesh(engine::Mesh& mesh) {
    EffectMesh draw(mesh);
    if (strength > 0) {
        const float pulse = 0.8f + 0.2f * static_cast<float>(std::sin(57 * Clock::Time()));
        AddGlow(draw, contact, {1, 0}, contactGlowSize * pulse, contactGlowSize * 0.7f,
                emberColor.WithAlpha(emberColor.a * 0.4f * strength));
        AddGlow(draw, contact, {1, 0}, contactGlowSize * 0.45f, contactGlowSize * 0.3f,
                hotColor.WithAlpha(hotColor.a * pulse * strength));
    }
    for (int i = 0; i < count; ++i) {
        const Spark& spark = sparks[static_cast<std::size_t>(i)];
        const float part = std::clamp(spark.age / spark.lifetime, 0.0f, 1.0f), left = 1 - part;
        engine::Color color = Mix(hotColor, emberColor, part);
        color.a *= left * left;
        const float speed = std::hypot(spark.velocity.x, spark.velocity.y);
        const Vector2 direction = speed > 0.00001f ? spark.velocity / speed : Vector2(0, 0);
        const float streak = spark.size + std::min(trailLength, speed * 0.035f);
        AddGlow(draw, spark.position, direction, streak * 1.3f, spark.size * 2.5f,
                color.WithAlpha(color.a * 0.25f));
        AddGlow(draw, spark.position, direction, streak, spark.size, color);
    }
}

}  // namespace Zantor
