// Puts the shapes into a mesh that glows, sparks, rays, confetti and water are made of:
//
//     void UIWheelSparks::BuildMesh(engine::Mesh& mesh) {
//         EffectMesh draw(mesh);
//         draw.Glow(contact, 15, ember);
//         draw.Star(contact, 8, 0.2f, white);
//     }
//
// They need no texture: what is soft has an alpha that falls to nothing at the rim. What isn't here is a row
// of vertices, joined by JoinRows, or a triangle of the mesh itself.
#pragma once
#include "engine/render/Mesh.h"

namespace Zantor {

class EffectMesh {
public:
    explicit EffectMesh(engine::Mesh& mesh) : mesh_(mesh) {}

    // From here on what lies outside is drawn onto the rectangle's border.
    void KeepWithin(const engine::Rect& rect);
    // From here on each vertex takes the coordinates of the picture under it: `uv` covers the place.
    void LieOn(const engine::Rect& place, const engine::Rect& uv);

    // A middle with corners around it: discs, ellipses, stars, tumbling paper.
    struct Fan {
        engine::Vector2 center{0, 0};
        engine::Vector2 radius{1, 1};  // along its axis and across
        engine::Color color;
        int corners = 24;
        float rim = 0;               // the alpha of the corners, as a share of the middle's
        float notch = 1;             // how far out every second corner lies
        engine::Vector2 axis{1, 0};  // of length 1; without any length nothing can be seen
        bool between = false;  // the first corner lies half a step further: four of them are a rectangle
    };
    void Add(const Fan& fan);
    void Glow(engine::Vector2 center, float radius, const engine::Color& color, int corners = 24) {
        Add({.center = center, .radius = {radius, radius}, .color = color, .corners = corners});
    }
    // With four points; solid.
    void Star(engine::Vector2 center, float radius, float notch, const engine::Color& color,
              engine::Vector2 axis = {1, 0}) {
        Add({center, {radius, radius}, color, 8, 1, notch, axis});
    }

    // A band with square ends, and perhaps another alpha at the far one.
    void Line(engine::Vector2 from, engine::Vector2 to, float width, const engine::Color& color,
              float endAlpha = 1);
    // Brightest in its middle and gone at this reach to either side.
    void SoftLine(engine::Vector2 from, engine::Vector2 to, float reach, const engine::Color& color,
                  float endAlpha = 1);

    // Shafts, ribbons, rings, water: rows of equally many vertices. Each row is joined to the one before it.
    int Count() const { return mesh_.VertexCount(); }
    void Vertex(engine::Vector2 position, const engine::Color& color);
    void JoinRows(int first, int columns);

private:
    void Put(engine::Vector2 position, engine::Color32 color);

    engine::Mesh& mesh_;
    bool keeps_ = false, lies_ = false;
    engine::Rect bounds_, place_, uv_;
};

// As it is for a shape that is 500 high.
struct SoftShadow {
    engine::Vector2 offset{0, 0};
    float softness = 0;
    float opacity = 1;
};
// What was there can be drawn over it: its vertices stay, only its triangles go.
void TurnIntoShadow(engine::Mesh& mesh, const SoftShadow& look, float height);

}  // namespace Zantor
