// Paper, ribbons and sparkles that fall over the winner, for as long as the object is active.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class UIWinConfetti : public engine::MeshGraphic {
public:
    void Play();

    void OnUpdate() override { MarkVerticesDirty(); }
    void BuildMesh(engine::Mesh& mesh) override;

private:
    double startedAt = 0;  // unscaled
};

}  // namespace Zantor
