#include "ui/widgets/UpDownAnim.h"

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/Motion.h"

namespace Zantor {

ZANTOR_CLASS(UpDownAnim, "UpDownAnim");

void UpDownAnim::OnUpdate() {
    engine::Transform& transform = GetTransform();
    const float height = startPos + (endPos - startPos) * ThereAndBack(elapsed_, 1);
    transform.SetAnchoredPosition({transform.AnchoredPosition().x, height});
    elapsed_ += engine::Clock::Delta();
}

void UpDownAnim::Bind(engine::Binder& bind) {
    bind("startPos", startPos);
    bind("endPos", endPos);
}

}  // namespace Zantor
