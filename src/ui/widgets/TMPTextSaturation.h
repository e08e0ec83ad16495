// Takes the colour out of a text, as far as one likes: for what can't be used now.
#pragma once
#include "engine/ui/MeshModifier.h"

namespace Zantor {

class TMPTextSaturation : public engine::MeshModifier {
public:
    float Saturation() const { return saturation; }  // 1 as it is, 0 grey
    void SetSaturation(float value);

    void Bind(engine::Binder& bind) override;
    void ModifyMesh(engine::Mesh& mesh) override;

private:
    float saturation = 1;
};

}  // namespace Zantor
