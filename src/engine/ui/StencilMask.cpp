/*
 * Holds the showGraphic flag and marks the tree of the scene's DrawList when the mask is switched
 * on or off or the flag changes.
 */
#include "engine/ui/StencilMask.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"

namespace engine {
namespace {
ZANTOR_CLASS(StencilMask, "StencilMask");
}

void StencilMask::SetShowGraphic(bool show) {
    // Setting the same value again does not mark the tree.
    if (show == showGraphic_) return;
    showGraphic_ = show;
    DrawList::Of(Object().GetScene()).MarkTree();
}

void StencilMask::Bind(Binder& bind) {
    bind("showGraphic", showGraphic_);
}
void StencilMask::OnEnabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}
void StencilMask::OnDisabled() {
    DrawList::Of(Object().GetScene()).MarkTree();
}

}  // namespace engine
