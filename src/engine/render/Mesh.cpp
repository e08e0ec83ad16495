#include "engine/render/Mesh.h"

#include <algorithm>
#include <bit>

namespace engine {

// As calls, rounding and clamping would take longer than all the rest, and whoever copies four bytes that
// were written one by one has to wait for them.
Color32::Color32(const Color& color) {
    auto byte = [](float channel) {
        // NOLINTNEXTLINE(bugprone-incorrect-roundings)
        return static_cast<std::uint32_t>(double{std::clamp(channel, 0.0f, 1.0f) * 255} + 0.5);
    };
    *this = std::bit_cast<Color32>(byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 |
                                   byte(color.a) << 24);
}

void Mesh::Clear() {
    vertices.clear();
    triangles.clear();
}

void Mesh::AddTriangle(int a, int b, int c) {
    for (int corner : {a, b, c}) triangles.push_back(static_cast<std::uint32_t>(corner));
}

void Mesh::AddQuad(const Rect& place, const Rect& uv, Color32 color) {
    int first = VertexCount();
    AddVertex({place.x, place.y}, color, {uv.x, uv.y});
    AddVertex({place.x, place.Top()}, color, {uv.x, uv.Top()});
    AddVertex({place.Right(), place.Top()}, color, {uv.Right(), uv.Top()});
    AddVertex({place.Right(), place.y}, color, {uv.Right(), uv.y});
    AddTriangle(first, first + 1, first + 2);
    AddTriangle(first + 2, first + 3, first);
}

}  // namespace engine
