/*
 * Draws chasing lights and a pulsing outline for the cells of a wheel, in its own mesh and on a
 * clock of its own. Begin sets the clock to zero and lets the lights run, Finish notes the time of
 * the stop, and BuildMesh derives everything else from those two values and the state of the
 * wheel. OnUpdate asks for a new mesh while the effect can be seen, so the picture after a stop
 * also ends without a further call.
 */
#include "ui/effects/UIPrisonWheelFx.h"

#include <cmath>
#include <numbers>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"
#include "engine/ui/Image.h"
#include "led/sequences/LuckyWheelBoardFill.h"
#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"
#include "ui/widgets/LuckyWheelItem.h"
#include "ui/widgets/LuckyWheelParent.h"

namespace Zantor {

ZANTOR_CLASS(UIPrisonWheelFx, "UIPrisonWheelFx");

using engine::Color;
using engine::Vector2;

namespace {

// Seconds after the stop: the chosen cell keeps its lights and outline for the first time, and the
// ring flies off within the second.
constexpr float ShownSeconds = 1.5f, FlashSeconds = 0.55f;

Color AsColor(RGBColor color) {
    return {static_cast<float>(color.R) / 255, static_cast<float>(color.G) / 255,
            static_cast<float>(color.B) / 255, 1};
}

}  // namespace

void UIPrisonWheelFx::Bind(engine::Binder& bind) {
    // The wheel is set here alone, and the base class has to bind its own fields too.
    MeshGraphic::Bind(bind);
    bind("wheel", wheel);
}

void UIPrisonWheelFx::Begin() {
    clock = 0;
    // Far enough back that the time since the stop is at least 100 seconds, well past
    // ShownSeconds, so nothing counts as just stopped.
    stoppedAt = -100;
    rolling = true;
}

void UIPrisonWheelFx::Finish() {
    rolling = false;
    stoppedAt = clock;
}

void UIPrisonWheelFx::ResetFx() {
    stoppedAt = -100;
    rolling = false;
    MarkVerticesDirty();
}

void UIPrisonWheelFx::OnUpdate() {
    // The clock runs on while the effect is out of sight, so a stop that nobody sees still runs
    // out. The unscaled time keeps it independent of the game's speed.
    clock += static_cast<float>(engine::Clock::UnscaledDelta());
    if (engine::DrawList::IsSeen(*this)) MarkVerticesDirty();
}

// Walks a rounded square in units of the cell, side by side with the arc that ends each side, and
// maps the point found by the cell's edges. The outline lies 0.03 outside the cell. Part 0 gives
// (0.13, 1.03), the left end of the upper side; part 0.25 is 0.74 of side plus 0.25 of arc
// further, at (1.03, 0.87).
Vector2 UIPrisonWheelFx::Cell::OutlinePoint(float part) const {
    constexpr float Radius = 0.16f, Arc = Radius * std::numbers::pi_v<float> / 2;
    constexpr float Left = -0.03f + Radius, Right = 1.03f - Radius, Bottom = Left, Top = Right;
    constexpr struct {
        Vector2 corner, way;  // the middle of the arc at its end, and where the side leads
        float length;
    } Sides[] = {{{Right, Top}, {1, 0}, Right - Left},
                 {{Right, Bottom}, {0, -1}, Top - Bottom},
                 {{Left, Bottom}, {-1, 0}, Right - Left},
                 {{Left, Top}, {0, 1}, Top - Bottom}};
    const auto place = [&](Vector2 at) { return origin + horizontal * at.x + vertical * at.y; };
    float distance = Repeat(part) * (2 * (Right - Left) + 2 * (Top - Bottom) + 4 * Arc);
    for (const auto& side : Sides) {
        // The side's direction turned left, which points out of the cell because the walk is
        // clockwise.
        const Vector2 outward(-side.way.y, side.way.x);
        if (distance <= side.length)
            return place(side.corner + outward * Radius - side.way * (side.length - distance));
        distance -= side.length;
        if (distance <= Arc) {
            const float angle = distance / Radius;
            return place(side.corner + (outward * std::cos(angle) + side.way * std::sin(angle)) * Radius);
        }
        distance -= Arc;
    }
    return place(Sides[3].corner + Vector2(-Radius, 0));
}

void UIPrisonWheelFx::BuildMesh(engine::Mesh& mesh) {
    constexpr int Lights = 20;
    const float since = clock - stoppedAt;
    // Without this the lights of the chosen cell would stay for good after a stop.
    if (!rolling && (since < 0 || since >= ShownSeconds)) return;
    EffectMesh draw(mesh);
    const auto& items = wheel->Items();
    for (std::size_t slot = 0; slot < items.size(); ++slot) {
        const engine::Image* background = items[slot] ? items[slot]->Background() : nullptr;
        if (!background || !background->Object().IsActiveInHierarchy()) continue;
        const engine::Transform& frame = items[slot]->GetTransform();
        const engine::Rect rect = frame.LocalRect();
        // The cells have transforms of their own, so their corners go through world space into
        // this mesh's space. Three corners are enough, even for a turned or scaled cell.
        const auto corner = [&](float x, float y) {
            return Vector2(GetTransform().ToLocal(frame.ToWorld({x, y, 0})));
        };
        const Vector2 origin = corner(rect.x, rect.y);
        const Cell cell{origin, corner(rect.Right(), rect.y) - origin, corner(rect.x, rect.Top()) - origin};

        const engine::Color base = AsColor(LuckyWheelBoardFill::GetPrisonSlotColor(static_cast<int>(slot)));
        const engine::Color light = Mix(base, {1, 1, 1, 1}, 0.35f);
        // Read anew for each mesh, so the wheel has to keep its index after the stop for as long
        // as the lights are shown.
        const bool chosen = static_cast<int>(slot) == wheel->HighlightedIndex();
        if (chosen) DrawOutline(draw, cell, base, since);
        if (!chosen && !rolling) continue;
        for (int i = 0; i < Lights; ++i) {
            const float part = static_cast<float>(i) / Lights;
            // The pattern goes round 1.6 times a second, and each slot is shifted by 0.17 of a
            // round from the one before.
            const float behind = 1 - Repeat(0.17f * static_cast<float>(slot) + part - 1.6f * clock);
            // The fourth power keeps few lights bright: at 0.5 the result is 0.18 + 0.82 / 16,
            // about 0.23. After the stop all lights of the chosen cell are fully lit.
            const float shown = rolling ? 0.18f + 0.82f * behind * behind * behind * behind : 1;
            const Vector2 at = cell.OutlinePoint(part);
            draw.Glow(at, 12, base.WithAlpha(0.42f * shown), 12);
            draw.Add(
                {.center = at, .radius = {4, 4}, .color = light.WithAlpha(shown), .corners = 12, .rim = 1});
        }
    }
}

void UIPrisonWheelFx::DrawOutline(EffectMesh& draw, const Cell& cell, const engine::Color& base,
                                  float since) const {
    constexpr int Pieces = 96;
    const Vector2 middle = cell.origin + (cell.horizontal + cell.vertical) * 0.5f;
    // A band along the outline, this wide to either side and then fading out.
    const auto band = [&](float scale, float half, float fade, float alpha) {
        const engine::Color color = base.WithAlpha(alpha), gone = base.WithAlpha(0);
        const auto at = [&](int i) {
            return middle + (cell.OutlinePoint(static_cast<float>(i) / Pieces) - middle) * scale;
        };
        const int first = draw.Count();
        // One step more than there are pieces, so that the last row falls on the first and closes
        // the band.
        for (int i = 0; i <= Pieces; ++i) {
            // The direction comes from both neighbours. At the ends they lie outside 0 to 1, and
            // OutlinePoint wraps them round.
            const Vector2 way = at(i + 1) - at(i - 1);
            const Vector2 outward = Vector2(-way.y, way.x) / std::max(std::hypot(way.x, way.y), 0.001f);
            draw.Vertex(at(i) - outward * (half + fade), gone);
            draw.Vertex(at(i) - outward * half, color);
            draw.Vertex(at(i) + outward * half, color);
            draw.Vertex(at(i) + outward * (half + fade), gone);
        }
        draw.JoinRows(first, 4);
    };
    // While rolling it is steady; afterwards it swings between 0.35 and 0.95, about four times in
    // the 1.5 seconds.
    const float shown = rolling ? 0.8f : 0.65f + 0.3f * std::sin(17 * since);
    band(1, 0, 18, 0.5f * shown);
    band(1, 4, 1, shown);
    // The ring grows from the cell's middle to about 1.18 times the outline while its alpha falls
    // from 0.8 to 0.
    if (!rolling && since < FlashSeconds) band(1 + 0.32f * since, 2, 1, 0.8f * (1 - since / FlashSeconds));
}

}  // namespace Zantor
