/*
 * Draws the sunlight as a mesh that the owning weather fills, and blends it with the picture below
 * as the settings say. Initialize has to come before the first mesh, and Refresh brings the
 * material up to date whenever the settings may have changed.
 */
#include "ui/effects/UIPlotSunlight.h"

#include <algorithm>

#include "ui/effects/PlotSunlightSettings.h"
#include "ui/effects/UIPlotWeather.h"

namespace Zantor {

ZANTOR_CLASS(UIPlotSunlight, "UIPlotSunlight");

// Each way of blending must leave the picture as it is where there is no light. Multiplying does so with
// white, the ways that take all of the source with black.
static const bool registered = engine::Shader::Add("UIEffects/PlotSunlight", R"(
    uniform float _LightMode;
    uniform float _SrcBlend = 1.0;
    uniform float _DstBlend = 6.0;
    uniform float _BlendOp;
    uniform float _Intensity = 1.0;
    uniform vec4 _Tint = vec4(1.0);
    vec4 Paint() {
        vec4 light = color * _Tint;
        light.a = clamp(light.a * _Intensity, 0.0, 1.0);
        if (_LightMode < 0.5) return light;
        if (_LightMode < 1.5) return vec4(mix(vec3(1.0), light.rgb, light.a), 1.0);
        return vec4(light.rgb * light.a, light.a);
    }
)");

void UIPlotSunlight::Initialize(UIPlotWeather& value) {
    owner = &value;
}

void UIPlotSunlight::Refresh(const PlotSunlightSettings& settings) {
    if (!Material()) SetMaterial(engine::Material::Create("UIEffects/PlotSunlight"));
    ApplySettings(*Material(), settings);
}

void UIPlotSunlight::ApplySettings(engine::Material& target, const PlotSunlightSettings& settings) {
    struct Blending {
        float source, destination, operation;  // as Shader.h numbers them
    };
    // The rows are in the order of blendMode and belong to the shader's branches on _LightMode:
    // row 0 gets the plain colour, row 1 one mixed towards white, the later rows one already
    // multiplied by its alpha. A new row needs a branch that suits it.
    static constexpr Blending blendings[] = {{5, 10, 0}, {2, 0, 0}, {1, 6, 0}, {1, 1, 4}, {1, 1, 0}};
    const auto mode = static_cast<std::size_t>(settings.blendMode);
    const Blending blending = mode < std::size(blendings) ? blendings[mode] : Blending{1, 10, 0};
    target.SetFloat("_LightMode", static_cast<float>(settings.blendMode));
    target.SetFloat("_SrcBlend", blending.source);
    target.SetFloat("_DstBlend", blending.destination);
    target.SetFloat("_BlendOp", blending.operation);
    // Above 1 this makes thin light denser, as the shader cuts the product off: alpha 0.5 at
    // intensity 3 gives 1.5, drawn as 1.
    target.SetFloat("_Intensity", std::clamp(settings.intensity, 0.0f, 3.0f));
    target.SetColor("_Tint", settings.Tint());
}

void UIPlotSunlight::BuildMesh(engine::Mesh& mesh) {
    // Without an owner nothing is added.
    if (owner) owner->PopulateSunlight(mesh, GetTransform().LocalRect());
}

}  // namespace Zantor
