/*
 * Draws a die once into a stage and lays the result into every frame added, with a soft round
 * shadow computed by a shader. Draw takes the sharpness from CameraFor, finds the part of the room
 * around the die, renders it, and then places body and shadow by the same projection. Show has to
 * come first, and a frame that is shown, or Draw changes nothing.
 */
#include "dice_view/views/DiePicture.h"

#include <algorithm>
#include <cmath>

#include "dice_view/roller/SmartDiceRoller.h"
#include "engine/render/Solid.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"

namespace Zantor {

using engine::Rect;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr Vector3 Middle{0, 0.5f, 0};  // of a die at rest, and of the picture
constexpr engine::Color ShadowColor{0.043f, 0.059f, 0.2f, 1};

// The shadow lies flat and is soft: no body is needed for it. It has faded at three quarters of its size.
constexpr float ShadowPart = 0.75f;
// Runs while the program loads, before a material asks for the shader. The shadow is full up to
// 0.27 of the radius and gone at the rim, so the corners of the mesh don't show.
const bool registered = engine::Shader::Add("UI/Dice Shadow", R"(
    vec4 Paint() {
        float far = length(uv.xy - 0.5) * 2.0;
        return vec4(color.rgb, color.a * (1.0 - smoothstep(0.27, 1.0, far)));
    }
)");

// Both are round: without corners a quarter less is to be filled.
class RoundImage : public engine::RawImage {
public:
    void BuildMesh(engine::Mesh& mesh) override {
        constexpr int Corners = 12;
        constexpr float Turn = 2 * glm::pi<float>() / Corners;
        // The edges, not the corners, touch the circle: the corners lie at 0.5 / cos(15°) = 0.518.
        // Turned by half a step, the shape still ends exactly at the sides of the rectangle.
        const float reach = 0.5f / std::cos(Turn / 2);
        const Rect place = GetTransform().LocalRect(), &shown = TextureRect();
        for (int i = 0; i < Corners; ++i) {
            const float angle = (static_cast<float>(i) + 0.5f) * Turn;
            const Vector2 part = Vector2(std::cos(angle), std::sin(angle)) * reach;
            mesh.AddVertex(place.Center() + part * place.Size(), Color(),
                           shown.Center() + part * shown.Size());
            // A fan around the first corner: 12 corners make 10 triangles.
            if (i >= 2) mesh.AddTriangle(0, i - 1, i);
        }
    }
};

RoundImage& AddRoundImage(engine::SceneObject& frame, const char* name) {
    auto& image = frame.GetScene().CreateRect(name, &frame).Add<RoundImage>();
    image.SetTakesTouches(false);
    image.SetEnabled(false);
    return image;
}

// The part is that of a room so wide, which the frame shows.
void Place(engine::RawImage& image, const Rect& part, float width) {
    // A frame 860 wide that shows 8.6 edges has 100 units to an edge, so a part 1.5 edges wide
    // becomes an image of 150.
    const float unit = image.Object().Parent()->GetTransform().Size().x / width;
    image.GetTransform().SetAnchoredPosition(part.Center() * unit);
    image.GetTransform().SetSizeDelta(part.Size() * unit);
    image.SetEnabled(true);
}

}  // namespace

void DiePicture::AddImage(engine::SceneObject& frame) {
    RoundImage &shadow = AddRoundImage(frame, "Shadow"), &body = AddRoundImage(frame, "Die");
    shadow.SetMaterial(engine::Material::Create("UI/Dice Shadow"));
    // All frames share the one picture of the stage, so more frames cost no further drawing of the
    // die.
    body.SetTexture(stage_.Picture());
    images_.push_back({&shadow, &body});
}

void DiePicture::Hide() {
    for (auto& images : images_)
        for (auto* image : {&images.shadow, &images.body})
            if (*image) (*image)->SetEnabled(false);
}

const engine::Transform* DiePicture::Shown() const {
    for (auto& images : images_)
        if (images.body && images.body->IsActiveAndEnabled()) return &images.body->GetTransform();
    return nullptr;
}

// Frames of the same die can have different sizes; the largest one that shows decides.
engine::StageCamera DiePicture::CameraFor(const View& view) const {
    // The density stays 0 if no frame is active or has a size, and Draw then stops.
    engine::StageCamera camera{.target = Middle, .pitch = view.pitch, .density = 0};
    camera.light = die_->shadowLightDir;
    for (auto& images : images_) {
        const engine::SceneObject& frame = *images.body->Object().Parent();
        if (!frame.IsActiveInHierarchy()) continue;
        const engine::Transform& place = frame.GetTransform();
        const float unit = place.Size().x / view.width * std::abs(place.Scale().x);
        if (unit <= camera.density) continue;
        camera.density = unit;
        engine::Canvas* canvas = images.body->GetCanvas();
        // One unit of the canvas, measured in edges of the die.
        camera.line = (canvas ? canvas->Root().ScaleFactor() : 1) / unit;
    }
    return camera;
}

void DiePicture::Draw(const View& view) {
    if (!die_) return;
    engine::StageCamera camera = CameraFor(view);
    if (camera.density <= 0) return;
    const float sine = std::sin(glm::radians(view.pitch)), cosine = std::cos(glm::radians(view.pitch));
    auto around = [&](Vector3 place, Vector2 size) {
        place -= Middle;
        // Seen from above at an angle, height shrinks by the cosine and depth shows by the sine:
        // at 56 degrees 0.56 and 0.83. A die at rest on the spot comes out at the centre.
        return Rect{place.x - size.x / 2, place.y * cosine + place.z * sine - size.y / 2, size.x, size.y};
    };
    const engine::Transform &pivot = die_->squashPivot->GetTransform(), &body = die_->body->GetTransform();
    // The margin is 6 canvas units on every side, whatever the size of the frame.
    const float reach = Size * pivot.LocalScale().x + 12 * camera.line;
    camera.part = around(pivot.LocalPosition() + body.LocalPosition(), Vector2(reach));
    // While it moves nobody sees every pixel of it.
    using enum SmartDiceRoller::Phase;
    // That leaves 49% of the pixels. The part is already fixed, so the die keeps its size and
    // place.
    if (die_->State() != Idle && die_->State() != Result) camera.density *= 0.7f;
    const Rect shown = stage_.Draw(die_->Object(), camera);

    // The views keep their dice under an inactive rig, so the shadow's own switch has to be asked
    // and not whether it is active in the scene.
    const bool hasShadow = die_->shadow && die_->shadow->IsActiveSelf() && die_->shadowRenderer;
    for (auto& images : images_) {
        Place(*images.body, camera.part, view.width);
        images.body->SetTextureRect(shown);
        images.shadow->SetEnabled(hasShadow);
        if (!hasShadow) continue;
        const float alpha = die_->shadowRenderer->Material()->GetFloat("_Alpha");
        const engine::Transform& shadow = die_->shadow->GetTransform();
        const float size = ShadowPart * shadow.LocalScale().x;
        // A flat circle looks lower by the sine: with a scale of 1 and 56 degrees it is 0.75 wide
        // and 0.62 high.
        Place(*images.shadow, around(shadow.LocalPosition(), {size, size * sine}), view.width);
        images.shadow->SetColor(ShadowColor.WithAlpha(0.75f * alpha));
    }
}

}  // namespace Zantor
