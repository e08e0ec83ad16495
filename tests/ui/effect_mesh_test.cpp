#include <gtest/gtest.h>

#include "ui/effects/EffectMath.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {
namespace {

using namespace engine;

struct Extent {
    Vector2 low{1e9f}, high{-1e9f};
    float area = 0;  // of all triangles: less or more than the shape's own when they are joined wrongly
};

Extent ExtentOf(const Mesh& mesh) {
    Extent extent;
    for (const Vertex& vertex : mesh.vertices) {
        extent.low = glm::min(extent.low, vertex.position);
        extent.high = glm::max(extent.high, vertex.position);
    }
    for (std::size_t i = 0; i + 2 < mesh.triangles.size(); i += 3) {
        const Vector2 corner = mesh.vertices[mesh.triangles[i]].position;
        const Vector2 a = mesh.vertices[mesh.triangles[i + 1]].position - corner;
        const Vector2 b = mesh.vertices[mesh.triangles[i + 2]].position - corner;
        extent.area += std::abs(a.x * b.y - a.y * b.x) / 2;
    }
    return extent;
}

TEST(EffectMeshTest, ShapesCoverWhatTheySay) {
    constexpr float Half = 0.70710678f;
    struct Case {
        const char* name;
        std::function<void(EffectMesh&)> draw;
        Vector2 low, high;
        float area;
    } const cases[] = {
        {"glow", [](EffectMesh& draw) { draw.Glow({5, 5}, 10, {}, 64); }, {-5, -5}, {15, 15}, 313.7f},
        {"ellipse along the other axis",
         [](EffectMesh& draw) { draw.Add({.radius = {10, 2}, .corners = 64, .axis = {0, 1}}); },
         {-2, -10},
         {2, 10},
         62.7f},
        {"paper",
         [](EffectMesh& draw) { draw.Add({.radius = {10, 4}, .corners = 4, .rim = 1, .between = true}); },
         {-10 * Half, -4 * Half},
         {10 * Half, 4 * Half},
         80},
        {"star", [](EffectMesh& draw) { draw.Star({0, 0}, 10, 0.2f, {}); }, {-10, -10}, {10, 10}, 56.57f},
        {"line", [](EffectMesh& draw) { draw.Line({0, 0}, {10, 0}, 4, {}); }, {0, -2}, {10, 2}, 40},
        {"soft line", [](EffectMesh& draw) { draw.SoftLine({0, 0}, {0, 10}, 3, {}); }, {-3, 0}, {3, 10}, 60},
        {"rows",
         [](EffectMesh& draw) {
             draw.Glow({2, 2}, 0, {});
             const int first = draw.Count();
             for (int i = 0; i < 12; ++i) draw.Vertex(engine::Vector2(i % 4, i / 4), {});
             draw.JoinRows(first, 4);
         },
         {0, 0},
         {3, 2},
         6},
        {"a line to nowhere", [](EffectMesh& draw) { draw.Line({1, 1}, {1, 1}, 4, {}); }, {1, 1}, {1, 1}, 0},
    };
    for (const Case& c : cases) {
        Mesh mesh;
        EffectMesh draw(mesh);
        c.draw(draw);
        const Extent extent = ExtentOf(mesh);
        EXPECT_NEAR(glm::distance(extent.low, c.low), 0, 0.01) << c.name;
        EXPECT_NEAR(glm::distance(extent.high, c.high), 0, 0.01) << c.name;
        EXPECT_NEAR(extent.area, c.area, 0.1) << c.name;
    }
}

TEST(EffectMeshTest, StaysOnItsPictureAndKnowsWhatIsBeneath) {
    Mesh mesh;
    EffectMesh draw(mesh);
    draw.KeepWithin({0, 0, 100, 50});
    draw.LieOn({0, 0, 100, 50}, {0.5f, 0, 0.5f, 0.25f});
    draw.Vertex({50, 25}, {});
    draw.Vertex({130, -9}, {});
    EXPECT_EQ(mesh.vertices[0].uv, Vector4(0.75f, 0.125f, 0, 0));
    EXPECT_EQ(mesh.vertices[1].position, Vector2(100, 0));
    EXPECT_EQ(mesh.vertices[1].uv, Vector4(1, 0, 0, 0));
}

TEST(EffectMeshTest, ShadowsAreSpreadAsABlurWouldBe) {
    const auto& copies = ShadowCopies();
    EXPECT_NEAR(glm::length(copies[0]) * 18, 1.86f, 0.01f);
    EXPECT_NEAR(glm::length(copies[23]) * 18, 15.21f, 0.01f);
    Vector2 middle(0, 0);
    for (Vector2 copy : copies) middle += copy;
    EXPECT_NEAR(glm::length(middle), 0, 1e-5f);
    float through = 1;
    for (std::size_t i = 0; i < copies.size(); ++i) through *= 1 - ShadowCopyAlpha(0.38f);
    EXPECT_NEAR(through, 0.62f, 1e-5f);
}

TEST(EffectMeshTest, TheShadowLiesBesideItsShapeAndTakesNoLight) {
    Mesh mesh;
    mesh.AddQuad({0, 0, 100, 250}, {0, 0, 1, 1}, {255, 255, 255, 128});
    TurnIntoShadow(mesh, {.offset = {5, -7}, .softness = 18, .opacity = 1}, 250);
    Vector2 sum(0, 0);
    for (std::uint32_t corner : mesh.triangles) {
        const Vertex& vertex = mesh.vertices[corner];
        sum += vertex.position;
        EXPECT_EQ(vertex.uv.w, -1);
        EXPECT_EQ(vertex.color, Color32(0, 0, 0, 128));
    }
    const Vector2 middle = sum / static_cast<float>(mesh.triangles.size());
    EXPECT_NEAR(glm::distance(middle, Vector2(50 + 2.5f, 125 - 3.5f)), 0, 0.01f);
}

}  // namespace
}  // namespace Zantor
