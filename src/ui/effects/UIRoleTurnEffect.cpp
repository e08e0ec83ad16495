/*
 * Runs the effect of a turn on the picture of the parent object: its scale, a glow along a rounded
 * outline, a light with a trail, sparks, and a sweep that another component draws. SetCurrentTurn
 * starts and ends it, and enabling or disabling the object resumes or clears it in between.
 * OnUpdate moves one clock, _elapsed, from which scale, glow and orbit are derived; only the
 * sparks carry a state of their own. The outline has to be up to date before anything is placed on
 * it or sized by it, so UpdateOutline comes first.
 */
#include "ui/effects/UIRoleTurnEffect.h"

#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Image.h"
#include "foundation/config/GameConst.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"
#include "ui/widgets/UIImageSweepLight.h"

namespace Zantor {

ZANTOR_CLASS(UIRoleTurnEffect, "UIRoleTurnEffect");

using engine::Color;
using engine::Vector2;

namespace {

constexpr float EntranceDuration = 0.55f, EntrancePop = 0.035f, BreathPeriod = 2.6f, BreathScale = 0.03f;
constexpr int EntranceParticles = 24;
constexpr float GlowAlpha = 0.32f, GlowWidth = 13;
constexpr float SweepWidth = 0.682f, SweepAngle = -135, SweepDuration = 2, SweepInterval = 3;
constexpr float OrbitPeriod = 11.35f, OrbitTrailLength = 0.3f, OrbitIntensity = 0.76f, PearlTint = 0.397f;
constexpr float OrbitWidth = 10;  // can be seen from the other side of the table
// Sparks each second, and units each second on a card of the reference size. With lives of at most
// 1.3 seconds, about 21 from the trail and the 24 of the entrance stay well within Capacity.
constexpr float EmissionRate = 16, ParticleSpeed = 24;

// The card in its picture, which has some air around it.
constexpr float CardAir = 24, CornerRadius = 44;
constexpr Vector2 ReferenceSize{474, 447};  // of the card that the sizes here are meant for

// Share 0 keeps the colour and 1 gives white; the alpha replaces the colour's own.
Color Whiter(const Color& color, float share, float alpha) {
    return Mix(color, {1, 1, 1, 1}, share).WithAlpha(alpha);
}

void AddGlow(EffectMesh& draw, Vector2 center, float size, const Color& color, bool star) {
    draw.Add(
        {.center = center, .radius = {size, size}, .color = color, .corners = 8, .notch = star ? 0.32f : 1});
}

// With a halo.
void AddSpark(EffectMesh& draw, Vector2 center, float size, const Color& color) {
    AddGlow(draw, center, size * 2.8f, color.WithAlpha(0.18f * color.a), false);
    AddGlow(draw, center, size, color, true);
}

}  // namespace

void UIRoleTurnEffect::OnCreated() {
    MeshGraphic::OnCreated();
    SetTakesTouches(false);
    SetMaskable(false);  // the glow reaches over the card's edge
    // Needs a parent that has an image; everything below uses both without asking.
    engine::SceneObject& card = *Object().Parent();
    _picture = card.Get<engine::Image>();
    // Taken once, before the effect scales the card. Each later scale is a multiple of this one,
    // so pops and breaths cannot add up.
    _baseScale = card.GetTransform().LocalScale();
}

void UIRoleTurnEffect::OnEnabled() {
    MeshGraphic::OnEnabled();
    // The turn may have begun, or gone on, while the object was disabled. _elapsed is kept, so the
    // effect continues from there and no entrance sparks are emitted.
    if (_turnActive) ShowEffect();
}

void UIRoleTurnEffect::OnDisabled() {
    // Gives the picture its scale back but leaves _turnActive, by which OnEnabled knows that it
    // has to resume.
    HideEffect();
    MeshGraphic::OnDisabled();
}

void UIRoleTurnEffect::ConfigureForRole(int roleId) {
    constexpr engine::Color FrogGlow{177 / 255.0f, 1, 137 / 255.0f, 1};
    const auto& colors = GameConst::PlayerTexColors2;
    // Roles count from 1 and colours from 0. An unknown role or the same one again changes
    // nothing; the initial 0 is no valid role, so the first valid call gets through.
    if (roleId < 1 || roleId == _configuredRoleId || roleId > static_cast<int>(colors.size())) return;
    _configuredRoleId = roleId;
    // Seeded by the role, so a role gets the same row of random numbers each time it is
    // configured.
    _random.Seed(static_cast<std::uint64_t>(roleId));
    glowColor = (roleId == 1 ? FrogGlow : colors[static_cast<std::size_t>(roleId - 1)]).WithAlpha(1);
    // A running sweep was given the old colour, so it has to be configured again. The other parts
    // read glowColor when they are drawn.
    if (_turnActive && IsActiveAndEnabled()) StartSweep();
    MarkVerticesDirty();
}

void UIRoleTurnEffect::SetCurrentTurn(bool active) {
    if (active == _turnActive) return;
    _turnActive = active;
    if (!active) return HideEffect();
    // Set even when the object is disabled, so that the entrance begins at zero once it is
    // enabled.
    _elapsed = _emitRemainder = 0;
    if (!IsActiveAndEnabled()) return;
    ShowEffect();
    // Has to come before Emit, which sizes the sparks by _effectScale.
    UpdateOutline();
    for (int i = 0; i < EntranceParticles; ++i) Emit(true);
    ApplyScale();
    MarkVerticesDirty();
}

void UIRoleTurnEffect::ShowEffect() {
    StartSweep();
    MarkVerticesDirty();
}

void UIRoleTurnEffect::StartSweep() {
    auto& sweep = _picture->Object().GetOrAdd<UIImageSweepLight>();
    // Switched off before enabling, so that the start is left to PlaySweep, after the look has
    // been set.
    sweep.SetPlayOnEnable(false);
    sweep.SetEnabled(true);
    sweep.ConfigureAppearance(Whiter(glowColor, 0.25f, 0.215f), SweepWidth, 1, SweepAngle, SweepDuration,
                              SweepInterval);
    sweep.PlaySweep();
}

// Also called when no turn is active, from OnDisabled, so it has to work from any state.
void UIRoleTurnEffect::HideEffect() {
    _emitRemainder = 0;
    _count = 0;
    _picture->GetTransform().SetLocalScale(_baseScale);
    // Only looked up and not added: a card that never had a turn gets no sweep from being hidden.
    if (auto* sweep = _picture->Object().Get<UIImageSweepLight>()) {
        sweep->StopSweep();
        sweep->SetEnabled(false);
    }
    MarkVerticesDirty();
}

void UIRoleTurnEffect::OnUpdate() {
    // Out of sight everything stands still, including _elapsed, and goes on from there later.
    if (!_turnActive || !engine::DrawList::IsSeen(*this)) return;
    // After a hitch it goes on where it was.
    const auto seconds = std::min(static_cast<float>(engine::Clock::UnscaledDelta()), 0.05f);
    _elapsed += seconds;
    UpdateOutline();
    ApplyScale();
    // Before the emission, so that new sparks are first drawn at age 0.
    MoveSparks(seconds);
    // Fractions are carried over: at 60 frames a second each adds about 0.27, which makes a spark
    // roughly every fourth frame. The limit of 0.05 seconds adds at most 0.8, so a frame never
    // emits more than one.
    _emitRemainder += seconds * EmissionRate;
    const float whole = std::floor(_emitRemainder);
    _emitRemainder -= whole;
    for (int left = static_cast<int>(whole); left > 0; --left) Emit(false);
    MarkVerticesDirty();
}

float UIRoleTurnEffect::Breath() const {
    // Runs from 0 to 1 and back, beginning at 0 and reaching 1 after half a period, 1.3 seconds.
    return 0.5f - 0.5f * std::cos(2 * std::numbers::pi_v<float> * _elapsed / BreathPeriod);
}

float UIRoleTurnEffect::OrbitPhase() const {
    return Repeat(_elapsed / OrbitPeriod);
}

// It swells a little over its size, settles, and then breathes.
void UIRoleTurnEffect::ApplyScale() {
    constexpr float Smallest = 0.97f, SwellPart = 0.55f;
    const float part = std::clamp(_elapsed / EntranceDuration, 0.0f, 1.0f);
    const float left = 1 - part / SwellPart;
    // Rises from 0.97 to 1.035 in the first 0.3 seconds, slowing down, then eases to 1. Both
    // halves give 1.035 where they meet, so there is no jump.
    const float entrance = part < SwellPart
                               ? Smallest + (1 + EntrancePop - Smallest) * (1 - left * left * left)
                               : 1 + EntrancePop * (1 - SmoothStep((part - SwellPart) / (1 - SwellPart)));
    // Breath is already at about 0.38 when the entrance ends. Fading it in over 0.4 seconds keeps
    // the card from jumping.
    const float breathes = std::clamp((_elapsed - EntranceDuration) / 0.4f, 0.0f, 1.0f);
    _picture->GetTransform().SetLocalScale(_baseScale * (entrance + breathes * BreathScale * Breath()));
}

// --- The outline

void UIRoleTurnEffect::UpdateOutline() {
    const engine::Rect rect = GetTransform().LocalRect();
    // The tighter side decides: a card of 237 by 447 gives 0.5. The lower limit keeps an empty
    // rectangle from giving zero.
    _effectScale = std::max(std::min(rect.width / ReferenceSize.x, rect.height / ReferenceSize.y), 0.01f);
    // From the card's middle to the centres of its corner arcs; for the reference size that is 169
    // by 155.5.
    const Vector2 reach = rect.Size() / 2.0f - (CardAir + CornerRadius);
    for (std::size_t i = 0; i < _outline.size(); ++i) {
        const std::size_t number = i / CornerPoints;
        const auto corner = static_cast<float>(number);
        const float part = static_cast<float>(i % CornerPoints) / (CornerPoints - 1);
        // Each corner turns a quarter clockwise: the first from 180 to 90 degrees, the next from
        // 90 to 0. The straight sides need no points, since the last normal of a corner equals the
        // first of the next.
        const float angle = std::numbers::pi_v<float> * (1 - (corner + part) / 2);
        const Vector2 out(std::cos(angle), std::sin(angle));
        const Vector2 side(corner == 0 || corner == 3 ? -1 : 1, corner < 2 ? 1 : -1);
        _outline[i] = {rect.Center() + side * reach + out * CornerRadius, out};
    }
    _perimeter = 0;
    // The last edge leads back to the first point, so the lengths cover the closed outline.
    for (std::size_t i = 0; i < _outline.size(); ++i) {
        const Vector2 edge = _outline[(i + 1) % _outline.size()].at - _outline[i].at;
        _edgeLengths[i] = std::hypot(edge.x, edge.y);
        _perimeter += _edgeLengths[i];
    }
}

// Goes by length and not by point number; otherwise the light would crawl through the corners and
// race along the sides. The normal is mixed without being normalised, which shortens it by less
// than one percent between two points of a corner.
UIRoleTurnEffect::OutlinePoint UIRoleTurnEffect::SampleOutline(float phase) const {
    float distance = Repeat(phase) * _perimeter;
    for (std::size_t i = 0; i < _outline.size(); ++i) {
        const float length = _edgeLengths[i];
        if (distance > length) {
            distance -= length;
            continue;
        }
        const OutlinePoint &from = _outline[i], &to = _outline[(i + 1) % _outline.size()];
        const float part = distance / std::max(length, 0.001f);
        return {glm::mix(from.at, to.at, part), glm::mix(from.normal, to.normal, part)};
    }
    // Reached when rounding leaves a rest after the last edge, and that edge ends at this point.
    return _outline[0];
}

// --- Sparks

void UIRoleTurnEffect::MoveSparks(float seconds) {
    // The pace of the light plus a little, in rounds per second. On the reference card it is 0.088
    // + 24 / 1574, about 0.103.
    const float drift = 1 / OrbitPeriod + ParticleSpeed * _effectScale / std::max(_perimeter, 1.0f);
    // Backwards, because a dead spark is replaced by the last living one. That one has a higher
    // number and has been moved already, so none is skipped or moved twice.
    for (int i = _count - 1; i >= 0; --i) {
        Spark& spark = _sparks[static_cast<std::size_t>(i)];
        spark.age += seconds;
        if (spark.age >= spark.lifetime)
            spark = _sparks[static_cast<std::size_t>(--_count)];
        else
            spark.phase = Repeat(spark.phase + seconds * spark.speed * drift);
    }
}

// At the turn's start anywhere, later from the trail of the light.
void UIRoleTurnEffect::Emit(bool entrance) {
    // When full, the new spark is dropped and the living ones stay.
    if (_count >= Capacity) return;
    Spark& spark = _sparks[static_cast<std::size_t>(_count++)];
    spark.phase = Repeat(entrance ? _random.Value() : OrbitPhase() - _random.Range(0.0f, OrbitTrailLength));
    spark.lane = _random.Range(-2.0f, 4.0f);
    spark.speed = _random.Range(0.8f, 1.2f);
    spark.lifetime = _random.Range(0.7f, 1.3f);
    spark.size = 1.25f * _effectScale * _random.Range(2.0f, 4.5f);
    spark.age = 0;
}

// --- Drawing

// The card's colour with some of the rainbow in it, which drifts along the outline.
engine::Color UIRoleTurnEffect::PearlColor(float phase) const {
    constexpr float Saturation = 0.32f;
    // Falls along the outline with time, so the colours drift against the light's direction, once
    // round in about 29 seconds.
    const float hue = 6 * Repeat(phase + _elapsed * 0.035f);
    const auto channel = [&](float peak) {
        const float far = std::abs(Repeat(hue - peak + 3, 6) - 3);  // from its peak, around the wheel
        // Full up to a distance of 1 from the peak and 0.68 from 2 on. At hue 0 red is 1 while
        // green and blue are 0.68.
        return 1 - Saturation * std::clamp(far - 1, 0.0f, 1.0f);
    };
    return Mix(glowColor, {channel(0), channel(2), channel(4), glowColor.a}, PearlTint);
}

void UIRoleTurnEffect::BuildMesh(engine::Mesh& mesh) {
    if (!_turnActive) return;
    EffectMesh draw(mesh);
    const float fresh = 1 - std::clamp(_elapsed / EntranceDuration, 0.0f, 1.0f);
    // Starts at 0.32 * 0.6 + 0.45, about 0.64, and after the entrance breathes between 0.19 and
    // 0.32.
    const float alpha = std::clamp(GlowAlpha * (0.6f + 0.4f * Breath()) + 0.45f * fresh * fresh, 0.0f, 1.0f);
    const float reach = GlowWidth * _effectScale * (1 + 0.6f * fresh * fresh);
    // Outwards only: on the card's own outline it would look like dirt.
    for (std::size_t i = 0; i <= _outline.size(); ++i) {
        const OutlinePoint& point = _outline[i % _outline.size()];
        draw.Vertex(point.at, glowColor.WithAlpha(alpha));
        draw.Vertex(point.at + point.normal * reach, glowColor.WithAlpha(0));
    }
    // Joins from vertex 0, so the glow has to be the first thing in the mesh.
    draw.JoinRows(0, 2);
    DrawOrbit(draw);
    DrawSparks(draw);
}

// It runs beside the ink: over it the light would only turn it grey.
void UIRoleTurnEffect::DrawOrbit(EffectMesh& draw) const {
    constexpr int Pieces = 32;
    const float head = OrbitPhase(), width = OrbitWidth * _effectScale;
    const auto place = [&](const OutlinePoint& point) { return point.at + point.normal * (0.7f * width); };
    const auto band = [&](float half, float white, float strength) {
        const int first = draw.Count();
        for (int i = 0; i <= Pieces; ++i) {
            // Part is 0 at the tail's end and 1 at the head, and its square fades the tail:
            // halfway a quarter is left. The phase may be negative, which SampleOutline and
            // PearlColor wrap.
            const float part = static_cast<float>(i) / Pieces, phase = head - (1 - part) * OrbitTrailLength;
            const OutlinePoint point = SampleOutline(phase);
            const engine::Color color =
                Whiter(PearlColor(phase), white, strength * OrbitIntensity * part * part);
            draw.Vertex(place(point) - point.normal * half, color.WithAlpha(0));
            draw.Vertex(place(point), color);
            draw.Vertex(place(point) + point.normal * half, color.WithAlpha(0));
        }
        draw.JoinRows(first, 3);
    };
    // From the widest to the narrowest, so that the whitish core lies on top of the halo.
    band(2.6f * width, 0, 0.16f);
    band(width, 0, 0.55f);
    band(0.24f * width, 0.7f, 0.85f);
    AddSpark(draw, place(SampleOutline(head)), 1.2f * width, Whiter(PearlColor(head), 0.75f, OrbitIntensity));
}

void UIRoleTurnEffect::DrawSparks(EffectMesh& draw) const {
    for (int i = 0; i < _count; ++i) {
        const Spark& spark = _sparks[static_cast<std::size_t>(i)];
        const OutlinePoint place = SampleOutline(spark.phase);
        const float part = spark.age / spark.lifetime;
        // Fades in within 0.08 seconds and out over its whole life, so neither birth nor removal
        // shows as a jump.
        const float alpha = std::min(spark.age / 0.08f, 1.0f) * (1 - part);
        AddSpark(draw, place.at + place.normal * (spark.lane * _effectScale), spark.size * (1 - 0.35f * part),
                 Mix({1, 1, 1, 1}, PearlColor(spark.phase), part).WithAlpha(alpha));
    }
}

}  // namespace Zantor
