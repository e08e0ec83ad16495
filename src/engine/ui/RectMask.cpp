/*
 * Works out the upright screen box of a padded rectangle, and marks the scene's draw tree whenever
 * the mask goes on or off.
 */
#include "engine/ui/RectMask.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"

namespace engine {
namespace {
ZANTOR_CLASS(RectMask, "RectMask");
}

Rect RectMask::ScreenRect() const {
    const Transform& transform = GetTransform();
    Rect rect = transform.LocalRect();
    Vector2 min(rect.x + padding_.left, rect.y + padding_.bottom);
    // Padding wider than the rectangle leaves an empty box, not a negative one: with width 100,
    // left 70 and right 50, both edges stand at 70.
    Vector2 max(std::max(rect.Right() - padding_.right, min.x), std::max(rect.Top() - padding_.top, min.y));
    Vector2 lowest(1e9f), highest(-1e9f);
    for (Vector2 corner : {min, Vector2(min.x, max.y), max, Vector2(max.x, min.y)}) {
        Vector2 point(transform.ToWorld({corner, 0}));
        lowest = glm::min(lowest, point);
        highest = glm::max(highest, point);
    }
    return {lowest.x, lowest.y, highest.x - lowest.x, highest.y - lowest.y};
}

void RectMask::Bind(Binder& bind) {
    bind("padding", padding_);
}
void RectMask::OnEnabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}
void RectMask::OnDisabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}

}  // namespace engine
