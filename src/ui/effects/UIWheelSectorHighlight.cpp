/*
 * Draws a piece of a ring with soft edges in the colour of the graphic. The setters store their
 * values and ask for a new mesh; BuildMesh then spans a grid over the piece and lets the alpha of
 * each point fall towards its edges. Angles are in degrees, counted from the right against the
 * clock.
 */
#include "ui/effects/UIWheelSectorHighlight.h"

#include <cmath>
#include <numbers>

#include "engine/scene/SceneObject.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIWheelSectorHighlight, "UIWheelSectorHighlight");

using engine::Vector2;

void UIWheelSectorHighlight::Bind(engine::Binder& bind) {
    MeshGraphic::Bind(bind);
    bind("centerAngle", centerAngle);
    bind("sectorAngle", sectorAngle);
    bind("innerRadiusRatio", innerRadiusRatio);
    bind("edgeInset", edgeInset);
    bind("featherWidth", featherWidth);
}

void UIWheelSectorHighlight::SetSector(float center, float width) {
    centerAngle = center;
    sectorAngle = width;
    MarkVerticesDirty();
}

void UIWheelSectorHighlight::SetFeatherWidth(float width) {
    width = std::max(width, 0.0f);
    if (std::exchange(featherWidth, width) != width) MarkVerticesDirty();
}

// Rows lie across the ring, from one straight edge to the other; most of their points are in the soft parts.
void UIWheelSectorHighlight::BuildMesh(engine::Mesh& mesh) {
    constexpr int Steps = 48, RadialPointCount = 10, Half = RadialPointCount / 2;
    constexpr float Radians = std::numbers::pi_v<float> / 180;
    const engine::Rect rect = GetTransform().LocalRect();
    const float whole = std::min(rect.width, rect.height) / 2;
    const float outer = whole - edgeInset, inner = edgeInset + innerRadiusRatio * whole;
    if (outer <= inner) return;
    // At most half the ring's breadth, so that the two soft parts don't cross: between 65 and 195
    // it is 65 at most.
    const float feather = std::min(featherWidth, (outer - inner) / 2);
    const auto fade = [&](float depth) { return feather > 0 ? SmoothStep(depth / feather) : 1; };

    EffectMesh draw(mesh);
    for (int step = 0; step <= Steps; ++step) {
        const float across = 2 * static_cast<float>(step) / Steps - 1;
        for (int j = 0; j < RadialPointCount; ++j) {
            // Five points cross the inner soft part and five the outer; the one wide cell between
            // them is the evenly lit middle.
            const float radius =
                j < Half ? inner + feather * static_cast<float>(j) / (Half - 1)
                         : outer - feather * static_cast<float>(RadialPointCount - 1 - j) / (Half - 1);
            // The gap at the straight edges is a length, so its angle grows towards the centre:
            // for 5 it is 30 degrees at a radius of 10, but about 3 at 100.
            const float inset = std::asin(std::clamp(edgeInset / std::max(radius, 0.001f), 0.0f, 1.0f));
            const float half = sectorAngle / 2 * Radians;
            const float turn = across * std::max(half - inset, 0.0f);
            // The distance to the nearer straight edge, less the gap. In the first and last row it
            // comes to 0, so the fade starts from nothing there.
            const float side = radius * std::sin(half - std::abs(turn)) - edgeInset;
            const float angle = centerAngle * Radians + turn;
            draw.Vertex(
                rect.Center() + Vector2(std::cos(angle), std::sin(angle)) * radius,
                Color().WithAlpha(Color().a * fade(side) * fade(std::min(radius - inner, outer - radius))));
        }
    }
    draw.JoinRows(0, RadialPointCount);
}

}  // namespace Zantor
