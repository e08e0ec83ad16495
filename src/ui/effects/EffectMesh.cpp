#include "ui/effects/EffectMesh.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "ui/effects/EffectMath.h"

namespace Zantor {
namespace {

using engine::Color;
using engine::Color32;
using engine::Vector2;

// So many directions around, the first one to the right. Hundreds of discs in every frame ask for the same.
const std::vector<Vector2>& Around(int corners) {
    static std::vector<std::vector<Vector2>> known;
    const auto number = static_cast<std::size_t>(corners);
    if (known.size() <= number) known.resize(number + 1);
    std::vector<Vector2>& directions = known[number];
    for (int i = static_cast<int>(directions.size()); i < corners; ++i) {
        const float angle =
            2 * std::numbers::pi_v<float> * static_cast<float>(i) / static_cast<float>(corners);
        directions.emplace_back(std::cos(angle), std::sin(angle));
    }
    return directions;
}

// None for points that lie together: what is drawn along it can't be seen then.
Vector2 Direction(Vector2 from, Vector2 to) {
    const Vector2 way = to - from;
    const float length = std::sqrt(way.x * way.x + way.y * way.y);
    return length > 0.00001f ? way / length : Vector2(0, 0);
}

}  // namespace

void EffectMesh::KeepWithin(const engine::Rect& rect) {
    keeps_ = true;
    bounds_ = rect;
}

void EffectMesh::LieOn(const engine::Rect& place, const engine::Rect& uv) {
    lies_ = place.width > 0 && place.height > 0;
    place_ = place;
    uv_ = uv;
}

void EffectMesh::Put(Vector2 position, Color32 color) {
    if (keeps_)
        position =
            glm::clamp(position, Vector2(bounds_.x, bounds_.y), Vector2(bounds_.Right(), bounds_.Top()));
    Vector2 uv(0, 0);
    if (lies_) {
        const Vector2 share = (position - Vector2(place_.x, place_.y)) / place_.Size();
        uv = Vector2(uv_.x, uv_.y) + uv_.Size() * glm::clamp(share, Vector2(0), Vector2(1));
    }
    mesh_.AddVertex(position, color, uv);
}

void EffectMesh::Vertex(Vector2 position, const Color& color) {
    Put(position, color);
}

void EffectMesh::Add(const Fan& fan) {
    const int corners = std::max(fan.corners, 3), middle = Count();
    const Vector2 along = fan.axis * fan.radius.x, across = Vector2(-fan.axis.y, fan.axis.x) * fan.radius.y;
    const std::vector<Vector2>& directions = Around(fan.between ? 2 * corners : corners);
    const Color32 rim = fan.color.WithAlpha(fan.color.a * fan.rim);
    Put(fan.center, fan.color);
    for (int i = 0; i < corners; ++i) {
        const Vector2 direction = directions[fan.between ? 2 * i + 1 : i] * (i % 2 == 1 ? fan.notch : 1.0f);
        Put(fan.center + along * direction.x + across * direction.y, rim);
        mesh_.AddTriangle(middle, middle + 1 + i, middle + 1 + (i + 1) % corners);
    }
}

void EffectMesh::Line(Vector2 from, Vector2 to, float width, const Color& color, float endAlpha) {
    const Vector2 way = Direction(from, to), side = Vector2(-way.y, way.x) * (width / 2);
    const Color32 end = color.WithAlpha(color.a * endAlpha);
    const int first = Count();
    Put(from - side, color);
    Put(from + side, color);
    Put(to - side, end);
    Put(to + side, end);
    JoinRows(first, 2);
}

void EffectMesh::SoftLine(Vector2 from, Vector2 to, float reach, const Color& color, float endAlpha) {
    if (reach <= 0) return;
    const Vector2 way = Direction(from, to), side = Vector2(-way.y, way.x) * reach;
    const Color32 gone = color.WithAlpha(0);
    const auto add = [&](Vector2 end, Color32 bright) {
        Put(end - side, gone);
        Put(end, bright);
        Put(end + side, gone);
    };
    const int first = Count();
    add(from, color);
    add(to, color.WithAlpha(color.a * endAlpha));
    JoinRows(first, 3);
}

void EffectMesh::JoinRows(int first, int columns) {
    for (int corner = first + columns; corner + 1 < Count(); ++corner) {
        if ((corner - first) % columns == columns - 1) continue;
        mesh_.AddTriangle(corner - columns, corner, corner + 1);
        mesh_.AddTriangle(corner - columns, corner + 1, corner - columns + 1);
    }
}

void TurnIntoShadow(engine::Mesh& mesh, const SoftShadow& look, float height) {
    const float scale = height / 500, alpha = ShadowCopyAlpha(look.opacity);
    const std::vector<std::uint32_t> shape = std::exchange(mesh.triangles, {});
    const int corners = mesh.VertexCount();
    for (Vector2 copy : ShadowCopies()) {
        const int first = mesh.VertexCount();
        for (int i = 0; i < corners; ++i) {
            engine::Vertex vertex = mesh.vertices[i];
            vertex.position += (look.offset + copy * look.softness) * scale;
            vertex.color = Color(0, 0, 0, alpha * static_cast<float>(vertex.color.a) / 255);
            vertex.uv.z = 0;
            vertex.uv.w = -1;  // no light falls on it
            mesh.AddVertex(vertex);
        }
        for (std::uint32_t corner : shape) mesh.triangles.push_back(first + corner);
    }
}

}  // namespace Zantor
