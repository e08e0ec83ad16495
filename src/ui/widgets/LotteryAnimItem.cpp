#include "ui/widgets/LotteryAnimItem.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {

ZANTOR_CLASS(LotteryAnimItem, "LotteryAnimItem");

void LotteryAnimItem::Step() {
    fromX_ = GetTransform().AnchoredPosition().x;
    targetX -= PlaceWidth;
    if (targetX < leftmostPosition) targetX = rightmostPosition;
}

void LotteryAnimItem::OnUpdate() {
    elapsed_ += engine::Clock::Delta();
    engine::Transform& transform = GetTransform();
    const float way = std::min(elapsed_ / SecondsPerPlace, 1.0f);
    transform.SetAnchoredPosition({fromX_ + (targetX - fromX_) * way, transform.AnchoredPosition().y});
    if (way < 1) return;
    elapsed_ -= SecondsPerPlace;
    Step();
}

void LotteryAnimItem::Bind(engine::Binder& bind) {
    bind("rightmostPosition", rightmostPosition);
    bind("leftmostPosition", leftmostPosition);
    bind("targetX", targetX);
}

}  // namespace Zantor
