/*
 * Turns a card's picture into a blurred, half clear dark shape. SetShape keeps the picture, its
 * corners and its frame and marks the graphic dirty; BuildMesh then lays the picture on the
 * corners and makes a shadow of that mesh.
 */
#include "ui/effects/UIUltimateCardShadow.h"

#include <algorithm>

#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(UIUltimateCardShadow, "UIUltimateCardShadow");

using engine::Vector2;

void UIUltimateCardShadow::SetShape(const std::shared_ptr<engine::Sprite>& sprite, const CardCorners& quad,
                                    float alpha, Vector2 frame) {
    // Set ahead of the early return, so that a card that only fades still passes on its alpha.
    SetColor({0, 0, 0, std::clamp(alpha, 0.0f, 1.0f)});
    if (sprite == silhouette && frame == frameSize && quad == corners) return;
    silhouette = sprite;
    frameSize = frame;
    corners = quad;
    MarkAllDirty();
}

void UIUltimateCardShadow::BuildMesh(engine::Mesh& mesh) {
    const float height = (glm::distance(corners[0], corners[1]) + glm::distance(corners[3], corners[2])) / 2;
    if (!silhouette || Color().a <= 0 || height <= 0.001f) return;
    const Vector2 whole = silhouette->Size();
    const Vector2 frame = frameSize.x > 0 && frameSize.y > 0 ? frameSize : whole;
    // A frame of 300 by 400 in a picture of 400 by 500 is cut from x = 50 and y = 0.
    AddPicture(mesh, corners, *silhouette, {(whole.x - frame.x) / 2, 0, frame.x, frame.y}, Color());
    TurnIntoShadow(mesh, {.offset = {10, -16}, .softness = 20, .opacity = 0.58f}, height);
}

std::shared_ptr<engine::Texture> UIUltimateCardShadow::MainTexture() const {
    return silhouette ? silhouette->GetTexture() : nullptr;
}

}  // namespace Zantor
