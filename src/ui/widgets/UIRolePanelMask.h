// Cuts the child "quan" to the shape of its object's picture, with a soft edge. The StencilMask on the same
// object marks the shape; it is switched off while this does the cutting, and given back afterwards.
#pragma once
#include <memory>

#include "engine/ui/MeshModifier.h"

namespace engine {
class Image;
class Material;
class StencilMask;
}  // namespace engine

namespace Zantor {

class UIRolePanelMask : public engine::MeshModifier {
public:
    float inset = 2;       // how far inside the shape the edge lies
    float feather = 1.5f;  // how wide it fades

    void Bind(engine::Binder& bind) override;
    void ModifyMesh(engine::Mesh& mesh) override {}
    void OnEnabled() override;
    void OnLateUpdate() override { Refresh(); }
    void OnDisabled() override;

private:
    void Refresh();
    void DescribeShape(const engine::Image& shape);

    engine::Ref<engine::Image> _quan;
    std::shared_ptr<engine::Material> _material, _original;
    std::shared_ptr<engine::Material> _cut;  // draws what is left of the panel, once for each shape
    engine::Ref<engine::StencilMask> _mask;
    bool _maskWasEnabled = false, _showWasEnabled = false;
};

}  // namespace Zantor
