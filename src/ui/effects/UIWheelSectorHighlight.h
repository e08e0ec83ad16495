// A slice of a ring with soft edges, in the graphic's colour: the sector on which the lucky wheel stopped.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class UIWheelSectorHighlight : public engine::MeshGraphic {
public:
    float SectorAngle() const { return sectorAngle; }
    void SetSector(float center, float width);  // degrees, counted from the right, against the clock
    void SetFeatherWidth(float width);          // 0: hard edges

    void Bind(engine::Binder& bind) override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    float centerAngle = 90, sectorAngle = 30;
    float innerRadiusRatio = 0.26f;          // of the outer radius
    float edgeInset = 2, featherWidth = 24;  // the same along all edges
};

}  // namespace Zantor
