// Darkens its whole rectangle but for a window with round corners: that is where people shall look.
//
//     mask->SetHole(&frame->GetTransform());     around the frame, or rather inside it
//     mask->SetHole(nullptr);                    all dark again
//
// A frame is an image whose middle is transparent: the window has the shape of that middle. Around anything
// else it has the shape of the rectangle.
#pragma once
#include <optional>

#include "engine/ui/MeshGraphic.h"

namespace engine {
class Sprite;
class Transform;
}  // namespace engine

namespace Zantor {

class UIGuideHoleMask : public engine::MeshGraphic {
public:
    void SetHole(engine::Transform* target);

    // The transparent middle of a picture and the radii of its corners, as parts of its width and height.
    struct Middle {
        engine::Rect rect;
        engine::Vector2 radius;
    };
    static std::optional<Middle> MiddleOf(const engine::Sprite& sprite);

    void BuildMesh(engine::Mesh& mesh) override;
    void Bind(engine::Binder& bind) override;

private:
    void FitToPicture(const engine::Transform& target);
    void AddQuad(engine::Mesh& mesh, const engine::Rect& rect) const;
    void AddCorner(engine::Mesh& mesh, engine::Vector2 corner, engine::Vector2 inwards,
                   engine::Vector2 radius) const;

    int roundedCornerSegments = 12;
    float roundedCornerOverdraw = 1.5f;
    engine::Vector2 fallbackCornerRadius{32, 32};
    std::optional<engine::Rect> hole_;
    engine::Vector2 holeRadius_{0, 0};
};

}  // namespace Zantor
