// A graphic that draws itself, triangle by triangle:
//
//     void Ripples::BuildMesh(Mesh& mesh) {
//         mesh.AddVertex({0, 0}, Color32(255, 255, 255), {0, 0});
//         ...
//         mesh.AddTriangle(0, 1, 2);
//     }
//
// It builds when marked dirty. Whatever moves by itself calls MarkVerticesDirty in OnUpdate.
#pragma once
#include <memory>

#include "engine/ui/Graphic.h"

namespace engine {

class MeshGraphic : public Graphic {
public:
    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }
    void SetTexture(std::shared_ptr<Texture> texture);
    std::shared_ptr<Texture> MainTexture() const override { return texture_; }

private:
    std::shared_ptr<Texture> texture_;
};

}  // namespace engine
