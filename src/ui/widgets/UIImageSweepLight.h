// Lets a soft band of light glide across an image, again and again: it marks what is chosen.
//
//     auto& sweep = card->Object().GetOrAdd<UIImageSweepLight>();
//     sweep.SetPlayOnEnable(false);
//     sweep.ConfigureAppearance(color, 0.18f, 1, -135, 2, 2);
//     sweep.PlaySweep();
//
// While it is enabled the image is drawn with a material of this component; it gets its own back afterwards.
// Positions of the band run from 0 to 1 across the image; it comes from and goes to its own width outside.
#pragma once
#include <memory>

#include "engine/core/Vectors.h"
#include "engine/ui/MeshModifier.h"

namespace engine {
class Image;
class Material;
}  // namespace engine

namespace Zantor {

class UIImageSweepLight : public engine::MeshModifier {
public:
    bool IsSweepActive() const { return sweepActive; }

    // Width 0.01 to 1 of the image, intensity 0 to 3, the angle in degrees in which it travels, the seconds
    // of one pass (at least 0.05) and of the pause after it.
    void ConfigureAppearance(const engine::Color& color, float width, float intensity, float angle,
                             float cycleDuration, float interval);
    void SetPlayOnEnable(bool play) { playOnEnable = play; }
    void SetSweepActive(bool active) { active ? PlaySweep() : StopSweep(); }
    void PlaySweep() { PlaySweepFromProgress(-sweepWidth); }
    void PlaySweepFromProgress(float progress);
    void StopSweep();
    void SetSweepColor(const engine::Color& color);
    void SetSweepDuration(float sweepDuration);

    void Bind(engine::Binder& bind) override;
    void ModifyMesh(engine::Mesh& mesh) override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnRectChanged() override;
    void OnDisabled() override;

private:
    engine::Image* GetImage();
    void EnsureMaterial();
    void ApplyMaterial();
    void Advance();

    bool playOnEnable = true, loop = true, useUnscaledTime = true;
    bool onlyLight = false;  // over what lies below: of the image itself only its shape counts
    engine::Color sweepColor{254 / 255.0f, 248 / 255.0f, 176 / 255.0f, 80 / 255.0f};
    float sweepWidth = 0.18f, sweepIntensity = 1, sweepAngle = -135;
    float duration = 2, repeatInterval = 2;

    engine::Ref<engine::Image> image;
    std::shared_ptr<engine::Material> runtimeMaterial, originalMaterial;
    bool sweepActive = false;
    float elapsed = 0;
    double lastRealtime = 0;
};

}  // namespace Zantor
