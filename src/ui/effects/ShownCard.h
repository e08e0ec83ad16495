// Where a card's picture is seen: in an image, or on the part "card" of a figure that holds it, turns it and
// fades it. What lies on the card follows it there.
//
//     const auto corners = shown.FindCorners();
//     if (corners) AddPicture(mesh, *corners, *sprite, part, color);
#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string_view>

#include "engine/core/Vectors.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Ref.h"

namespace engine {
class Graphic;
class Image;
class Mesh;
class Skeleton;
class SkeletonData;
class SkeletonGraphic;
}  // namespace engine

namespace Zantor {

// Lower left, upper left, upper right, lower right.
using CardCorners = std::array<engine::Vector2, 4>;

// From (0, 0), the lower left corner, to (1, 1).
engine::Vector2 PointOn(const CardCorners& corners, engine::Vector2 share);

// Lays a part of a picture, in its pixels, from corner to corner. Margins that the texture leaves out stay
// free. uv.zw is the place on the card.
void AddPicture(engine::Mesh& mesh, const CardCorners& corners, const engine::Sprite& sprite,
                const engine::Rect& part, const engine::Color& color);

class ShownCard {
public:
    ShownCard() = default;
    explicit ShownCard(engine::Image& image);
    // The card's sprite was laid into that picture of the part.
    ShownCard(engine::SkeletonGraphic& figure, std::string_view picture,
              std::shared_ptr<engine::Sprite> sprite);

    const std::shared_ptr<engine::Sprite>& Sprite() const { return sprite_; }
    engine::Image* GetImage() const { return image_.Get(); }

    // In the space of whoever shows it. None while that is switched off or shows something else.
    std::optional<CardCorners> FindCorners() const;
    engine::Color Color() const;  // with all that tints and fades the picture itself

    // Whether the picture is left out where it is shown. An image empties its own mesh then.
    void SetCovered(bool covered);

private:
    engine::Skeleton* Figure() const;  // none when it is another one by now

    engine::Ref<engine::Image> image_;
    engine::Ref<engine::SkeletonGraphic> figure_;
    std::shared_ptr<engine::SkeletonData> data_;
    int part_ = -1, picture_ = -1;
    std::shared_ptr<engine::Sprite> sprite_;
};

}  // namespace Zantor
