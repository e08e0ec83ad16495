// Lets the picture of a role's great card live: its figure covers the picture, of which only a soft shadow is
// left. The name that lies over the picture stays where it is.
#pragma once
#include "engine/ui/MeshModifier.h"

namespace engine {
class Image;
class SkeletonGraphic;
}  // namespace engine

namespace Zantor {

class UIUltimateCardSpine : public engine::MeshModifier {
public:
    // To be called after a card's picture was set; any other picture is left alone.
    static void Sync(engine::Image* image);

    void OnEnabled() override;
    void OnLateUpdate() override;
    void OnRectChanged() override;
    void OnDisabled() override;
    void ModifyMesh(engine::Mesh& mesh) override;

private:
    bool Load(const std::string& address);
    void CoverPicture();

    engine::Ref<engine::Image> picture;
    engine::Ref<engine::SkeletonGraphic> card;
    float animationElapsed = 0;
};

}  // namespace Zantor
