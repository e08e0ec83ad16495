// A square's card that has risen flares up: its foot glows, and golden stars rise from it. They lie on a
// child of the card, which switches itself off.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class EffectMesh;

class UIPlotUpgradeFx : public engine::MeshGraphic {
public:
    static void Play(engine::SceneObject& card);  // from the beginning, also during a flash
    static void Stop(engine::SceneObject& card);

    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    static constexpr float Duration = 0.95f;

    void DrawStars(EffectMesh& draw, const engine::Rect& rect, float progress) const;

    double startedAt = 0;  // unscaled
};

}  // namespace Zantor
