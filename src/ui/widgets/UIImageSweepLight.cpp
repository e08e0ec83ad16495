/*
 * Moves a band of light over an image by means of a shader and a material made for this component.
 * While a sweep is active, OnUpdate puts the material on the image, advances elapsed and writes
 * the band's position into the material. ModifyMesh supplies the other half: each lit vertex's
 * place within the image, which the shader reads from uv.zw. Stopping sets the light to zero but
 * leaves the material on; OnDisabled gives the image its former one back.
 */
#include "ui/widgets/UIImageSweepLight.h"

#include <algorithm>

#include <glm/trigonometric.hpp>

#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "ui/effects/EffectMath.h"

namespace Zantor {

ZANTOR_CLASS(UIImageSweepLight, "UIImageSweepLight");

namespace {

// Keeps the divisions by the length of a pass away from zero.
constexpr float ShortestPass = 0.05f;

// uv.zw is the place within the image. Its size counts, so that the band has the same angle on every image.
const bool registered = engine::Shader::Add("UI/Image Sweep Light", R"(
    uniform vec4 _SweepColor = vec4(1.0);
    uniform float _SweepProgress;
    uniform float _SweepWidth = 0.18;
    uniform float _SweepIntensity;
    uniform vec4 _SweepDirection = vec4(1.0, 0.0, 0.0, 0.0);
    uniform vec4 _SweepSize = vec4(1.0);
    uniform float _OnlyLight;
    vec4 Paint() {
        vec4 picture = Picture(uv.xy);
        float lit = uv.w < -0.5 ? 0.0 : smoothstep(0.5, 1.0, picture.a);  // shadows take no light
        picture *= color;
        float reach = dot(abs(_SweepDirection.xy), _SweepSize.xy);
        float along = 0.5 + dot((uv.zw - 0.5) * _SweepSize.xy, _SweepDirection.xy) / reach;
        float band = 1.0 - smoothstep(0.0, _SweepWidth, abs(along - _SweepProgress));
        float light = clamp(band * _SweepIntensity * _SweepColor.a, 0.0, 1.0) * lit;
        if (_OnlyLight > 0.5) return vec4(_SweepColor.rgb, picture.a * light);
        light *= smoothstep(0.2, 0.6, max(picture.r, max(picture.g, picture.b)));  // outlines stay dark
        return vec4(mix(picture.rgb, _SweepColor.rgb, light), picture.a);
    }
)");

}  // namespace

void UIImageSweepLight::ConfigureAppearance(const engine::Color& color, float width, float intensity,
                                            float angle, float cycleDuration, float interval) {
    sweepColor = color;
    sweepWidth = std::clamp(width, 0.01f, 1.0f);
    sweepIntensity = std::clamp(intensity, 0.0f, 3.0f);
    sweepAngle = angle;
    duration = std::max(cycleDuration, ShortestPass);
    repeatInterval = std::max(interval, 0.0f);
    // Does nothing before the first material exists; the stored values are written once there is
    // one.
    ApplyMaterial();
}

void UIImageSweepLight::SetSweepColor(const engine::Color& color) {
    sweepColor = color;
    if (runtimeMaterial) runtimeMaterial->SetColor("_SweepColor", color);
}

void UIImageSweepLight::SetSweepDuration(float sweepDuration) {
    // The elapsed seconds stay, so a moving band jumps: 1 second is half of a pass of 2, but a
    // quarter of one of 4.
    duration = std::max(sweepDuration, ShortestPass);
    ApplyMaterial();
}

void UIImageSweepLight::PlaySweepFromProgress(float progress) {
    sweepActive = true;
    const float way = 1 + 2 * sweepWidth;
    // The reverse of the formula in ApplyMaterial. With width 0.18 the way is 1.36 long: progress
    // -0.18 starts at 0 seconds, progress 0 at 0.18 / 1.36 of the pass, about 0.26 of 2 seconds.
    elapsed = std::clamp((progress + sweepWidth) / way, 0.0f, 1.0f) * std::max(duration, ShortestPass);
    lastRealtime = engine::Clock::RealTime();
    // Has to precede ApplyMaterial, which has nothing to write to without a material.
    EnsureMaterial();
    ApplyMaterial();
}

void UIImageSweepLight::StopSweep() {
    sweepActive = false;
    if (runtimeMaterial) runtimeMaterial->SetFloat("_SweepIntensity", 0);
}

engine::Image* UIImageSweepLight::GetImage() {
    if (!image) image = Object().Get<engine::Image>();
    return image.Get();
}

void UIImageSweepLight::EnsureMaterial() {
    if (!GetImage()) return;
    if (!runtimeMaterial) {
        runtimeMaterial = engine::Material::Create("UI/Image Sweep Light");
        runtimeMaterial->SetName("UIImageSweepLight (" + Object().Name() + ")");
    }
    // Going on here would store this component's material as the original, and OnDisabled could
    // not restore the real one. If other code has set another material meanwhile, that becomes the
    // new original.
    if (image->Material() == runtimeMaterial) return;
    originalMaterial = image->Material();
    image->SetMaterial(runtimeMaterial);
}

void UIImageSweepLight::ApplyMaterial() {
    if (!runtimeMaterial) return;
    const float pass = std::max(duration, ShortestPass);
    const float time = loop ? Repeat(elapsed, pass + std::max(repeatInterval, 0.0f)) : elapsed;
    // The band starts and ends its own width outside. With width 0.18 and a pass of 2 seconds,
    // second 1 gives 0.5 * 1.36 - 0.18 = 0.5, the middle of the image.
    const float progress = std::clamp(time / pass, 0.0f, 1.0f) * (1 + 2 * sweepWidth) - sweepWidth;
    const bool isPause = loop && time >= pass;
    const float angle = glm::radians(sweepAngle);
    const engine::Vector2 size = GetImage() ? GetTransform().Size() : engine::Vector2(0, 0);

    runtimeMaterial->SetColor("_SweepColor", sweepColor);
    runtimeMaterial->SetFloat("_SweepProgress", progress);
    runtimeMaterial->SetFloat("_SweepWidth", sweepWidth);
    runtimeMaterial->SetFloat("_OnlyLight", onlyLight ? 1 : 0);
    // In the pause the progress stands at its end, and the light is switched off as well.
    runtimeMaterial->SetFloat("_SweepIntensity", sweepActive && !isPause ? sweepIntensity : 0);
    // At -135 degrees both parts are about -0.707, so the band sets out from the corner with the
    // highest x and y.
    runtimeMaterial->SetVector("_SweepDirection", {std::cos(angle), std::sin(angle), 0, 0});
    // The shader divides by a length made from this size, which therefore mustn't be zero.
    runtimeMaterial->SetVector("_SweepSize", {std::max(size.x, 0.0001f), std::max(size.y, 0.0001f), 0, 0});
}

void UIImageSweepLight::Advance() {
    const double now = engine::Clock::RealTime();
    elapsed +=
        useUnscaledTime ? std::max(static_cast<float>(now - lastRealtime), 0.0f) : engine::Clock::Delta();
    // Kept up to date in scaled time too, so that switching useUnscaledTime brings no leap.
    lastRealtime = now;
    if (loop || elapsed < duration) return;
    // A single pass ends exactly at its duration. The ApplyMaterial that follows in OnUpdate sees
    // sweepActive false and puts the light out.
    elapsed = duration;
    sweepActive = false;
}

void UIImageSweepLight::ModifyMesh(engine::Mesh& mesh) {
    if (!GetImage()) return;
    const engine::Rect rect = GetTransform().LocalRect();
    // An image without extent would otherwise cause a division by zero.
    const engine::Vector2 size = glm::max(rect.Size(), engine::Vector2(0.0001f, 0.0001f));
    for (auto& vertex : mesh.vertices) {
        if (vertex.uv.w < -0.5f) continue;  // marked by another effect as not to be lit
        const engine::Vector2 place = (vertex.position - engine::Vector2(rect.x, rect.y)) / size;
        // Vertices that other effects put outside the rectangle take the value of its edge.
        vertex.uv.z = std::clamp(place.x, 0.0f, 1.0f);
        vertex.uv.w = std::clamp(place.y, 0.0f, 1.0f);
    }
}

void UIImageSweepLight::OnEnabled() {
    MeshModifier::OnEnabled();
    // Time spent disabled must not count as part of a pass.
    lastRealtime = engine::Clock::RealTime();
    if (onlyLight) EnsureMaterial();  // without it the shape itself would be seen
    playOnEnable ? PlaySweep() : StopSweep();
    ApplyMaterial();
}

void UIImageSweepLight::OnUpdate() {
    if (!sweepActive) return;
    EnsureMaterial();
    Advance();
    ApplyMaterial();
}

void UIImageSweepLight::OnRectChanged() {
    // The size enters twice, through the places in the mesh and through _SweepSize, so both are
    // renewed.
    if (auto* graphic = GetGraphic()) graphic->MarkVerticesDirty();
    ApplyMaterial();
}

void UIImageSweepLight::OnDisabled() {
    MeshModifier::OnDisabled();
    // A material that other code has set since then stays.
    if (image && runtimeMaterial && image->Material() == runtimeMaterial)
        image->SetMaterial(originalMaterial);
    sweepActive = false;
}

void UIImageSweepLight::Bind(engine::Binder& bind) {
    bind("playOnEnable", playOnEnable);
    bind("loop", loop);
    bind("useUnscaledTime", useUnscaledTime);
    bind("onlyLight", onlyLight);
    bind("sweepColor", sweepColor);
    bind("sweepWidth", sweepWidth);
    bind("sweepIntensity", sweepIntensity);
    bind("sweepAngle", sweepAngle);
    bind("duration", duration);
    bind("repeatInterval", repeatInterval);
}

}  // namespace Zantor
