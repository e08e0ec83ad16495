// A short trail behind an animated die: fading copies of how it was drawn in the last moments, where it was
// then.
#pragma once
#include <array>

#include "engine/ui/MeshGraphic.h"

namespace engine {
class SkeletonGraphic;
}

namespace Zantor {

class UIDiceMotionBlur : public engine::MeshGraphic {
public:
    // Lies behind the source, and is drawn like it.
    void BindSource(engine::SkeletonGraphic& source);
    void ClearSamples();

    std::shared_ptr<engine::Texture> MainTexture() const override;
    void BuildMesh(engine::Mesh& mesh) override;
    void OnLateUpdate() override;
    void OnDisabled() override;

private:
    static constexpr double Never = -10;
    struct Sample {
        engine::Mesh mesh;
        double time = Never;
    };
    bool IsMoving() const;
    void Capture();

    std::array<Sample, 4> samples;
    engine::Ref<engine::SkeletonGraphic> dice;
    std::size_t next = 0;  // the oldest
    double lastCapture = Never;
};

}  // namespace Zantor
