// The picture of an event comes alive: golden sparkles twinkle over it, and a slow band of light sweeps
// across. It is a child of the picture and covers it.
#pragma once
#include "engine/ui/MeshGraphic.h"

namespace engine {
class Image;
}

namespace Zantor {

class UIImageSweepLight;

class UIEventArtworkFx : public engine::MeshGraphic {
public:
    static constexpr int SparkleCount = 22;

    void Play(double delay);  // of the sparkles; the band doesn't wait
    void Stop();

    void OnCreated() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void BuildMesh(engine::Mesh& mesh) override;
    std::shared_ptr<engine::Texture> MainTexture() const override;

private:
    engine::Ref<engine::Image> artwork;
    engine::Ref<UIImageSweepLight> sweep;
    bool playing = false;
    double startsAt = 0;  // unscaled, as everything here
};

}  // namespace Zantor
