#include "ui/widgets/UITitleWave.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Clock.h"
#include "engine/ui/Graphic.h"

namespace Zantor {

ZANTOR_CLASS(UITitleWave, "UITitleWave");

void UITitleWave::Play() {
    playing = true;
    startedAt = engine::Clock::UnscaledTime();
}

void UITitleWave::Stop() {
    playing = false;
    if (engine::Graphic* text = GetGraphic()) text->MarkVerticesDirty();
}

void UITitleWave::OnUpdate() {
    if (engine::Graphic* text = GetGraphic(); text && playing) text->MarkVerticesDirty();
}

void UITitleWave::ModifyMesh(engine::Mesh& mesh) {
    const int letters = mesh.VertexCount() / 4 / std::max(copies, 1);
    if (!playing || letters == 0) return;
    const double duration = std::max(titleWaveDuration, 0.1f), pause = std::max(titleWavePause, 0.0f);
    const double now = std::fmod(engine::Clock::UnscaledTime() - startedAt, duration + pause);
    if (now >= duration) return;

    float height = 0;
    for (int i = 0; i < letters * copies; ++i)
        height =
            std::max(height, std::abs(mesh.vertices[i * 4 + 2].position.y - mesh.vertices[i * 4].position.y));
    const double window = letters > 1 ? duration / 2 : duration;
    const float unit = std::max(height, 1.0f);
    for (int i = 0; i < letters * copies; ++i) {
        const int letter = i % letters;
        const double start = letters > 1 ? (duration - window) * letter / (letters - 1) : 0;
        const double part = (now - start) / window;
        if (part <= 0 || part >= 1) continue;
        const auto crest = static_cast<float>(std::sin(part * glm::pi<double>()));
        const bool isLetter = i >= letters * (copies - 1);  // not what lies beneath it
        for (int corner = 0; corner < 4; ++corner) {
            engine::Vertex& vertex = mesh.vertices[i * 4 + corner];
            const float phase =
                2 * vertex.position.y / unit + 2.8f * vertex.position.x / unit - 4 * float(now);
            const float shimmer = 0.5f + 0.5f * std::sin(phase + 0.55f * std::sin(0.7f * phase));
            const float light =
                std::clamp(crest * crest * (titleCrestBrightness + titleWaterShimmer * shimmer), 0.0f, 1.0f);
            for (std::uint8_t* channel : {&vertex.color.r, &vertex.color.g, &vertex.color.b})
                if (isLetter)
                    *channel = static_cast<std::uint8_t>(std::nearbyint(*channel + (255 - *channel) * light));
            vertex.position.y += height * titleWaveHeightRatio * crest * crest;
        }
    }
}

void UITitleWave::Bind(engine::Binder& bind) {
    bind("titleWaveDuration", titleWaveDuration);
    bind("titleWavePause", titleWavePause);
    bind("titleWaveHeightRatio", titleWaveHeightRatio);
    bind("titleCrestBrightness", titleCrestBrightness);
    bind("titleWaterShimmer", titleWaterShimmer);
    bind("copies", copies);
}

}  // namespace Zantor
