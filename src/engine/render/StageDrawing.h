// What a stage last was told to draw, as the graphics card takes it. It waits in the stage's texture until a
// window shows that.
#pragma once
#include <memory>
#include <vector>

#include "engine/render/Material.h"
#include "engine/render/SolidMesh.h"

namespace engine {

struct StageDrawing {
    struct Body {
        std::shared_ptr<const SolidMesh> mesh;
        std::shared_ptr<Material> material;
        unsigned materialVersion;
        Matrix4 place;
        bool operator==(const Body&) const = default;
    };
    std::vector<Body> bodies;
    Matrix4 camera{1.0f};       // from the stage to -1 to 1
    Vector3 light{0, 1, 0};     // the way towards it
    float line = 0;             // how thick a line of 1 is
    int width = 0, height = 0;  // how much of the texture is drawn, from its lower left corner
    bool operator==(const StageDrawing&) const = default;
};

}  // namespace engine
