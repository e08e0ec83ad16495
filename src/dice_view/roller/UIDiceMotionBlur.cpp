#include "dice_view/roller/UIDiceMotionBlur.h"

#include <algorithm>
#include <cmath>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/core/Clock.h"
#include "engine/scene/SceneObject.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIDiceMotionBlur, "UIDiceMotionBlur");

// Seconds. The newest copy is left to the die itself.
constexpr double Youngest = 0.012, Oldest = 0.12, Between = 0.025;
constexpr float Strength = 0.32f;

std::uint8_t Faded(std::uint8_t channel, float part) {
    return static_cast<std::uint8_t>(
        std::nearbyint(std::clamp(static_cast<float>(channel) * part, 0.0f, 255.0f)));
}

}  // namespace

void UIDiceMotionBlur::BindSource(engine::SkeletonGraphic& source) {
    dice = &source;
    SetMaterial(source.Material());
    SetTakesTouches(false);
    SetMaskable(false);
    ClearSamples();
}

void UIDiceMotionBlur::ClearSamples() {
    for (Sample& sample : samples) sample.time = Never;
    lastCapture = Never;
    MarkVerticesDirty();
}

std::shared_ptr<engine::Texture> UIDiceMotionBlur::MainTexture() const {
    return dice ? dice->MainTexture() : nullptr;
}

void UIDiceMotionBlur::OnLateUpdate() {
    if (!dice) return;
    if (dice->IsActiveAndEnabled())
        Capture();
    else
        ClearSamples();
    MarkVerticesDirty();
}

void UIDiceMotionBlur::OnDisabled() {
    ClearSamples();
    MeshGraphic::OnDisabled();
}

bool UIDiceMotionBlur::IsMoving() const {
    const auto entry = dice->IsFrozen() ? nullptr : dice->Tracks().Current(0);
    if (!entry || (!entry->IsLoop() && entry->IsComplete())) return false;
    return dice->TimeScale() * dice->Tracks().TimeScale() * entry->TimeScale() >= 0.25f;
}

void UIDiceMotionBlur::Capture() {
    const double now = engine::Clock::UnscaledTime();
    if (now - lastCapture < Between || !IsMoving()) return;
    const engine::Mesh& drawn = dice->DrawnMesh();
    if (drawn.vertices.empty()) return;
    Sample& sample = samples[next];
    next = (next + 1) % samples.size();
    sample.mesh = drawn;
    const engine::Matrix4 way = GetTransform().WorldToLocal() * dice->GetTransform().LocalToWorld();
    for (engine::Vertex& vertex : sample.mesh.vertices)
        vertex.position = engine::Vector2(way * engine::Vector4(vertex.position, 0, 1));
    lastCapture = sample.time = now;
}

void UIDiceMotionBlur::BuildMesh(engine::Mesh& mesh) {
    if (!dice || !dice->IsActiveAndEnabled()) return;
    for (std::size_t i = 0; i < samples.size(); ++i) {
        const Sample& sample = samples[(next + i) % samples.size()];
        const double age = engine::Clock::UnscaledTime() - sample.time;
        if (age < Youngest || age > Oldest) continue;
        const float part = Strength * static_cast<float>(1 - age / Oldest);
        const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
        for (engine::Vertex vertex : sample.mesh.vertices) {
            for (std::uint8_t* channel : {&vertex.color.r, &vertex.color.g, &vertex.color.b, &vertex.color.a})
                *channel = Faded(*channel, part);
            mesh.AddVertex(vertex);
        }
        for (std::uint32_t corner : sample.mesh.triangles) mesh.triangles.push_back(first + corner);
    }
}

}  // namespace Zantor
