#include "ui/widgets/LotteryItem.h"

#include "engine/scene/SceneObject.h"

namespace Zantor {

ZANTOR_CLASS(LotteryItem, "LotteryItem");

void LotteryItem::Init(int itemIndex, int selectedIndex) {
    index = itemIndex;
    Refresh(selectedIndex);
}

void LotteryItem::Refresh(int selectedIndex) {
    bgTransform->GetTransform().SetLocalPosition({0, selectedIndex == index ? 45 : 0, 0});
}

void LotteryItem::Bind(engine::Binder& bind) {
    bind("bgTransform", bgTransform);
}

}  // namespace Zantor
