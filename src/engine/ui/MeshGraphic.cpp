/*
 * Replaces the texture and marks the material dirty, unless it's already the one set.
 */
#include "engine/ui/MeshGraphic.h"

namespace engine {

void MeshGraphic::SetTexture(std::shared_ptr<Texture> texture) {
    if (texture == texture_) return;
    texture_ = std::move(texture);
    MarkMaterialDirty();
}

}  // namespace engine
