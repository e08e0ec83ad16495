#include "ui/widgets/UISkeletonSweepLight.h"

#include "engine/animation/SkeletonGraphic.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"

namespace Zantor {

ZANTOR_CLASS(UISkeletonSweepLight, "UISkeletonSweepLight");

namespace {

// The band of "UI/Image Sweep Light", in the rectangle of the image.
const bool registered = engine::Shader::Add("UI/Skeleton Sweep Light", R"(
    uniform mat4 _WorldToSweep;
    uniform vec4 _SweepRect = vec4(0.0, 0.0, 1.0, 1.0);
    uniform vec4 _SweepColor = vec4(1.0);
    uniform float _SweepProgress;
    uniform float _SweepWidth = 0.18;
    uniform float _SweepIntensity;
    uniform vec4 _SweepDirection = vec4(1.0, 0.0, 0.0, 0.0);
    vec4 Paint() {
        vec4 picture = Picture(uv.xy);
        float lit = smoothstep(0.5, 1.0, picture.a);  // shadows take no light
        picture *= color;
        vec2 place = (_WorldToSweep * vec4(world, 0.0, 1.0)).xy - _SweepRect.xy - 0.5 * _SweepRect.zw;
        float reach = dot(abs(_SweepDirection.xy), _SweepRect.zw);
        float along = 0.5 + dot(place, _SweepDirection.xy) / reach;
        float band = 1.0 - smoothstep(0.0, _SweepWidth, abs(along - _SweepProgress));
        float light = clamp(band * _SweepIntensity * _SweepColor.a, 0.0, 1.0) * lit;
        return vec4(mix(picture.rgb, _SweepColor.rgb, light), picture.a);
    }
)");

}  // namespace

void UISkeletonSweepLight::SetSelected(bool value) {
    selected = value;
    selected ? RefreshMaterial() : RestoreMaterial();
}

void UISkeletonSweepLight::OnLateUpdate() {
    if (selected) RefreshMaterial();
}

void UISkeletonSweepLight::RefreshMaterial() {
    if (!sweepSource) return;
    if (!graphic) graphic = Object().Get<engine::SkeletonGraphic>();
    if (!graphic) return;
    if (!runtimeMaterial) {
        runtimeMaterial = graphic->MaterialOrDefault()->Clone();
        runtimeMaterial->SetShader(engine::Shader::Find("UI/Skeleton Sweep Light"));
        runtimeMaterial->SetName("Spine Selection Sweep");
    }
    if (graphic->Material() != runtimeMaterial) {
        originalMaterial = graphic->Material();
        graphic->SetMaterial(runtimeMaterial);
    }

    const auto source = sweepSource->MaterialOrDefault();
    if (!source->Has("_SweepIntensity")) return runtimeMaterial->SetFloat("_SweepIntensity", 0);
    const engine::Transform& transform = sweepSource->GetTransform();
    const engine::Rect rect = transform.LocalRect();
    runtimeMaterial->SetMatrix("_WorldToSweep", transform.WorldToLocal());
    runtimeMaterial->SetVector("_SweepRect", {rect.x, rect.y, rect.width, rect.height});
    for (const char* value :
         {"_SweepColor", "_SweepProgress", "_SweepWidth", "_SweepIntensity", "_SweepDirection"})
        runtimeMaterial->SetVector(value, source->GetVector(value));
}

void UISkeletonSweepLight::RestoreMaterial() {
    if (graphic && runtimeMaterial && graphic->Material() == runtimeMaterial)
        graphic->SetMaterial(originalMaterial);
}

void UISkeletonSweepLight::Bind(engine::Binder& bind) {
    bind("sweepSource", sweepSource);
    bind("selected", selected);
}

}  // namespace Zantor
