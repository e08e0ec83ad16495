// Lets an image's sprite cover its whole rectangle at the sprite's own proportions, as a photograph is cut to
// fill a frame. It is the mark of a square's background picture, and brings the weather over it.
#pragma once
#include "engine/ui/MeshModifier.h"

namespace engine {
class Image;
}

namespace Zantor {

class UIImageCover : public engine::MeshModifier {
public:
    // Adds one where there is none. Nothing happens without an image.
    static void Apply(engine::Image* image);

    // Cuts the picture in a mesh that fills the image's rectangle.
    static void Cover(engine::Mesh& mesh, const engine::Image& image);

    void ModifyMesh(engine::Mesh& mesh) override;
    void OnEnabled() override;
};

}  // namespace Zantor
