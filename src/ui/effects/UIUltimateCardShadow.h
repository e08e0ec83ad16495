// The soft shadow that a living card throws. It has the shape of the card's picture.
#pragma once
#include "engine/ui/MeshGraphic.h"
#include "ui/effects/ShownCard.h"

namespace Zantor {

class UIUltimateCardShadow : public engine::MeshGraphic {
public:
    // Builds anew only what has really changed, so that it can be told in every frame. The frame is the part
    // of the picture that covers the card: in its middle, from its foot on. Without a size it is all of it.
    void SetShape(const std::shared_ptr<engine::Sprite>& sprite, const CardCorners& quad, float alpha,
                  engine::Vector2 frame = {0, 0});

    void BuildMesh(engine::Mesh& mesh) override;
    std::shared_ptr<engine::Texture> MainTexture() const override;

private:
    CardCorners corners{};
    std::shared_ptr<engine::Sprite> silhouette;
    engine::Vector2 frameSize{0, 0};
};

}  // namespace Zantor
