// The soft shadow that a square's card throws.
#pragma once
#include "engine/ui/MeshModifier.h"

namespace engine {
class Image;
}

namespace Zantor {

class UIPlotCardShadow : public engine::MeshModifier {
public:
    static void Attach(engine::Image* image);  // nothing without one

    void ModifyMesh(engine::Mesh& mesh) override;
};

}  // namespace Zantor
