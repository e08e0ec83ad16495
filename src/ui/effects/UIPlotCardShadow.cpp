/*
 * Lays a soft shadow and the card that throws it into one mesh: the card's triangles are kept
 * aside, and go in again after the shadow's so that the card is painted on top.
 */
#include "ui/effects/UIPlotCardShadow.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotCardShadow, "UIPlotCardShadow");

void UIPlotCardShadow::Attach(engine::Image* image) {
    if (image) image->Object().GetOrAdd<UIPlotCardShadow>().SetEnabled(true);
}

void UIPlotCardShadow::ModifyMesh(engine::Mesh& mesh) {
    const auto* image = Object().Get<engine::Image>();
    if (!image || !image->ActiveSprite()) return;
    const std::vector<std::uint32_t> card = mesh.triangles;
    TurnIntoShadow(mesh, {.offset = {5, -7}, .softness = 18, .opacity = 0.38f}, GetTransform().Size().y);
    // The kept numbers still point at the card's vertices, so TurnIntoShadow has to leave those in
    // their places.
    mesh.triangles.insert(mesh.triangles.end(), card.begin(), card.end());
}

}  // namespace Zantor
