#include "ui/widgets/LookAt.h"

#include <algorithm>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {

using engine::Vector2;

void LookAt(engine::SceneObject& figure, const engine::Vector3& place) {
    constexpr float HeadHeight = 430;                  // above the feet, in the figure's units
    constexpr Vector2 Farthest{14, 8}, Far{500, 200};  // what is so far away turns the face so much
    constexpr float Follow = 8;
    const auto* view = figure.Get<engine::SkeletonGraphic>();
    if (!view || !view->Figure()) return;
    const engine::Vector3 way = place - figure.GetTransform().ToWorld({0, HeadHeight, 0});
    const Vector2 target = Farthest * glm::clamp(Vector2(way) / Far, -1.0f, 1.0f);
    const float part = std::min(1.0f, Follow * engine::Clock::UnscaledDelta());
    for (const char* name : {"eyes", "mouth", "bill"}) {
        const int face = view->Figure()->Data().FindPart(name);
        if (face < 0) continue;
        Vector2& move = view->Figure()->Change(face).move;
        move += (target - move) * part;
    }
}

}  // namespace Zantor
