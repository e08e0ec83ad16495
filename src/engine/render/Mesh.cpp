#include "engine/render/Mesh.h"

#include <algorithm>
#include <cmath>

namespace engine {

Color32::Color32(const Color& color) {
    auto byte = [](float channel) {
        return static_cast<std::uint8_t>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
    };
    r = byte(color.r);
    g = byte(color.g);
    b = byte(color.b);
    a = byte(color.a);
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
