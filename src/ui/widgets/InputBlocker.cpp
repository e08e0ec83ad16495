#include "ui/widgets/InputBlocker.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace Zantor {

void InputBlocker::Set(const engine::Component& owner, bool blocks) {
    if (blocks == static_cast<bool>(object_)) return;
    if (!blocks) return object_->Destroy();
    engine::Scene& scene = owner.Object().GetScene();
    object_ = &scene.CreateRect(name_, &owner.Object());
    object_->Add<engine::Canvas>().SetSortingOrder(order_);
    engine::SceneObject& block = scene.CreateRect("Block", &*object_);
    block.GetTransform().Stretch();
    block.Add<engine::Image>().SetColor({0, 0, 0, 0});
}

}  // namespace Zantor
