// A house that collects a toll: sparks rise from it like a fountain, and a few faint rays shoot out once.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class EffectMesh;

class UIRentHouseGlow : public engine::MeshGraphic {
public:
    // Around this picture, from the beginning. It hides itself when the picture is gone.
    void Show(engine::SceneObject& target);
    void Hide();

    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    void DrawSparks(EffectMesh& draw, float time) const;
    void DrawRays(EffectMesh& draw, float time) const;

    engine::Ref<engine::SceneObject> house;
    double startedAt = 0;  // unscaled, as everything here
    engine::Vector2 middle{0, 0};
    float radius = 0;
};

}  // namespace Zantor
