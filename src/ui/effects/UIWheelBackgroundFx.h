// The air behind the lucky wheel: a warm light at its sides, golden dust that rises, and stars.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class EffectMesh;

class UIWheelBackgroundFx : public engine::MeshGraphic {
public:
    void ResetEffect();  // from the beginning

    void OnEnabled() override;
    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    double startedAt = 0;  // unscaled
};

}  // namespace Zantor
