/*
 * Builds a stretched, fully transparent image on a canvas of its own at the first need, and from
 * then on only switches it on and off.
 */
#include "diagnostics/InputBlocker.h"

#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

namespace Zantor {

void InputBlocker::Set(const engine::Component& panel, bool blocks) {
    constexpr int AboveAllCanvases = 0x7fff;
    // Unblocking before the first block creates nothing.
    if (!object_ && blocks) {
        engine::Scene& scene = panel.Object().GetScene();
        object_ = &scene.CreateRect(name_, &panel.Object());
        object_->Add<engine::Canvas>().SetSortingOrder(AboveAllCanvases);
        engine::SceneObject& block = scene.CreateRect("Block", &*object_);
        block.GetTransform().Stretch();
        block.Add<engine::Image>().SetColor({0, 0, 0, 0});
    }
    if (object_) object_->SetActive(blocks);
}

}  // namespace Zantor
