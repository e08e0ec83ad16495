/*
 * Marks the graphic on the same object for rebuilding when a modifier goes on or off, since either
 * changes the mesh.
 */
#include "engine/ui/MeshModifier.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Graphic.h"

namespace engine {

Graphic* MeshModifier::GetGraphic() const {
    return Object().Get<Graphic>();
}

void MeshModifier::OnEnabled() {
    if (Graphic* graphic = GetGraphic()) graphic->MarkVerticesDirty();
}
void MeshModifier::OnDisabled() {
    if (Graphic* graphic = GetGraphic()) graphic->MarkVerticesDirty();
}

}  // namespace engine
