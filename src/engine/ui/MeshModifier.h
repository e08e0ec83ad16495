// Changes the mesh of the graphic on the same object each time that is built: moves vertices, writes texture
// coordinates, replaces or empties the triangles. Modifiers run in component order while they are enabled.
#pragma once
#include "engine/render/Mesh.h"
#include "engine/scene/Component.h"

namespace engine {

class Graphic;

class MeshModifier : public Component {
public:
    virtual void ModifyMesh(Mesh& mesh) = 0;

    Graphic* GetGraphic() const;

    // Whoever overrides these calls them too: the graphic is rebuilt.
    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace engine
