#include "engine/render/SolidMesh.h"

#include <glm/geometric.hpp>
#include <map>

namespace engine {

std::shared_ptr<const SolidMesh> SolidMesh::Square() {
    static const auto square = [] {
        auto mesh = std::make_shared<SolidMesh>();
        for (const Vector2 uv : {Vector2(0, 0), Vector2(0, 1), Vector2(1, 1), Vector2(1, 0)})
            mesh->corners.push_back({Vector3(uv - 0.5f, 0), {0, 0, -1}, uv});
        mesh->triangles = {0, 1, 2, 0, 2, 3};
        return mesh;
    }();
    return square;
}

std::shared_ptr<const SolidMesh> SolidMesh::Cube(float rounding) {
    static std::map<float, std::shared_ptr<const SolidMesh>> cubes;
    std::shared_ptr<const SolidMesh>& cube = cubes[rounding];
    if (cube) return cube;

    // Each face is a grid of lines, close together where it bends. A point of it is pushed out from the
    // nearest one of an inner box.
    constexpr int Bends = 5, Lines = 2 * Bends + 2;
    const float flat = 0.5f - rounding;
    float lines[Lines];
    for (int i = 0; i <= Bends; ++i) {
        const float angle = glm::radians(45.0f) * static_cast<float>(Bends - i) / Bends;
        lines[i] = -flat - rounding * std::tan(angle);
        lines[Lines - 1 - i] = -lines[i];
    }
    struct Face {
        Vector3 out, right, up;  // as seen from outside, standing on the face
    };
    constexpr Face Faces[] = {{{0, 1, 0}, {1, 0, 0}, {0, 0, 1}},  {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                              {{1, 0, 0}, {0, 0, 1}, {0, 1, 0}},  {{-1, 0, 0}, {0, 0, -1}, {0, 1, 0}},
                              {{0, 0, 1}, {-1, 0, 0}, {0, 1, 0}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, -1}}};
    auto mesh = std::make_shared<SolidMesh>();
    for (int face = 0; face < 6; ++face) {
        const auto& [out, right, up] = Faces[face];
        const Vector2 square(face % 3, 1 - face / 3);  // the upper row first
        const auto first = static_cast<std::uint32_t>(mesh->corners.size());
        for (float y : lines)
            for (float x : lines) {
                const Vector3 point = out * 0.5f + right * x + up * y;
                const Vector3 inner = glm::clamp(point, -flat, flat);
                const Vector3 normal = glm::normalize(point - inner);
                const Vector3 place = inner + normal * rounding;
                const Vector2 onFace(glm::dot(place, right), glm::dot(place, up));
                mesh->corners.push_back({place, normal, (square + onFace + 0.5f) / Vector2(3, 2)});
            }
        for (std::uint32_t y = 0; y + 1 < Lines; ++y)
            for (std::uint32_t x = 0; x + 1 < Lines; ++x) {
                const std::uint32_t low = first + y * Lines + x, high = low + Lines;
                for (std::uint32_t corner : {low, high, high + 1, low, high + 1, low + 1})
                    mesh->triangles.push_back(corner);
            }
    }
    return cube = mesh;
}

}  // namespace engine
