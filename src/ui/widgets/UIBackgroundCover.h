// Crops a background picture so that it covers its rectangle without being stretched. On an image that has a
// UIImageCover, too, that one does it.
#pragma once
#include "engine/ui/MeshModifier.h"

namespace Zantor {

class UIBackgroundCover : public engine::MeshModifier {
public:
    void ModifyMesh(engine::Mesh& mesh) override;
};

}  // namespace Zantor
