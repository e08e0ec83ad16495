#include "engine/scene/Scene.h"
#include "engine/ui/Image.h"
#include "support/Harness.h"
#include "ui/widgets/UIImageCover.h"

namespace Zantor {
namespace {

class ImageCoverTest : public engine::EngineTest {};

TEST_F(ImageCoverTest, CutsWhatDoesNotFit) {
    engine::SceneObject& object = engine::Scene::App().CreateRect("picture");  // 100 x 100
    auto& image = object.Add<engine::Image>();
    image.SetKeepAspect(true);
    UIImageCover::Apply(&image);
    UIImageCover::Apply(&image);
    EXPECT_EQ(object.GetAllInChildren<UIImageCover>().size(), 1u);
    EXPECT_FALSE(image.KeepAspect());

    const std::tuple<int, int, engine::Rect> cases[] = {
        {4, 2, {0.25f, 0, 0.5f, 1}}, {2, 4, {0, 0.25f, 1, 0.5f}}, {2, 2, {0, 0, 1, 1}}};
    for (auto& [width, height, shown] : cases) {
        image.SetSprite(engine::Sprite::FromTexture(engine::Texture::Create(width, height)));
        auto& vertices = image.DrawnMesh().vertices;
        auto [left, right] = std::ranges::minmax(vertices, {}, [](auto& vertex) { return vertex.uv.x; });
        auto [low, high] = std::ranges::minmax(vertices, {}, [](auto& vertex) { return vertex.uv.y; });
        EXPECT_EQ((engine::Rect{left.uv.x, low.uv.y, right.uv.x - left.uv.x, high.uv.y - low.uv.y}), shown);
    }
}

}  // namespace
}  // namespace Zantor
