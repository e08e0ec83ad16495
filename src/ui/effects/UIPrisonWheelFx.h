// Lights round the cells of a prison wheel: they chase while it runs. Where it stops, the cell keeps them for
// a moment, its outline pulses, and a ring flies off.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class EffectMesh;
class LuckyWheelParent;

class UIPrisonWheelFx : public engine::MeshGraphic {
public:
    void Begin();
    void Finish();
    void ResetFx();

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    // The corner and the two edges of a cell.
    struct Cell {
        engine::Vector2 origin, horizontal, vertical;
        engine::Vector2 OutlinePoint(float part) const;  // 0 to 1, clockwise from the upper left
    };
    void DrawOutline(EffectMesh& draw, const Cell& cell, const engine::Color& base, float since) const;

    engine::Ref<LuckyWheelParent> wheel;
    bool rolling = false;
    float clock = 0, stoppedAt = -100;
};

}  // namespace Zantor
