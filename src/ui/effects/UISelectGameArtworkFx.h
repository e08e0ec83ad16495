// Light plays over the picture of a menu card as it does under water, and stars twinkle on it. It lies on a
// child of the card.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class EffectMesh;

class UISelectGameArtworkFx : public engine::MeshGraphic {
public:
    // The index chooses the colours. The picture lies between the two corners of the card, 0 to 1, counted
    // from its lower left. A card that has its light keeps it.
    static void Attach(engine::SceneObject& card, int index, engine::Vector2 from = {0.06f, 0.21f},
                       engine::Vector2 to = {0.94f, 0.96f});

    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    void DrawWaterLight(EffectMesh& draw, const engine::Rect& rect, float time) const;
    void DrawStars(EffectMesh& draw, const engine::Rect& rect, float time) const;

    long long shownMoment = -1;
    float phaseOffset = 0;  // in seconds: cards don't move in step
    engine::Color waterColor, pearlColor;
};

}  // namespace Zantor
