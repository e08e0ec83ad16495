/*
 * Draws a dark mesh over the widget's rectangle with a rounded opening in it. SetHole turns the
 * target's rectangle into this widget's space, and FitToPicture narrows it to the clear middle
 * that MiddleOf finds in the sprite. The result rests in hole_ and holeRadius_, from which
 * BuildMesh later makes four quads around the opening and four corner pieces inside it. Since the
 * target itself isn't kept, SetHole has to be called again when it moves or grows.
 */
#include "ui/widgets/UIGuideHoleMask.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace Zantor {

using engine::Rect;
using engine::Vector2;
using engine::Vector3;

namespace {

ZANTOR_CLASS(UIGuideHoleMask, "UIGuideHoleMask");

// Alpha up to and including this counts as clear, so a faint haze still belongs to the middle.
constexpr int AlphaThreshold = 8;

Rect Between(Vector2 low, Vector2 high) {
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}
Vector2 High(const Rect& rect) {
    return {rect.x + rect.width, rect.y + rect.height};
}

}  // namespace

void UIGuideHoleMask::SetHole(engine::Transform* target) {
    // Comes before the return for null, as taking the window away needs a new mesh too.
    MarkVerticesDirty();
    hole_.reset();
    holeRadius_ = {0, 0};
    if (!target) return;
    const Rect rect = target->LocalRect();
    Vector2 low(1e9f), high(-1e9f);
    // A turned target needs its four corners: the window is the upright box around them. A square
    // of 100 turned by 45 degrees gives about 141 by 141.
    for (const Vector2 corner : {Vector2(rect.x, rect.y), Vector2(rect.x, High(rect).y), High(rect),
                                 Vector2(High(rect).x, rect.y)}) {
        const auto point = Vector2(GetTransform().ToLocal(target->ToWorld(Vector3(corner, 0))));
        low = glm::min(low, point);
        high = glm::max(high, point);
    }
    hole_ = Between(low, high);
    FitToPicture(*target);
    // Borders wider than the target leave a negative size. Without a hole BuildMesh covers
    // everything.
    if (hole_->width <= 0 || hole_->height <= 0) hole_.reset();
}

// The borders of a sliced picture keep their size, so the window keeps its distance from the edges.
void UIGuideHoleMask::FitToPicture(const engine::Transform& target) {
    const auto* image = target.Object().Get<engine::Image>();
    const auto sprite = image ? image->GetSprite() : nullptr;
    if (!sprite || !hole_) return;
    const Rect hole = *hole_;
    // A frame grows and settles over many frames; its picture stays the same.
    static std::weak_ptr<engine::Sprite> known;
    static std::optional<Middle> middle;
    // The search over the pixels runs again when the sprite differs from the last one. This memory
    // is shared by all masks and holds one sprite, weakly, so it doesn't keep it alive. An empty
    // result is remembered as well.
    if (known.lock() != sprite) {
        known = sprite;
        middle = MiddleOf(*sprite);
    }
    // The plain rectangle remains, with radius 0, for which BuildMesh takes fallbackCornerRadius.
    if (!middle) return;
    const Vector2 size = hole.Size();
    const Vector2 low(middle->rect.x, middle->rect.y), high = High(middle->rect);
    if (image->Type() == engine::ImageType::Sliced) {
        const float scale = image->BorderScale() * target.LocalScale().x;
        const Vector2 pixels = sprite->Size() * scale;
        holeRadius_ = pixels * middle->radius;
        // Distances from the edges count in scaled sprite pixels here. With a sprite of 100
        // pixels, a middle from 0.2 to 0.8 and scale 1, a target from 0 to 300 gets a window from
        // 20 to 280.
        hole_ = Between(Vector2(hole.x, hole.y) + pixels * low, High(hole) - pixels * (1.0f - high));
    } else {
        holeRadius_ = size * middle->radius;
        // A stretched picture scales its middle along: the same 0.2 to 0.8 gives 60 to 240.
        hole_ = Between(Vector2(hole.x, hole.y) + size * low, Vector2(hole.x, hole.y) + size * high);
    }
}

