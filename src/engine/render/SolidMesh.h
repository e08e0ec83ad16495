// The surface of a body in space: triangles whose corners run clockwise when seen from outside. Only that
// side is drawn.
#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {

struct SolidMesh {
    struct Corner {
        Vector3 place, normal;
        Vector2 uv;
    };
    std::vector<Corner> corners;
    std::vector<std::uint32_t> triangles;  // three numbers of corners each

    // A square with edge 1 in the middle of x and y, seen from the front and covered by the whole texture.
    static std::shared_ptr<const SolidMesh> Square();

    // A cube with edge 1 whose edges are rounded by so much. Its texture has two rows of three squares, for
    // the faces of a die: 1 looks up, 2 to the viewer, 3 to the right, each opposite the one that makes
    // seven.
    static std::shared_ptr<const SolidMesh> Cube(float rounding);
};

}  // namespace engine
