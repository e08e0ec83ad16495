#include "ui/widgets/TMPTextSaturation.h"

#include <algorithm>

#include "engine/core/Rounding.h"
#include "engine/ui/Graphic.h"
#include "ui/widgets/Motion.h"

namespace Zantor {

ZANTOR_CLASS(TMPTextSaturation, "TMPTextSaturation");

void TMPTextSaturation::SetSaturation(float value) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (NearlyEqual(value, saturation)) return;
    saturation = value;
    if (auto* graphic = GetGraphic()) graphic->MarkVerticesDirty();
}

void TMPTextSaturation::ModifyMesh(engine::Mesh& mesh) {
    if (saturation >= 1) return;
    for (auto& vertex : mesh.vertices) {
        const engine::Color color = vertex.color;
        const float grey = 0.299f * color.r + 0.587f * color.g + 0.114f * color.b;
        const auto faded = [=, this](float channel) {
            const float value = std::clamp(grey + (channel - grey) * saturation, 0.0f, 1.0f);
            return static_cast<std::uint8_t>(engine::Round(value * 255));
        };
        vertex.color = engine::Color32(faded(color.r), faded(color.g), faded(color.b), vertex.color.a);
    }
}

void TMPTextSaturation::Bind(engine::Binder& bind) {
    bind("saturation", saturation);
}

}  // namespace Zantor
