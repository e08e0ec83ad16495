#include "ui/panels/events/WheelEffects.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(WheelBulbs, "WheelBulbs");
ZANTOR_CLASS(WheelSparks, "WheelSparks");

using engine::Color;
using engine::Random;
using engine::Vector2;

namespace {

constexpr int BulbCount = 48, RunLength = 12, LitInRun = 5;
constexpr float BulbRadius = 388.5f;
constexpr Color BulbLight{1, 0.93f, 0.62f, 1}, BulbGlow{1, 0.82f, 0.36f, 0.5f};

constexpr float SparksPerSecond = 110, Gravity = 900, TrailLength = 34, GlowRadius = 22;
constexpr Color Ember{1, 0.72f, 0.25f, 1}, Hot{1, 0.97f, 0.82f, 1};

Color Faded(Color color, float alpha) {
    color.a *= alpha;
    return color;
}

}  // namespace

void WheelBulbs::Celebrate(bool celebrates) {
    celebrates_ = celebrates;
    MarkVerticesDirty();
}

void WheelBulbs::OnUpdate() {
    const float before = std::floor(at_);
    at_ = std::fmod(at_ + speed_ * static_cast<float>(engine::Clock::Delta()), static_cast<float>(BulbCount));
    if (std::floor(at_) != before) MarkVerticesDirty();
}

void WheelBulbs::BuildMesh(engine::Mesh& mesh) {
    EffectMesh draw(mesh);
    const int first = static_cast<int>(at_);
    for (int i = 0; i < BulbCount; ++i) {
        const int place = (i - first + BulbCount) % RunLength;
        const float light = celebrates_ ? 1 : place < LitInRun ? (place + 1.0f) / LitInRun : 0;
        if (light <= 0) continue;
        const float angle = -static_cast<float>(i) * 2 * std::numbers::pi_v<float> / BulbCount;
        const Vector2 center = Vector2(std::cos(angle), std::sin(angle)) * BulbRadius;
        draw.Glow(center, 24, Faded(BulbGlow, light), 12);
        draw.Add(
            {.center = center, .radius = {9, 9}, .color = Faded(BulbLight, light), .corners = 12, .rim = 1});
    }
}

void WheelSparks::Clear() {
    sparks_.clear();
    strength_ = due_ = 0;
    MarkVerticesDirty();
}

void WheelSparks::OnUpdate() {
    if (strength_ <= 0 && sparks_.empty()) return;
    const auto seconds = static_cast<float>(engine::Clock::Delta());
    for (Spark& spark : sparks_) {
        spark.age += seconds;
        spark.speed.y -= Gravity * seconds;
        spark.place += spark.speed * seconds;
    }
    std::erase_if(sparks_, [](const Spark& spark) { return spark.age >= spark.life; });
    for (due_ += strength_ * SparksPerSecond * seconds; due_ >= 1; --due_) {
        // The sectors pass to the right, and take them along.
        const float angle = Random::Range(-0.7f, 1.1f), speed = Random::Range(220.0f, 560.0f);
        sparks_.push_back({{0, 0},
                           Vector2(std::cos(angle), std::sin(angle)) * speed,
                           Random::Range(3.0f, 6.0f),
                           Random::Range(0.25f, 0.6f),
                           0});
    }
    MarkVerticesDirty();
}

void WheelSparks::BuildMesh(engine::Mesh& mesh) {
    EffectMesh draw(mesh);
    if (strength_ > 0) draw.Glow({0, 0}, 44, Faded(Ember, 0.7f * strength_));
    for (const Spark& spark : sparks_) {
        const float left = 1 - spark.age / spark.life;
        const float speed = std::max(1.0f, std::hypot(spark.speed.x, spark.speed.y));
        draw.Glow(spark.place, GlowRadius, Faded(Ember, 0.35f * left), 10);
        draw.Line(spark.place, spark.place - spark.speed * (TrailLength / speed), spark.width,
                  Faded(Hot, left), 0);
    }
}

}  // namespace Zantor
