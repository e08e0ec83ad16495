// A wave of light runs through the letters of a text, again and again, and lifts each for a moment.
#pragma once
#include "engine/ui/MeshModifier.h"

namespace Zantor {

class UITitleWave : public engine::MeshModifier {
public:
    void Play();
    void Stop();

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
    void ModifyMesh(engine::Mesh& mesh) override;

private:
    float titleWaveDuration = 1.75f, titleWavePause = 2, titleWaveHeightRatio = 0.6f;
    float titleCrestBrightness = 0.42f, titleWaterShimmer = 0.18f;
    int copies = 2;  // of each letter: its outline and itself
    bool playing = false;
    double startedAt = 0;
};

}  // namespace Zantor
