/*
 * Narrows the texture coordinates of an image's mesh around their centre, so that the sprite fills
 * the rectangle undistorted and loses what juts out. OnEnabled sets the image to plain stretching,
 * which the calculation in Cover presumes. ModifyMesh then passes the mesh on to Cover.
 */
#include "ui/widgets/UIImageCover.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "ui/effects/UIPlotWeather.h"

namespace Zantor {

ZANTOR_CLASS(UIImageCover, "View.UITools.UIImageCover");

void UIImageCover::Apply(engine::Image* image) {
    if (!image) return;
    image->Object().GetOrAdd<UIImageCover>();
    UIPlotWeather::Attach(image);
}

void UIImageCover::OnEnabled() {
    if (auto image = Object().Get<engine::Image>()) {
        image->SetType(engine::ImageType::Simple);
        image->SetKeepAspect(false);
    }
    MeshModifier::OnEnabled();
    UIPlotWeather::Attach(Object().Get<engine::Image>());
}

void UIImageCover::ModifyMesh(engine::Mesh& mesh) {
    if (const auto* image = Object().Get<engine::Image>()) Cover(mesh, *image);
}

void UIImageCover::Cover(engine::Mesh& mesh, const engine::Image& image) {
    if (!image.ActiveSprite() || mesh.vertices.empty()) return;
    const engine::Vector2 sprite = image.ActiveSprite()->Size(), area = image.GetTransform().Size();
    if (area.x <= 0 || area.y <= 0 || sprite.x <= 0 || sprite.y <= 0) return;

    const float ratio = (area.x / area.y) / (sprite.x / sprite.y);
    // The share of the sprite that stays visible per axis. An area of 200 by 100 with a square
    // sprite has ratio 2: full width, half the height.
    const engine::Vector2 shown = {std::min(ratio, 1.0f), std::min(1 / ratio, 1.0f)};
    // Measured from the mesh instead of taken as 0 to 1, as a sprite may fill just part of its
    // texture.
    engine::Vector4 lowest = mesh.vertices[0].uv, highest = lowest;
    for (auto& vertex : mesh.vertices) {
        lowest = glm::min(lowest, vertex.uv);
        highest = glm::max(highest, vertex.uv);
    }
    const engine::Vector2 center((lowest + highest) / 2.0f);
    for (auto& vertex : mesh.vertices) {
        vertex.uv.x = center.x + shown.x * (vertex.uv.x - center.x);
        vertex.uv.y = center.y + shown.y * (vertex.uv.y - center.y);
    }
}

}  // namespace Zantor
