#include "ui/widgets/SafeArea.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Screen.h"

namespace Zantor {

std::optional<engine::Rect> SafeArea::In(const engine::Transform& parent) {
    const auto& object = parent.Object();
    if (!object.GetInParents<engine::Canvas>()) return std::nullopt;
    const engine::Rect safe = engine::Screen::Of(object.GetScene()).SafeArea(), whole = parent.LocalRect();
    if (safe.width <= 0 || safe.height <= 0) return std::nullopt;
    const engine::Vector2 low(parent.ToLocal({safe.x, safe.y, 0}));
    const engine::Vector2 high(parent.ToLocal({safe.Right(), safe.Top(), 0}));
    const engine::Vector2 min = glm::max(low, engine::Vector2(whole.x, whole.y));
    const engine::Vector2 size = glm::min(high, engine::Vector2(whole.Right(), whole.Top())) - min;
    if (size.x <= 0 || size.y <= 0) return std::nullopt;
    return engine::Rect{min.x, min.y, size.x, size.y};
}

}  // namespace Zantor
