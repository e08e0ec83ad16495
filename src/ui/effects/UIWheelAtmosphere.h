// Lights round the lucky wheel: bulbs that chase each other along its rim, two arcs that circle it, and
// stars. For a prize all bulbs flare up.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class EffectMesh;

class UIWheelAtmosphere : public engine::MeshGraphic {
public:
    void SetSpinning(bool value) { spinning = value; }
    void Celebrate();
    void ResetEffect();

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    struct Ring {
        engine::Vector2 center;
        float radius, unit;  // the unit is for what grows with the wheel
    };
    void DrawBulbs(EffectMesh& draw, const Ring& ring, float time, float breath) const;
    void DrawArcs(EffectMesh& draw, const Ring& ring, float time, float breath) const;

    engine::Ref<engine::SceneObject> wheel;
    bool spinning = false;
    double celebrationAt = -100;  // unscaled, as everything here
};

}  // namespace Zantor
