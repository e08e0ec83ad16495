// Carries the light that sweeps over an image on to a figure that stands in it, so that it crosses both as
// one.
#pragma once
#include <memory>

#include "engine/scene/Component.h"

namespace engine {
class Image;
class Material;
class SkeletonGraphic;
}  // namespace engine

namespace Zantor {

class UISkeletonSweepLight : public engine::Component {
public:
    engine::Ref<engine::Image> sweepSource;  // it has the UIImageSweepLight

    void SetSelected(bool value);

    void Bind(engine::Binder& bind) override;
    void OnLateUpdate() override;
    void OnDisabled() override { RestoreMaterial(); }

private:
    void RefreshMaterial();
    void RestoreMaterial();

    engine::Ref<engine::SkeletonGraphic> graphic;
    std::shared_ptr<engine::Material> originalMaterial, runtimeMaterial;
    bool selected = false;
};

}  // namespace Zantor