std::optional<UIGuideHoleMask::Middle> UIGuideHoleMask::MiddleOf(const engine::Sprite& sprite) {
    const int width = static_cast<int>(sprite.Size().x), height = static_cast<int>(sprite.Size().y);
    auto isClear = [&](int x, int y) { return sprite.PixelAt(x, y).a <= AlphaThreshold; };
    const int startX = static_cast<int>(std::nearbyint((width - 1) * 0.5)),
              startY = static_cast<int>(std::nearbyint((height - 1) * 0.5));
    // The size is tested first, so that no pixel of an empty sprite is read.
    if (width <= 0 || height <= 0 || !isClear(startX, startY)) return {};

    // All that hangs together with the middle.
    std::vector<bool> seen(static_cast<std::size_t>(width) * height);
    // A stack of its own instead of recursion: a large middle would nest calls too deeply.
    std::vector<std::pair<int, int>> open;
    auto visit = [&](int x, int y) {
        if (x < 0 || y < 0 || x >= width || y >= height) return;
        // The bounds check above must come first, for this index would wrap into a neighbouring
        // row. The reference writes through to seen.
        auto&& known = seen[static_cast<std::size_t>(y) * width + x];
        if (known || !isClear(x, y)) return;
        // Marked when it is put on the stack, not when taken off, so a pixel gets there once at
        // most.
        known = true;
        open.emplace_back(x, y);
    };
    int left = startX, right = startX, bottom = startY, top = startY;
    visit(startX, startY);
    while (!open.empty()) {
        const auto [x, y] = open.back();
        open.pop_back();
        left = std::min(left, x), right = std::max(right, x);
        bottom = std::min(bottom, y), top = std::max(top, y);
        visit(x + 1, y), visit(x - 1, y), visit(x, y + 1), visit(x, y - 1);
    }
    // Round corners leave the ends of its lowest row and first column filled.
    int x = left, y = bottom;
    while (x <= right && !isClear(x, bottom)) ++x;
    while (y <= top && !isClear(left, y)) ++y;
    const Vector2 all(width, height);
    // The way along the edge to the first clear pixel is the radius: with left at 10 and the first
    // clear one at 18 it is 8, or 0.08 of a width of 100.
    const Vector2 radius(x > right ? 0 : x - left, y > top ? 0 : y - bottom);
    // The last pixel belongs to the middle, hence + 1: pixels 10 to 89 of 100 become 0.1 to 0.9.
    return Middle{Between(Vector2(left, bottom) / all, Vector2(right + 1, top + 1) / all), radius / all};
}

void UIGuideHoleMask::BuildMesh(engine::Mesh& mesh) {
    const Rect all = GetTransform().LocalRect();
    const Vector2 allLow(all.x, all.y), allHigh = High(all);
    Rect hole;
    if (hole_)
        hole = Between(glm::clamp(Vector2(hole_->x, hole_->y), allLow, allHigh),
                       glm::clamp(High(*hole_), allLow, allHigh));
    // A hole wholly outside the rectangle has been clamped to no width or height and ends here
    // too.
    if (hole.width <= 0 || hole.height <= 0) return AddQuad(mesh, all);

    const Vector2 low(hole.x, hole.y), high = High(hole);
    // The side strips take the full height, the other two just the hole's width. Overlapping quads
    // would lay a translucent colour twice.
    AddQuad(mesh, Between(allLow, {low.x, allHigh.y}));
    AddQuad(mesh, Between({high.x, allLow.y}, allHigh));
    AddQuad(mesh, Between({low.x, high.y}, {high.x, allHigh.y}));
    AddQuad(mesh, Between({low.x, allLow.y}, {high.x, low.y}));

    // Beyond half the hole, opposite corner pieces would run into each other.
    auto fitting = [&](Vector2 radius) { return glm::clamp(radius, Vector2(0), hole.Size() / 2.0f); };
    Vector2 radius = fitting(holeRadius_);
    if (radius.x <= 0 || radius.y <= 0) radius = fitting(fallbackCornerRadius);
    if (radius.x <= 0 || radius.y <= 0) return;
    // Enlarging may exceed the half again, so it is fitted once more: 8 + 1.5 gives 9.5, but stays
    // 8 in a hole 16 wide and high.
    radius = fitting(radius + roundedCornerOverdraw);
    AddCorner(mesh, low, {1, 1}, radius);
    AddCorner(mesh, {high.x, low.y}, {-1, 1}, radius);
    AddCorner(mesh, high, {-1, -1}, radius);
    AddCorner(mesh, {low.x, high.y}, {1, -1}, radius);
}

void UIGuideHoleMask::AddQuad(engine::Mesh& mesh, const Rect& rect) const {
    // A hole that touches the edge leaves an empty strip on that side.
    if (rect.width <= 0 || rect.height <= 0) return;
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    const Vector2 high = High(rect);
    for (const Vector2 corner :
         {Vector2(rect.x, rect.y), Vector2(rect.x, high.y), high, Vector2(high.x, rect.y)})
        mesh.AddVertex(corner, Color(), {0, 0});
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first + 2, first + 3, first);
}

// What lies between the corner and the arc.
void UIGuideHoleMask::AddCorner(engine::Mesh& mesh, Vector2 corner, Vector2 inwards, Vector2 radius) const {
    const int segments = std::max(roundedCornerSegments, 1);
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    // For corner (0, 0), inwards (1, 1) and radius 10 the centre is (10, 10), and the arc runs
    // from (0, 10) to (10, 0).
    const Vector2 centre = corner + inwards * radius;
    mesh.AddVertex(corner, Color(), {0, 0});
    for (int i = 0; i <= segments; ++i) {
        const float angle = glm::half_pi<float>() * static_cast<float>(i) / static_cast<float>(segments);
        mesh.AddVertex(centre - inwards * radius * Vector2(std::cos(angle), std::sin(angle)), Color(),
                       {0, 0});
        // A fan around the corner, which is vertex first: first + i is the previous point of the
        // arc, first + i + 1 the one just added.
        if (i > 0) mesh.AddTriangle(first, first + i, first + i + 1);
    }
}

void UIGuideHoleMask::Bind(engine::Binder& bind) {
    MeshGraphic::Bind(bind);
    bind("roundedCornerSegments", roundedCornerSegments);
    bind("roundedCornerOverdraw", roundedCornerOverdraw);
    bind("fallbackCornerRadius", fallbackCornerRadius);
}

}  // namespace Zantor
