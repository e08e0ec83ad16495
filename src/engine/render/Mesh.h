// What a graphic is drawn from: vertices in the space of its own rectangle, and triangles between them.
//
// Coordinates of textures run from (0, 0), the lower left corner, to (1, 1). A shader sees all four
// components; pictures use the first two, the others are free for mesh modifiers.
#pragma once
#include <cstdint>
#include <cstring>
#include <vector>

#include "engine/core/Vectors.h"

namespace engine {

// Eight bits a channel, straight alpha.
struct Color32 {
    std::uint8_t r = 255, g = 255, b = 255, a = 255;

    Color32() = default;
    Color32(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    Color32(const Color& color);
    operator Color() const { return {r / 255.0f, g / 255.0f, b / 255.0f, a / 255.0f}; }
    bool operator==(const Color32& other) const { return std::memcmp(this, &other, sizeof other) == 0; }
};

struct Vertex {
    Vector2 position{0, 0};
    Color32 color;
    Vector4 uv{0, 0, 0, 0};

    bool LooksLike(const Vertex& other) const {  // wherever it stands
        return color == other.color && uv == other.uv;
    }
};

class Mesh {
public:
    std::vector<Vertex> vertices;
    std::vector<std::uint32_t> triangles;  // three numbers of vertices each

    void Clear();
    bool IsEmpty() const { return triangles.empty(); }
    int VertexCount() const { return static_cast<int>(vertices.size()); }

    void AddVertex(const Vertex& vertex) { vertices.push_back(vertex); }
    void AddVertex(Vector2 position, Color32 color, Vector2 uv = {0, 0}) {
        vertices.emplace_back(position, color, Vector4(uv, 0, 0));  // in place: copying would take longer
    }
    void AddTriangle(int a, int b, int c);
    void AddQuad(const Rect& place, const Rect& uv, Color32 color);
};

}  // namespace engine
